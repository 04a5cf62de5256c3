/*
 * Connects the diagnostic to the running application: it gathers what a run needs, decides whether
 * the workstation qualifies, and starts runs. The run at startup passes through `whyNotNow` first,
 * while a run asked for by the cashier goes straight ahead with the same sources. The sources are
 * functions over the current context and store, so they hold nothing from an earlier moment. The
 * last export bundles the screen, the notification and these functions into one object.
 */
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import { selectors as updateSelectors } from '#maintenance/update/page/state.ts';
import { PioTMode, type RemoteSettings } from '#shared/domain/context.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { build } from '#shared/run/build.ts';
import { registry } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { ESP_DEFAULT_HOST } from '../../marks-check/piot-sdk.ts';
import type { PiotDiagnosticApp } from '../result.ts';
import { PIoTDiagnosticScreen } from './PIoTDiagnosticScreen.tsx';
import { PiotUnavailableNotification } from './PiotUnavailableNotification.tsx';
import type { PiotDiagnosticSources } from './run.ts';
import { startPiotDiagnostic } from './slice.ts';

type Availability = {
  /**
   * Marking must be exactly true and `cloud` exactly false, so a setting that is absent also makes
   * the diagnostic unavailable.
   */
  remoteSettings: RemoteSettings;
  platform: string;
  isCountryRu: boolean;
  isFeatureEnabled: boolean;
};

/** Whether this workstation runs the services that the diagnostic asks about. */
export const isPiotDiagnosticAvailable = ({
  remoteSettings,
  platform,
  isCountryRu,
  isFeatureEnabled,
}: Availability): boolean =>
  remoteSettings.isMarkingEnabled === true &&
  remoteSettings.piotSettings?.mode === PioTMode.ESP &&
  remoteSettings.cloud === false &&
  platform === 'win32' &&
  isCountryRu &&
  isFeatureEnabled;

/**
 * Read anew at each call, because the context may not be there yet when this module loads.
 */
const getContext = () => applicationContextService.ac;

/**
 * The shift counts as open only when its last record says `isClosed` is false. With no context or
 * no record the comparison is with undefined and gives false.
 */
const readPiotDiagnosticApp = (): PiotDiagnosticApp => ({
  isShiftOpen: getContext()?.shiftManager.lastShiftStat()?.isClosed === false,
  os: `${registry.osVersion} ${registry.arch}`,
  version: build.VERSION,
  updateAvailable: !updateSelectors.isUpToDate(appStore.getState()),
});
/** The service that the checks go to. */
const readPiotDiagnosticHost = () => {
  // Settings without a host fall back to the default one; without settings the result is
  // undefined, and a run then reports the services as unavailable.
  const settings = getContext()?.remoteSettings.piotSettings;
  return settings && (settings.host || ESP_DEFAULT_HOST);
};

/** Of the workstation as it is at each call. */
export const piotDiagnosticSources: PiotDiagnosticSources = {
  readFr: () => getContext()?.localSettings.fr,
  readApp: readPiotDiagnosticApp,
  readHost: readPiotDiagnosticHost,
};

/**
 * Gives the reason for skipping, worded to end the log line, or undefined when the run may start.
 */
function whyNotNow(): string | undefined {
  // Comes first, so that test environments skip the run whatever their context and settings say.
  if (testEnv.IS_JAVA_TESTS || testEnv.IS_UI_TEST || testEnv.IS_UNIT_TEST) return 'в тестовых окружениях';
  const context = getContext();
  // The settings are read from the context below, so it has to be there by now.
  if (!context) return '- ApplicationContext не готов';
  const isAvailable = isPiotDiagnosticAvailable({
    remoteSettings: context.remoteSettings,
    platform: registry.platform,
    isCountryRu: Settings.get.rules.hasPiot,
    isFeatureEnabled: isFeatureFlagEnabled('piotEnvDiagnostic'),
  });
  return isAvailable ? undefined : '- диагностика недоступна';
}

/** The run at the start of the application. */
export function startPiotDiagnosticIfAvailable(): void {
  // A skipped run is logged as information and not as an error, since many setups simply don't
  // qualify.
  const reason = whyNotNow();
  if (reason) logger.info(`Пропускаем запуск диагностики ПИоТ ${reason}`);
  else startPiotDiagnostic(piotDiagnosticSources);
}

/** A run that the cashier asks for. */
export const checkPiot = () => startPiotDiagnostic(piotDiagnosticSources);

/** The global `PIoTDiagnostic`. */
export const piotDiagnostic = {
  PIoTDiagnosticScreen,
  PiotUnavailableNotification,
  isPiotDiagnosticAvailable,
  start: startPiotDiagnosticIfAvailable,
  readApp: readPiotDiagnosticApp,
  readHost: readPiotDiagnosticHost,
};
