import type { SavedSignIn } from '#api/saved-sign-in.ts';
import type { Workstation } from './workstation.ts';

/** What lives from one sign-in to its sign-out, with which this page ends. */
export const visit: {
  readonly end: AbortController;
  /** Who has given the right password and has not chosen a store yet. */
  account?: Omit<SavedSignIn, 'store'>;
  /** The way into the store: the sign-out waits for its end. */
  entering?: Promise<void>;
  workstation?: Workstation;
} = { end: new AbortController() };
