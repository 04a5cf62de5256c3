import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { SyncProgress } from './sync/synchronise.ts';

type Status = {
  /** Unknown until the first check has ended. */
  isOnline?: boolean;
  isSyncing: boolean;
  progress?: SyncProgress;
};

/** How the register stands with the service, for everything that shows it. */
export const statusStore = new DialogStore<Status>({ isSyncing: false });
