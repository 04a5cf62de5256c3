import type { Channel } from '#bus/contract.ts';

/** In the working folder of the main process. */
export const RECORDINGS_FOLDER = 'mocks';

/** The requests of automated runs, kept as HTTP Archives. An id is made of letters, digits and hyphens. */
export interface RecordingsOperations {
  find(id: string): string | null;
  save(id: string, archive: string): void;
  /** Fails when there is none. */
  delete(id: string): void;
}
export const RECORDINGS_BUS_CHANNEL: Channel<RecordingsOperations> = 'recordingsBus';
