/*
 * Holds the state of the QR display's settings by handing its bus calls to the shared port
 * connection and re-exporting the resulting stores and events. What is special to this device is
 * the choice of port and the two ways to start a search. Both ways end in `connection.search`,
 * which receives a function to call rather than a port.
 */
import { createEvent, createStore, sample } from 'effector';
import { customerDisplaySettingsTxt } from '../../second-display/settings/texts.ts';
import { createPortConnection } from '../../settings/port-connection.ts';
import type { QrDisplaySettings } from '../bus.ts';
import { qrDisplayBusClient } from '../page/client.ts';
import { TEST_QR_DISPLAY_PORT } from './test-data.ts';

const connection = createPortConnection<QrDisplaySettings, 'CONNECT'>(
  {
    getSettings: qrDisplayBusClient.getQrDisplaySettings,
    record: qrDisplayBusClient.recordQrDisplaySettings,
    close: qrDisplayBusClient.closeConnect,
  },
  'CONNECT',
);
export const { $isModalOpen, $step, $error, $isInitialized, $portListMapped, $portListError } = connection;
export const { setNextStep, resetStep, setModalOpen, giveUp, loadSettings, getPortList, disconnect } = connection;
export const $qrDisplaySetting = connection.$settings;

/**
 * The choice lasts as long as the port stays in the list. With COM3 chosen, a new list of COM4 and
 * COM5 moves the choice to COM4, and an empty list leaves an empty string.
 */
export const setSelectedPort = createEvent<string>();
export const findQrDisplayEv = createEvent<string>();
export const connectTestDriver = createEvent<string>();

/** The first port is chosen until the cashier takes another. */
export const $selectedPort = createStore('')
  .on(setSelectedPort, (_, port) => port)
  .on($portListMapped, (port, ports) => (ports.includes(port) ? port : (ports[0] ?? '')));

/**
 * Takes the port now and returns the search to be run later, so the bus is called only once the
 * connection runs it.
 */
const find = (port: string) => async () => {
  const found = await qrDisplayBusClient.findQrDisplay(port);
  // An empty answer means that the main process has no driver for the display; a display that does
  // not answer comes as a rejection instead.
  if (!found) throw new Error(customerDisplaySettingsTxt('qr-display-settings.windows-only'));
  return found;
};
sample({ clock: findQrDisplayEv, fn: find, target: connection.search });
// The event's own value is dropped, as an automated run uses one fixed port.
sample({ clock: connectTestDriver, fn: () => find(TEST_QR_DISPLAY_PORT), target: connection.search });
