import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { SyncProgress } from './sync/synchronise.ts';

export type SessionState =
  | { kind: 'starting' }
  | { kind: 'signed-out' }
  | { kind: 'choosing-store'; error: string }
  /** The store's data are on their way for the first time. */
  | { kind: 'entering'; storeName: string; progress?: SyncProgress; error?: string }
  | { kind: 'working' };

export const sessionStore = new DialogStore<SessionState>({ kind: 'starting' });
