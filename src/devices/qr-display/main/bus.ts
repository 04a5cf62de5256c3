/*
 * Joins the operations on the QR display to a driver and to the stored record of the display.
 * createQrDisplayHandlers holds the behaviour and is given both, while the code at the end picks
 * the driver once, at load, and builds the bus. Finding and recording are separate steps:
 * findQrDisplay stores nothing, and recordQrDisplaySettings doesn't connect.
 */
import type { Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { logger } from '#shared/logger/logger.ts';
import { registry } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { DeviceSettingsDao } from '../../settings-dao.ts';
import { QR_DISPLAY_BUS_CHANNEL, type QrDisplayOperations, type QrDisplaySettings } from '../bus.ts';
import type { QrDisplayDriver } from './driver.ts';
import { QrDisplayTestDriver } from './test-driver.ts';

/** `driver` is absent where no display can be: then all of this does nothing. */
export function createQrDisplayHandlers(
  driver: QrDisplayDriver | undefined,
  settings: DeviceSettingsDao<QrDisplaySettings>,
): Handlers<QrDisplayOperations> {
  return {
    async closeConnect(dropSettings) {
      try {
        // A caller that leaves the argument out has the context in its place.
        if (dropSettings === true) await settings.delete();
      } finally {
        // The screen is wiped while the port is still open. A failure to do so is only logged, so
        // that the connection is closed all the same.
        await driver?.clear().catch((failure) => logger.error('Дисплей QR-кодов не очищен', failure));
        await driver?.closeConnection();
      }
    },
    showOk: () => driver?.showOk(),
    showError: () => driver?.showError(),
    showQr: (qrData) => driver?.showQr(qrData),
    clear: () => driver?.clear(),
    findQrDisplay: (port) => driver?.connect(port),
    recordQrDisplaySettings: (record) => settings.write(record),
    getQrDisplaySettings: () => settings.get(),
    getTestState: () => (driver instanceof QrDisplayTestDriver ? driver.getState() : undefined),
    async reconnectQrDisplay() {
      const record = await settings.get();
      // The connection isn't awaited, since a search may take seconds. Its failure is logged here
      // because the caller already has the record.
      if (record)
        driver?.connect(record.port).catch((failure) => logger.error('Error reconnecting QR display', failure));
      return record;
    },
  };
}

async function createDriver(): Promise<QrDisplayDriver | undefined> {
  if (testEnv.IS_CUCUMBER_TESTS) return new QrDisplayTestDriver();
  // The driver is imported only where it is used, so elsewhere this module doesn't load serialport
  // through it.
  return registry.isWin32 ? new (await import('./mertech-driver.ts')).MertechDriver() : undefined;
}

export const qrDisplayBus = createBus(
  QR_DISPLAY_BUS_CHANNEL,
  createQrDisplayHandlers(await createDriver(), new DeviceSettingsDao(dbBusClientMain, 'qr_display_settings')),
  createWindowTransport(),
  { serializeErrors: true },
);
