import { combine, createEvent, createStore } from 'effector';
import { $loginData } from '../login/model.ts';

export const PAGE_SIZE = 50;

export const changeOffset = createEvent<number>();
/** The position among all stores: names repeat. */
export const setSelectedStoreId = createEvent<number>();
export const unmount = createEvent();

export const $stores = $loginData.map((stores) => stores?.map(({ name }) => name) ?? []);
export const $totalCount = $stores.map((names) => names.length);
export const $offset = createStore(0)
  .on(changeOffset, (_, offset) => offset)
  // A shorter list could lie wholly before the page that was shown.
  .reset(unmount, $stores);
export const $storesPerPage = combine($stores, $offset, (names, offset) => names.slice(offset, offset + PAGE_SIZE));

// Null: a store of this kind takes no `undefined` and would keep the choice of the account before.
export const $selectedStoreId = createStore<number | null>(null)
  .on($stores, (_, names) => (names.length === 1 ? 0 : null))
  .on(setSelectedStoreId, (_, position) => position);
export const $selectedStore = combine(
  $loginData,
  $selectedStoreId,
  (stores, position) => (position === null ? undefined : stores?.[position]) ?? null,
);
