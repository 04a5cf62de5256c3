/*
 * Ties the terminal settings view to the workstation's devices: searching, asking and
 * disconnecting. The controller of the search belongs to the module, not the component, so leaving
 * the page doesn't lose it, and a view mounted later can still give up the same search.
 */
import * as pinpadSettings from '#payments/terminals/connect/index.ts';
import type { PinpadRecord } from '#payments/terminals/contract.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tryForCashier } from '../../tell-cashier.ts';
import { askPinpad } from './ask-pinpad.ts';
import type { Section } from './section.ts';

const { pinpadStore, pinpadTxt, ui } = pinpadSettings;

/** The newest search, which goes on while the cashier looks at another page. */
let search = new AbortController();

function PinpadSection({ workstation }: { workstation: Workstation }) {
  const { tillDevices } = workstation;
  const { pinpad } = useAppSelector(localSettingsSlice.selectSlice);
  // The store is reset after the terminal has been disconnected; if that fails, its state stays
  // and the failure goes to `tryForCashier`.
  const disconnect = () => tryForCashier(() => tillDevices.disconnectPinpad().then(() => pinpadStore.resetState()));
  return (
    <ui.PinpadSettings
      pinpad={pinpad as PinpadRecord | undefined}
      runSearch={(vendor, bank, connection) => {
        // An aborted controller can't be used again, so each search gets its own, and giving up
        // aborts the latest.
        search = new AbortController();
        return tillDevices.connectPinpad({ vendor, bank, connection }, search.signal);
      }}
      onGiveUp={() => search.abort()}
      questions={tillDevices.getPinpadQuestions()}
      onAsk={(question) => tryForCashier(() => askPinpad(question, workstation))}
      attempt={tryForCashier}
      onDisconnect={() => void disconnect()}
    />
  );
}

export const pinpadSection: Section = {
  id: 'pinpad',
  title: () => pinpadTxt('pinpad.title'),
  // Hidden where the country's rules list no terminals.
  isShown: ({ rules }) => rules.terminals.length > 0,
  View: PinpadSection,
};
