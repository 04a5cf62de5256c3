/*
 * Shows the actions for a connected terminal, or else leads through connecting one. The step in
 * pinpadStore decides which screen is drawn: maker tiles, address form, bank list or waiting
 * screen. Each of them ends in the same connect function, which hands runSearch to the store. Once
 * the caller passes a pinpad record, the connecting part is unmounted and its local state goes
 * with it.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { setFocusToSettings } from '#shared/page/focus.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button, Flex } from '#ui-kit/index.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import type { PinpadConnection, PinpadRecord } from '../../contract.ts';
import { usualAddressOf } from '../../page/vendors.ts';
import { type Bank, pinpadStore, type RunSearch } from '../store.ts';
import { pinpadTxt } from '../texts.ts';
import { ConnectionLoading } from './ConnectionLoading.tsx';
import { ConnectPinpadModal } from './ConnectPinpadModal.tsx';
import { KaspiAddressForm } from './KaspiAddressForm.tsx';
import { PinpadActions, type PinpadActionsProps } from './PinpadActions.tsx';
import { SelectBankContent } from './SelectBankContent.tsx';
import { SelectVendorContent } from './SelectVendorContent.tsx';

type Props = PinpadActionsProps & {
  /** The connected terminal, as the workstation keeps it. */
  pinpad: PinpadRecord | undefined;
  runSearch: RunSearch;
  /** The search that runs is to save nothing. */
  onGiveUp: () => void;
};

/** Connects a payment terminal, shows it, and takes it away. */
export function PinpadSettings({ pinpad, runSearch, onGiveUp, ...actions }: Props) {
  const title = pinpadTxt('pinpad.title');
  // These two steps come after the choice of a maker and have a screen of their own, so the prompt
  // to choose one is dropped.
  const hasVendor = useSelector(pinpadStore, ({ step }) => step === 'IP_ADDRESS' || step === 'SELECT_BANK');
  if (pinpad) {
    const { vendor, bank, connection } = pinpad;
    // Reconnecting repeats the search with the vendor, bank and address of the record and doesn't
    // touch the step. The async wrapper turns even a synchronous throw into a rejection, which
    // attempt can handle.
    return (
      <SettingsView title={title}>
        <PinpadActions
          {...actions}
          pinpad={pinpad}
          onReconnect={async () => runSearch(vendor, bank as Bank, connection)}
        />
      </SettingsView>
    );
  }
  return (
    <SettingsView title={title} description={hasVendor ? undefined : pinpadTxt('pinpad.choose-vendor')}>
      <Connection runSearch={runSearch} onGiveUp={onGiveUp} />
    </SettingsView>
  );
}

function Connection({ runSearch, onGiveUp }: Pick<Props, 'runSearch' | 'onGiveUp'>) {
  const { step, vendor } = useSelector(pinpadStore, (state) => state);
  // The address is passed for makers that are asked for it in the modal; the Kaspi form and the
  // bank step call this without one.
  const connect = (connection?: PinpadConnection) => pinpadStore.connectPinpad(runSearch, connection);
  // Remembers the last maker even when the store no longer names one, so that the focus can return
  // to its tile.
  const tried = useRef(vendor);
  if (vendor) tried.current = vendor;
  const isSearching = step === 'SEARCHING';
  // Keeps the modal open while its own search runs. With unitodi the step goes from
  // CONNECT_UNITODI to SEARCHING and this stays true; a maker without a usual address gets the
  // waiting screen below instead.
  const isAddressAsked = step === 'CONNECT_UNITODI' || (isSearching && usualAddressOf(vendor) !== undefined);

  useEffect(() => {
    // What was begun on an earlier visit begins anew; a search that still runs is shown.
    if (pinpadStore.state.step !== 'SEARCHING') pinpadStore.setStep('SELECT_VENDOR');
  }, []);
  // Each step takes the focused control of the last one away.
  useEffect(() => {
    // The focus falls to the body when its control is removed. If it is elsewhere, the new step
    // has already taken it and must keep it.
    if (document.activeElement !== document.body) return;
    // After a search in vain the next Enter means the same maker.
    const tile =
      step === 'SELECT_VENDOR' && document.querySelector<HTMLElement>(`[data-test="vendor-${tried.current}"]`);
    if (tile) tile.focus();
    else setFocusToSettings();
  }, [step]);

  const goBack = () => pinpadStore.setStep('SELECT_VENDOR');
  // Key events bubble up from the focused control, so Escape is heard while the focus lies within
  // the step's container.
  const onEscape = (back: () => void) => (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    back();
  };
  if (isSearching && !isAddressAsked) {
    // Going back merely changes the step, so the running search is first told to save nothing;
    // otherwise a late answer could still connect the terminal.
    const giveUp = () => {
      onGiveUp();
      goBack();
    };
    return (
      <Flex direction="column" gap={24} alignItems="center" onKeyDown={onEscape(giveUp)}>
        <ConnectionLoading />
        <Button view="secondary" tabIndex={0} testId="give-up" onClick={giveUp}>
          {pinpadTxt('pinpad.give-up-button')}
        </Button>
      </Flex>
    );
  }
  if (step === 'IP_ADDRESS') {
    return (
      <Flex direction="column" onKeyDown={onEscape(goBack)}>
        <KaspiAddressForm onSubmit={connect} />
      </Flex>
    );
  }
  // The button calls connect through an arrow function, since its click event would otherwise
  // arrive as the connection.
  if (step === 'SELECT_BANK') {
    return (
      <Flex direction="column" gap={16} alignItems="flex-start" onKeyDown={onEscape(goBack)}>
        <SelectBankContent />
        <Button tabIndex={0} onClick={() => connect()}>
          {pinpadTxt('connect-pinpad-modal.find-button')}
        </Button>
      </Flex>
    );
  }
  // Tiles and modal stay mounted together while the modal opens, searches and closes, which is how
  // the modal still knows the last address on the next try.
  return (
    <>
      <SelectVendorContent handleConnectPinpad={connect} />
      <ConnectPinpadModal
        open={isAddressAsked}
        isLoading={isSearching}
        onClose={() => {
          pinpadStore.closeModal();
          pinpadStore.setStep('SELECT_VENDOR');
        }}
        onSubmit={connect}
      />
    </>
  );
}
