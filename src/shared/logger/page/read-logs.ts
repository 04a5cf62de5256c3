import { logFilesBusClient } from '#shared/page/bus-clients.ts';

/** The register's own log, in portions that one request can carry. */
export async function* readLogs() {
  for (const portion of await logFilesBusClient.listPortions()) {
    yield { name: portion.file, text: await logFilesBusClient.readPortion(portion) };
  }
}
