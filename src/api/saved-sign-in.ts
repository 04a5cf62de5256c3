import type { Channel } from '#bus/contract.ts';

/** The sign-in that outlives the end of the program: with it the register starts by itself, also without a network. */
export type SavedSignIn = {
  username: string;
  /** Who is signed in, as the screens show him. */
  uid: string;
  accountId: string;
  store: { id: string; name: string };
  token: string;
};

export type SavedSignInOperations = {
  load(): SavedSignIn | null;
  save(signIn: SavedSignIn): void;
  forget(): void;
};
export const SAVED_SIGN_IN_BUS_CHANNEL: Channel<SavedSignInOperations> = 'savedSignInBus';
