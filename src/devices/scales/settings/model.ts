/*
 * Holds the state of connecting the scales and the events that change it. The shared port
 * connection supplies the stores and step functions, and is told here how to read, record and
 * close for scales. Finding scales and starting the test driver both feed `connection.search`,
 * while creating a driver runs as an effect of its own beside it.
 */
import { createEffect, createEvent, sample } from 'effector';
import { serialPortsBusClient } from '#shared/page/bus-clients.ts';
import { createPortConnection } from '../../settings/port-connection.ts';
import type { ScalesSettings } from '../bus.ts';
import { scalesBusClient } from '../page/client.ts';

const connection = createPortConnection<ScalesSettings, 'SELECT_VENDOR' | 'SELECT_TYPE_CONNECT'>(
  {
    // The settings cross the bus as JSON text; an empty answer is returned as it is, unparsed.
    async getSettings() {
      const settings = await scalesBusClient.getScalesSettings();
      return settings && JSON.parse(settings);
    },
    record: scalesBusClient.recordScalesSettings,
    close: scalesBusClient.closeConnect,
  },
  'SELECT_VENDOR',
);
export const { $isModalOpen, $step, $error, $isInitialized, $portListMapped, $portListError } = connection;
export const { setNextStep, resetStep, setModalOpen, giveUp, loadSettings, getPortList, disconnect } = connection;
export const $scaleSetting = connection.$settings;

/** Without a port all of them are tried. */
export const findScaleEv = createEvent<string | undefined>();
export const createScaleEv = createEvent<string>();
export const connectTestDriver = createEvent<string>();

sample({
  clock: findScaleEv,
  // Returns a function for the search to run, so ports are listed only then. For 'COM3' the
  // argument is `[{ COM3: 'COM3' }]`.
  fn: (port) => async () =>
    scalesBusClient.findScales(port ? [{ [port]: port }] : await serialPortsBusClient.getCOMPortList()),
  target: connection.search,
});
sample({
  clock: connectTestDriver,
  fn: (vendor) => () => scalesBusClient.connectTestScales(vendor),
  target: connection.search,
});

const createScalesFx = createEffect((vendor: string) => scalesBusClient.createScales(vendor));
sample({ clock: createScaleEv, target: createScalesFx });
// Puts a failed creation into the same store that the port connection exports for its errors.
$error.on(createScalesFx.failData, (_, error) => error);
