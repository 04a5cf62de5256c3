/*
 * Connects the settings widget of the QR display to its model and shows the connection dialog
 * inside it. The stores supply the record, the step and whether the dialog is open, and the
 * widget's buttons call back into the model. The test code goes another way, straight over the
 * bus, and its flag decides whether the widget offers to show the code or to clear it.
 */
import { useUnit } from 'effector-react';
import { useEffect } from 'react';
import { runInBackground } from '#shared/logger/logger.ts';
import { QrDisplaySettingsUI } from '#ui-kit/widgets/settings/index.ts';
import { customerDisplaySettingsTxt } from '../../second-display/settings/texts.ts';
import { DeviceModal } from '../../settings/DeviceModal.tsx';
import { useTestCode } from '../../settings/use-test-code.ts';
import { qrDisplayBusClient } from '../page/client.ts';
import { ConnectContent } from './ConnectContent.tsx';
import * as model from './model.ts';
import { SearchingContent } from './SearchingContent.tsx';
import { TEST_QR_DATA } from './test-data.ts';

/**
 * The click handlers cannot await a bus call, so its failure is left to the logger with this
 * message.
 */
const run = (call: Promise<unknown>) => runInBackground(call, 'Дисплей QR-кодов не ответил');
/**
 * Kept outside the component so that the hook gets the same object on every render.
 */
const TEST_CODE = {
  show: () => run(qrDisplayBusClient.showQr(TEST_QR_DATA)),
  clear: () => run(qrDisplayBusClient.clear()),
};

export function QrDisplaySettings() {
  const { isModalOpen, step, settings, isInitialized } = useUnit({
    isModalOpen: model.$isModalOpen,
    step: model.$step,
    settings: model.$qrDisplaySetting,
    isInitialized: model.$isInitialized,
  });
  const [isTestShown, setTestShown] = useTestCode(TEST_CODE);
  // The empty dependency list ties the loading to mounting, not to later renders.
  useEffect(() => model.loadSettings(), []);

  return (
    <QrDisplaySettingsUI
      qrDisplaySetting={settings}
      isInitialized={isInitialized}
      shouldShowTestQrButton={!isTestShown}
      onClickShowTestQr={() => setTestShown(true)}
      onClickClear={() => setTestShown(false)}
      onClickDisconnect={() => {
        // The flag is reset along with the connection, so the widget offers to show the code again
        // when a display is next connected.
        model.disconnect();
        setTestShown(false);
      }}
      onClickConnectButton={() => {
        // The ports are asked for at each opening, so a display plugged in since the last one can
        // be chosen.
        model.setModalOpen(true);
        model.getPortList();
      }}
    >
      <DeviceModal
        open={isModalOpen}
        title={customerDisplaySettingsTxt('qr-display-settings.modal-title')}
        step={step}
        onClose={() => model.giveUp()}
      >
        {step === 'SEARCHING' ? <SearchingContent /> : <ConnectContent />}
      </DeviceModal>
    </QrDisplaySettingsUI>
  );
}
