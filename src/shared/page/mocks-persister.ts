import { recordingsBusClient } from '#bus/page/clients.ts';
import { RECORDINGS_FOLDER } from '../run/recordings.ts';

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
