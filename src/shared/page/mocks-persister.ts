import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { RECORDINGS_BUS_CHANNEL, RECORDINGS_FOLDER } from '../run/recordings.ts';

// The main process answers this request in automated runs alone.
const recordingsBusClient = createBusClient(RECORDINGS_BUS_CHANNEL, createWindowTransport());

/** Keeps the recordings of automated runs, each an HTTP Archive. */
export class MocksPersister<Archive extends object> {
  readonly dir = RECORDINGS_FOLDER;

  async find(id: string): Promise<Archive | undefined> {
    const text = await recordingsBusClient.find(id);
    return text === null ? undefined : JSON.parse(text);
  }

  save(id: string, archive: Archive) {
    return recordingsBusClient.save(id, JSON.stringify(archive));
  }

  /** Fails when there is none. */
  delete(id: string) {
    return recordingsBusClient.delete(id);
  }
}
