import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { LOG_FILES_BUS_CHANNEL } from '../log-files.ts';

const logFilesBusClient = createBusClient(LOG_FILES_BUS_CHANNEL, createWindowTransport());

/** The register's own log, in portions that one request can carry. */
export async function* readLogs() {
  for (const portion of await logFilesBusClient.listPortions()) {
    yield { name: portion.file, text: await logFilesBusClient.readPortion(portion) };
  }
}
