import type { SavedSignIn } from '#api/saved-sign-in.ts';
import type { DbProgress } from '#storage/contract.ts';
import { accountDbPath, dbApiClient } from '#storage/page/account.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { accountConnection, setQueryDb } from '#storage/page/query.ts';
import { showAlert } from '#ui-kit/index.ts';
import { coreTxt } from '../texts/core-txt.ts';
import { bringDevices } from './devices-along.ts';
import { statusStore } from './status.ts';

const show = (preparation?: DbProgress) => statusStore.setState((status) => ({ ...status, preparation }));
dbBusClient.preparing.on(show);

let tellOpened: (opening?: Promise<void>) => void;
/** Settles with the first opening of a store's database, or at once where nobody is signed in. */
export const whenOpened = new Promise<void>((resolve) => {
  tellOpened = resolve;
});
// Whoever opens the database hears of its failure.
whenOpened.catch(() => {});
export const tellSignedOut = () => tellOpened();

/** Opens the store's own database: each store has its own shift, drawer and documents on their way. */
export function openDatabase(signIn: SavedSignIn, isKnown: boolean) {
  const opening = open(signIn, isKnown);
  tellOpened(opening);
  return opening;
}

async function open(signIn: SavedSignIn, isKnown: boolean) {
  const id = `${signIn.accountId}_${signIn.store.id}`;
  const keepDevices = await bringDevices(signIn);
  const found = await dbBusClient.prepareDb(accountDbPath(id)).finally(() => show());
  if (found.kind === 'rescued') showAlert({ type: 'error', content: coreTxt('database.rescued', found) });
  if (found.kind === 'new' && isKnown) showAlert({ type: 'error', content: coreTxt('database.missing') });
  await dbApiClient.initDb(id);
  await keepDevices();
  await setQueryDb(accountConnection);
}
