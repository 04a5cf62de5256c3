import { httpClientWithOfflineMode, onlineStatusService } from '#api/page/clients.ts';
import { secondDisplaySettingsStore } from '#devices/second-display/page/second-display.ts';
import { observeFeatureFlagsState } from '#maintenance/flags/state.ts';
import { startPiotDiagnosticIfAvailable } from '#marking/piot-diagnostic/page/diagnostic.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { initializeSettings } from '#shared/page/settings/settings.ts';
import { areRequestsMocked, testEnv } from '#shared/run/test-env.ts';
import { createAfterInitializeApplication } from './after-initialize.ts';
import { sendPosState } from './pos-state.ts';

/** What every sign-in waits for. */
export async function initializeRendererSettings(): Promise<void> {
  await initializeSettings();
  if (!areRequestsMocked) return;
  const { installMocks } = await import('./mocks/install.ts');
  await installMocks();
}

/** What follows the start of the sales application. */
export const afterInitializeApplication = createAfterInitializeApplication({
  isUiTest: testEnv.IS_UI_TEST,
  startDiagnostic: startPiotDiagnosticIfAvailable,
  reconnectDisplay: () => runInBackground(secondDisplaySettingsStore.reconnect(), 'Экран покупателя не подключён'),
  onlineStatus: onlineStatusService,
  retrySend: () => runInBackground(httpClientWithOfflineMode.retrySend(), 'Сохранённые запросы не отправлены'),
  sendPosState,
  watchFlags: observeFeatureFlagsState,
});
