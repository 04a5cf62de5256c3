import type { Channel } from '#bus/contract.ts';
import type { DbOperations } from '#storage/contract.ts';
import type { ApiSettings } from '../client.ts';
import type { SyncProgress, SyncStage } from './contract.ts';

/** What the thread of a load begins with. */
export type LoadOrder = {
  isFull: boolean;
  settings: ApiSettings;
  /** Added to each request. */
  headers: Record<string, string>;
  authorization: string | undefined;
};

/** What that thread asks of the main process, which alone has the database and the windows. */
export type LoadHost = Pick<DbOperations, 'get' | 'values' | 'batch'> & {
  onStage(stage: SyncStage, step: 'started' | 'finished'): void;
  onProgress(progress: SyncProgress): void;
};
export const LOAD_HOST_CHANNEL: Channel<LoadHost> = 'loadHostBus';
