import type { Channel } from '#bus/contract.ts';

/** Small texts that outlast a restart, by their path in a folder of their own. */
export interface PersistDataOperations {
  /** The file's text, or null when there is no such file. */
  readFile(filePath: string): string | null;
  writeFile(filePath: string, content: string): void;
}

export const PERSIST_DATA_BUS_CHANNEL: Channel<PersistDataOperations> = 'persistDataBus';
