import { COUNTER_LIMIT } from '#api/client.ts';
import type { SyncProgress } from '#api/sync/contract.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { DbProgress } from '#storage/contract.ts';

type Status = {
  /** Unknown until the first check has ended. */
  isOnline?: boolean;
  isSyncing: boolean;
  /** The last synchronisation has failed: the register sells by what it knew before. */
  isOutdated?: boolean;
  /** When the last one succeeded, by the page's own clock: the computer's may be set right meanwhile. */
  loadedAt?: number;
  progress?: SyncProgress;
  /** The account's database takes its time before anybody can work. */
  preparation?: DbProgress;
};

/** How the register stands with the service, for everything that shows it. */
export const statusStore = new DialogStore<Status>({ isSyncing: false });

const OFFLINE_LIMIT = 1500;

export const isKnownOffline = () => statusStore.state.isOnline === false;

/** Milliseconds that a customer waits for the service. One that was away a moment ago may be back, but gets less time. */
export const counterLimit = () => (isKnownOffline() ? OFFLINE_LIMIT : COUNTER_LIMIT);
