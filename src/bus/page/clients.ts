/*
 * Creates the page's ready clients for five buses of the main process, each with a window
 * transport of its own. No errorSerializer is passed, so a failure answered as an error record
 * reaches the caller as a plain Error with the normalized text.
 */
import { PERSIST_DATA_BUS_CHANNEL } from '#shared/run/data-files.ts';
import { PROTECTED_TEXT_BUS_CHANNEL } from '#shared/run/protected-text.ts';
import { RECORDINGS_BUS_CHANNEL } from '#shared/run/recordings.ts';
import { SERIAL_PORTS_BUS_CHANNEL } from '#shared/serial-ports/bus.ts';
import { SETTINGS_BUS_CHANNEL } from '#shared/settings/bus.ts';
import { createBusClient } from '../core.ts';
import { createWindowTransport } from './window.ts';

export const persistDataBusClient = createBusClient(PERSIST_DATA_BUS_CHANNEL, createWindowTransport());
export const protectedTextBusClient = createBusClient(PROTECTED_TEXT_BUS_CHANNEL, createWindowTransport());
export const recordingsBusClient = createBusClient(RECORDINGS_BUS_CHANNEL, createWindowTransport());
export const serialPortsBusClient = createBusClient(SERIAL_PORTS_BUS_CHANNEL, createWindowTransport());
export const settingsBusClient = createBusClient(SETTINGS_BUS_CHANNEL, createWindowTransport());
