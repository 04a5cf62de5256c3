/*
 * Lets the cashier choose the customer's display, or shows the state of the one already chosen.
 * The store holds the choice, the list and the connection, and the parts below only read it and
 * call its methods. Connecting or disconnecting changes the choice in the store, and that swaps
 * one part for the other.
 */
import { useEffect, useState } from 'react';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button, Flex, Notification, showAlert, Text } from '#ui-kit/index.ts';
import { FormInput, Option, Select } from '#ui-kit/legacy/inputs/index.ts';
import { Text as SettingsText } from '#ui-kit/legacy/primitives/index.ts';
import { SettingsDescription } from '#ui-kit/widgets/small/index.ts';
import { useTestCode } from '../../settings/use-test-code.ts';
import { secondDisplayClient } from '../page/second-display.ts';
import type { SecondDisplaySettingsStore } from '../page/settings-store.ts';
import { customerDisplaySettingsTxt as txt } from './texts.ts';

type Props = { store: SecondDisplaySettingsStore; qrPayEnabled: boolean };

/**
 * Kept outside the component, so the hook gets the same object on every render.
 */
const TEST_CODE = {
  show: () => secondDisplayClient.showTestQrCode(),
  clear: () => secondDisplayClient.showStart(),
};

/**
 * The store's methods are async, so a failed write or delete arrives here as a rejection. The
 * store changes its choice only after the record was written or deleted, so such a failure leaves
 * the screen as it was.
 */
const tellFailure = (failure: unknown) => void showAlert({ content: wordsForCashier(failure) });

/** Which of the workstation's displays the customer looks at. */
export function SecondDisplaySettings({ store, qrPayEnabled }: Props) {
  const { chosen } = useSelector(store, (state) => state);
  return (
    <Flex direction="column" gap={16} alignItems="flex-start" mb={32}>
      <Flex direction="column" gap={8}>
        <SettingsText variant="settingsSubTitle">{txt('second-display-settings.title')}</SettingsText>
        <SettingsDescription>
          {txt(qrPayEnabled ? 'second-display-settings.description-qr' : 'second-display-settings.description')}
        </SettingsDescription>
      </Flex>
      {chosen ? <Chosen store={store} qrPayEnabled={qrPayEnabled} /> : <Choice store={store} />}
    </Flex>
  );
}

function Choice({ store }: { store: SecondDisplaySettingsStore }) {
  const displays = useSelector(store, (state) => state.displays);
  // Empty until the cashier picks something himself; the line that derives the id then falls back
  // to the first display.
  const [picked, pick] = useState('');
  // A display may have come while another page was open.
  useEffect(() => store.refreshDisplays(), [store]);
  // Has to stay below the hooks, which must run on every render, and above the fallback, which
  // needs at least one display.
  if (displays.length === 0)
    return <Notification type="notice">{txt('second-display-settings.no-displays')}</Notification>;

  // The pick is checked against the current list. If display 4 was picked and then unplugged, the
  // first remaining one is selected, and the button connects that one.
  const { id } = displays.find((display) => display.id === picked) ?? displays[0]!;
  return (
    <Flex gap={16} alignItems="flex-end">
      <FormInput colorLabel="inherit" id="second-display" label={txt('second-display-settings.display-label')}>
        <Select id="second-display" tabIndex={0} value={id} onChange={({ target }) => pick(target.value)}>
          {displays.map((display) => (
            <Option key={display.id} value={display.id}>
              {display.name}
            </Option>
          ))}
        </Select>
      </FormInput>
      <Button tabIndex={0} style={{ marginBottom: 4 }} onClick={() => void store.connect(id).catch(tellFailure)}>
        {txt('second-display-settings.connect-button')}
      </Button>
    </Flex>
  );
}

function Chosen({ store, qrPayEnabled }: Props) {
  const { displays, chosen, isConnected } = useSelector(store, (state) => state);
  const [isTestShown, setTestShown] = useTestCode(TEST_CODE);
  // Undefined when the chosen display is missing from the list, which is how an unplugged one is
  // told from a closed window.
  const name = displays.find(({ id }) => id === chosen?.displayId)?.name;
  // The order matters: an open window wins, then a display that is present but has no window, and
  // last one that is gone. Only the middle case offers to reopen, since without the display there
  // is nowhere to open it.
  const state = isConnected ? 'connected' : name ? 'closed' : 'absent';
  return (
    <>
      <Text variant="body-m" role="status">
        {txt(`second-display-settings.${state}`, { name })}
      </Text>
      <Flex gap={16}>
        {/* The cashier may have closed its window by hand. */}
        {state === 'closed' && (
          <Button tabIndex={0} onClick={() => store.refreshDisplays()}>
            {txt('second-display-settings.reopen-button')}
          </Button>
        )}
        {isConnected && qrPayEnabled && (
          <Button tabIndex={0} onClick={() => setTestShown(!isTestShown)}>
            {txt(isTestShown ? 'second-display-settings.clear-button' : 'second-display-settings.test-button')}
          </Button>
        )}
        <Button view="secondary-danger" tabIndex={0} onClick={() => void store.disconnect().catch(tellFailure)}>
          {txt('second-display-settings.disconnect-button')}
        </Button>
      </Flex>
    </>
  );
}
