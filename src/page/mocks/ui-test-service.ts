import { qrClientMock } from '#api/page/clients.ts';
import { appDisplaysClientMock, secondDisplaySettingsStore } from '#devices/second-display/page/second-display.ts';
import { type FrDriverMockParams, frDriverBusMockService } from '#fiscal/page/mock-service.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { uiTestFields } from '#shared/page/ui-test-fields.ts';
import { notificationConfigClient } from '../updates.ts';

/** Set by the till in automated runs. */
const page = globalThis as { PinpadProvider?: { getInstance(): object | undefined } };

function getContext() {
  const context = applicationContextService.getApplicationContext();
  if (!context) throw new Error('Nobody is signed in');
  return context;
}

/** What outside drivers reach of the page, beside its requests. */
export const uiTestService = {
  /** For the driver's own notes. */
  test: { testName: '', useMock: false, recordMock: false },

  /** Where the last document would have been printed. */
  get lastPrinterName() {
    return uiTestFields.lastPrinterName;
  },
  get bonusNeedVerification() {
    return uiTestFields.bonusNeedVerification;
  },

  toggleSecondDisplay(enable: boolean) {
    appDisplaysClientMock.setDisplayConnected(enable);
    secondDisplaySettingsStore.refreshDisplays();
  },
  /** "IN_PROGRESS", "SUCCESS" or "REJECTED". */
  setQrPayStatus(status: string) {
    qrClientMock.status = status;
  },
  enableBonusNeedVerification(enabled: boolean) {
    uiTestFields.bonusNeedVerification = enabled;
  },
  /** The terminal in use, which tells of the payment that it was asked for. */
  getPaymentRequest() {
    const terminal = page.PinpadProvider?.getInstance();
    if (terminal) return terminal;
    throw new Error('PinpadProvider.getInstance() returned undefined. This should not happen in a test context.');
  },
  setTestParams: (params: FrDriverMockParams) => frDriverBusMockService.init(params),
  /** Buyers who were made here and of whom the service hasn't heard. */
  counterpartyOfflineCount: () => getContext().counterpartyManagerRegular.offlineCount(),
  updatePrinterName: (name: string) => getContext().settingsManager.updatePrinterName(name),
  async restartNotificationConfigPolling() {
    notificationConfigClient.stopPolling();
    await notificationConfigClient.initConfigPolling();
  },
};
