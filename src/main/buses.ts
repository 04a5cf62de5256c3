import type { Worker } from 'node:worker_threads';
import { qrDisplayBus } from '#devices/qr-display/main/bus.ts';
import { scalesBus } from '#devices/scales/main/bus.ts';
import { secondDisplayBus } from '#devices/second-display/main/relay.ts';
import { registerFrDriverBus } from '#fiscal/main/relay.ts';
import { featureFlagsBus } from '#maintenance/flags/main/flags.ts';
import { performanceMetricsBus } from '#maintenance/metrics/main/metrics.ts';
import { createUpdateAppBus, type UpdateHost } from '#maintenance/update/main/bus.ts';
import { sberbankBus } from '#payments/terminals/sberbank/main/bus.ts';
import type { CHANNELS } from '#shared/channels.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { dbBus } from '#storage/main/bus.ts';
import { cashiersBus } from '#storage/main/cashiers.ts';
import { persistDataBus } from './data-files.ts';
import { logFilesBus } from './logs.ts';
import { protectedTextBus } from './protected-text.ts';
import { recordingsBus } from './recordings.ts';
import { savedSignInBus } from './saved-sign-in.ts';
import { serialPortsBus } from './serial-ports.ts';
import { settingsBus } from './settings.ts';

const SHARED: Readonly<Record<keyof typeof CHANNELS, { register(): void }>> = {
  logFiles: logFilesBus,
  persistData: persistDataBus,
  protectedText: protectedTextBus,
  serialPorts: serialPortsBus,
  settings: settingsBus,
};

/** Opens the main process to its pages. */
export function registerBuses(getFiscalWorker: () => Worker, updateHost: UpdateHost) {
  for (const bus of Object.values(SHARED)) bus.register();
  secondDisplayBus.register();
  featureFlagsBus.register();
  dbBus.register();
  cashiersBus.register();
  qrDisplayBus.register();
  scalesBus.register();
  savedSignInBus.register();
  sberbankBus.register();
  registerFrDriverBus(getFiscalWorker);
  createUpdateAppBus(updateHost).register();
  performanceMetricsBus.register();
  if (testEnv.IS_UI_TEST) recordingsBus.register();
}
