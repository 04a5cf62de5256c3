import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { Workstation } from './workstation.ts';

export type SessionState =
  | { kind: 'starting' }
  /** `notice`: why a sign-in may fail here. */
  | { kind: 'signed-out'; notice: string }
  | { kind: 'registering'; notice: string }
  | { kind: 'choosing-store'; error: string; isEntering: boolean }
  /** Another register may be at work in the chosen store. */
  | { kind: 'warned' }
  /** The store's data are on their way for the first time. */
  | { kind: 'loading'; storeName: string; error: string; retry: () => void }
  | { kind: 'working'; workstation: Workstation };

export const sessionStore = new DialogStore<SessionState>({ kind: 'starting' });
