import type { Channel } from '#bus/contract.ts';

export type SyncStage = 'product_folders' | 'assortment' | 'gtins' | 'counterparties' | 'discounts' | 'customer_orders';

export type SyncProgress = { stage: SyncStage; done: number; total: number };

/** What a synchronisation was asked for by. */
export type SyncType = 'auth' | 'manual' | 'fast' | 'relogin';

export type SyncOperations = {
  /** Brings the open database up to date, in the name of the store that the authorisation names; by hand, all of it. */
  load(order: { type: SyncType; authorization: string | undefined }): void;
  /** Once this has answered nothing is written any more. */
  stop(): void;
  progress(progress: SyncProgress): void;
};
export const SYNC_BUS_CHANNEL: Channel<SyncOperations> = 'syncBus';
