import { LOG_FILES_BUS_CHANNEL } from './logger/log-files.ts';
import { PERSIST_DATA_BUS_CHANNEL } from './run/data-files.ts';
import { PROTECTED_TEXT_BUS_CHANNEL } from './run/protected-text.ts';
import { SERIAL_PORTS_BUS_CHANNEL } from './serial-ports/bus.ts';
import { SETTINGS_BUS_CHANNEL } from './settings/bus.ts';

/** What the main process does for any page. `main/buses.ts` doesn't compile until it answers each of them. */
export const CHANNELS = {
  logFiles: LOG_FILES_BUS_CHANNEL,
  persistData: PERSIST_DATA_BUS_CHANNEL,
  protectedText: PROTECTED_TEXT_BUS_CHANNEL,
  serialPorts: SERIAL_PORTS_BUS_CHANNEL,
  settings: SETTINGS_BUS_CHANNEL,
};
