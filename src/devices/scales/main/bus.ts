/*
 * Serves the scales' operations to the windows. It picks a driver by vendor, gives the factory and
 * the settings storage to a single controller, and maps each operation to one of the two. Anything
 * that touches the connection goes through the controller, which keeps the order; reading, writing
 * and checking the record goes directly to the storage.
 */
import type { Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { registry } from '#shared/run/registry.ts';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { DeviceSettingsDao } from '../../settings-dao.ts';
import { SCALES_BUS_CHANNEL, type ScalesOperations, type ScalesSettings } from '../bus.ts';
import { scalesCommonTxt } from '../texts.ts';
import { ScalesController, type ScalesDriverFactory } from './controller.ts';
import { createScalesWorkerProxy } from './proxy.ts';
import { ScalesTestDriver } from './test-driver.ts';

/**
 * The two ways to fail differ: an unknown vendor throws here, while a known vendor without a
 * driver for this system gives `undefined`, which the controller turns into its own error.
 */
const createScalesDriver: ScalesDriverFactory = (vendor) => {
  // Checked before the system is, so the test scales work everywhere.
  if (vendor === 'test-driver') return new ScalesTestDriver();
  if (vendor !== 'massa-k') throw new Error(scalesCommonTxt('scale-provider.unknown-vendor-name-error'));
  // The maker's driver is a program of Windows.
  return registry.isWin32 ? createScalesWorkerProxy() : undefined;
};

const scalesDAO = new DeviceSettingsDao<ScalesSettings>(dbBusClientMain, 'scales_settings');
const controller = new ScalesController(createScalesDriver, scalesDAO);

// A caller that leaves an argument out has the context in its place.
const scalesBusHandlers: Handlers<ScalesOperations> = {
  // The context is an object and so truthy; a plain truth test would delete the record whenever
  // the argument is left out.
  closeConnect: (dropSettings) => controller.closeConnect(dropSettings === true),
  getWeight: () => controller.getWeight(),
  // Anything but an array becomes an empty list, and the search then fails with the message that
  // no COM ports were found.
  findScales: (ports) => controller.findVendorDriver(Array.isArray(ports) ? ports : []),
  async getScalesSettings() {
    const settings = await scalesDAO.get();
    // With no record the answer stays `undefined` rather than becoming text.
    return settings && JSON.stringify(settings);
  },
  createScales: (vendor) => controller.create(vendor),
  recordScalesSettings: (settings) => scalesDAO.write(settings),
  reconnectScales: () => controller.reconnectScales(),
  // Tells only that a record exists. The scales themselves are not asked and may well be
  // unplugged.
  checkScales: async () => (await scalesDAO.get()) !== undefined,
  connectTestScales: (vendor) => controller.connectTest(vendor),
};

/**
 * The page's client has the counterpart of this option: it translates the failures it receives.
 */
export const scalesBus = createBus(SCALES_BUS_CHANNEL, scalesBusHandlers, createWindowTransport(), {
  serializeErrors: true,
});
