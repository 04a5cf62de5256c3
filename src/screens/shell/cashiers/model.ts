import { createEffect, createEvent, createStore, sample } from 'effector';
import { logger } from '#shared/logger/logger.ts';

export const CASHIERS_PER_PAGE = 100;

/** A cashier as the list shows him, with the row that he was read from. */
export interface ListedCashier {
  readonly uid: string;
  readonly lastName: string;
  readonly firstName?: string | null;
  readonly middleName?: string | null;
  readonly rawData?: { readonly obj: string; readonly json_version: number };
}
type Search = { readonly search: string; readonly offset: number; readonly order: number };

export const openModal = createEvent();
export const closeModal = createEvent();
export const setActiveCashier = createEvent<ListedCashier>();
export const setOffset = createEvent<number>();
export const setSearch = createEvent<string>();
export const runSearch = createEvent();
export const mount = createEvent();
export const unmount = createEvent();

/** Asks for one page of cashiers. Whoever signs in says where they are. */
export const getCashiersFx = createEffect<
  Search,
  { readonly data: readonly ListedCashier[]; readonly totalCount: number }
>();

export const $modalState = createStore(false)
  .on(openModal, () => true)
  .reset(closeModal);
export const $activeCashier = createStore<ListedCashier | null>(null).on(setActiveCashier, (_, cashier) => cashier);
export const $search = createStore('')
  .on(setSearch, (_, text) => text)
  .reset(unmount);
export const $offset = createStore(0)
  .on(setOffset, (_, offset) => offset)
  .reset($search.updates, unmount);

/** Each question has a number: an answer that comes late is another text's. */
const $order = createStore(0).on(runSearch, (last) => last + 1);
const answered = sample({
  clock: getCashiersFx.done,
  source: $order,
  filter: (last, { params }) => params.order === last,
  fn: (_, answer) => answer,
});

export const $cashiers = createStore<readonly ListedCashier[]>([]).on(answered, (_, { result }) => result.data);
export const $totalCount = createStore(0).on(answered, (_, { result }) => result.totalCount);
/** The text that the list belongs to. */
export const $listedSearch = createStore('').on(answered, (_, { params }) => params.search);

sample({ clock: setActiveCashier, fn: () => {}, target: closeModal });
sample({ clock: [$offset.updates, mount, unmount], fn: () => {}, target: runSearch });
sample({
  clock: runSearch,
  source: { search: $search, offset: $offset, order: $order },
  target: getCashiersFx,
});
getCashiersFx.fail.watch(({ params, error }) => {
  logger.error('Это параметры ошибки', params);
  logger.error('Это сама ошибка', error);
});

export class CashierService {
  getActiveCashier = () => $activeCashier.getState();
}

/** For drivers from outside. */
export const cashiersUI = { isCashierDialogOpened: () => $modalState.getState() };
