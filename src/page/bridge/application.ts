/*
 * Hands the page's services to createAfterInitializeApplication and exports the result, next to
 * names passed on unchanged from other modules. Reconnecting the customer display and resending
 * the kept requests don't happen on import: each waits for its arrow function to be called.
 */
import { httpClientWithOfflineMode, onlineStatusService } from '#api/page/application-module.ts';
import { secondDisplaySettingsStore } from '#devices/second-display/page/second-display.ts';
import { observeFeatureFlagsState } from '#maintenance/flags/state.ts';
import { startPiotDiagnosticIfAvailable } from '#marking/piot-diagnostic/page/bridge.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { createAfterInitializeApplication } from '../after-initialize.ts';
import { sendPosState } from '../pos-state.ts';

export { readLogs } from '#shared/logger/page/read-logs.ts';
export { reloadPage } from '#shell/page/desktop-shell.ts';
export { ApplicationProviders } from '../providers.tsx';
export { initializeRendererSettings } from '../start.ts';
export { notificationConfigClient } from '../updates.ts';

export const afterInitializeApplication = createAfterInitializeApplication({
  isUiTest: testEnv.IS_UI_TEST,
  startDiagnostic: startPiotDiagnosticIfAvailable,
  // Called on the store itself, so reconnect keeps its receiver. Its promise goes to
  // runInBackground together with the text that describes a failure.
  reconnectDisplay: () => runInBackground(secondDisplaySettingsStore.reconnect(), 'Экран покупателя не подключён'),
  onlineStatus: onlineStatusService,
  retrySend: () => runInBackground(httpClientWithOfflineMode.retrySend(), 'Сохранённые запросы не отправлены'),
  sendPosState,
  watchFlags: observeFeatureFlagsState,
});
