import { combine, createEffect, createEvent, createStore, sample } from 'effector';
import { createRef } from 'react';
import type { Item } from '#shared/domain/goods/items.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { endRun } from '#shared/page/meant-presses.ts';
import type { ProductView } from '#ui-kit/widgets/assortment/index.ts';

export type SearchMode = 'LIST' | 'TREE' | 'TILE';
export type GoodsFolder = { id: string; name: string; path: string };
export type GoodsQuery = { text: string; folder: GoodsFolder; mode: SearchMode; offset: number; limit: number };
export type GoodsPage = { products: ProductView<Item>[]; folders: GoodsFolder[]; total: number };

export const PAGE_SIZE = 50;
export const ROOT: GoodsFolder = { id: '', name: '', path: '/' };
const NOTHING: GoodsPage = { products: [], folders: [], total: 0 };

/** Both are done by whoever shows the panel. The second adds the product of a barcode or marking code, if there is one. */
export const findGoodsFx = createEffect<GoodsQuery, GoodsPage>();
export const addByCodeFx = createEffect<string, boolean>();

export const setSearch = createEvent<string>();
export const runSearch = createEvent();
export const enterPressed = createEvent();
export const clearSearchBar = createEvent();
export const setSearchKeysForLogging = createEvent<string>();
export const setPreviousPosition = createEvent();
export const setNextPosition = createEvent();
export const selectFolder = createEvent<GoodsFolder>();
export const goPreviousFolder = createEvent();
export const setMode = createEvent<SearchMode>();
export const setOffset = createEvent<number>();
export const assortmentClicked = createEvent<Item>();
/** Enter, with nothing typed and nothing marked. */
export const emptyEnterPressed = createEvent();
export const searchBarElement = createRef<HTMLTextAreaElement>();

export const $search = createStore('')
  // A lone line feed is what an Enter leaves that was meant for nothing, or for a window that it has closed.
  .on(setSearch, (_, text) => (text === '\n' ? '' : text))
  .reset(clearSearchBar);
/** A click into the text by which a product was chosen from the list. */
export const pressedAfterChoice = createEvent();
/** Something was chosen by this text: what comes next is another product. */
export const $hasServed = createStore(false)
  .on(assortmentClicked, () => true)
  .reset(setSearch, clearSearchBar, pressedAfterChoice);
export const $mode = createStore<SearchMode>('LIST').on(setMode, (_, mode) => mode);
/** The way from the root to the folder that is shown. */
const $path = createStore([ROOT])
  .on(selectFolder, (path, folder) => [...path, folder])
  .on(goPreviousFolder, (path) => (path.length > 1 ? path.slice(0, -1) : path))
  .reset(setMode);
export const $folder = $path.map((path) => path.at(-1)!);

/** The line feed that Enter leaves behind is no part of what is looked for. */
const $text = $search.map((text) => text.replaceAll('\n', ''));
export const $offset = createStore(0)
  .on(setOffset, (_, offset) => offset)
  .reset($text, $folder, $mode);
const $query = combine({ text: $text, folder: $folder, mode: $mode, offset: $offset, limit: PAGE_SIZE });

/** What the last search has found; an answer to an earlier question is dropped. */
const $answer = createStore<{ query?: GoodsQuery; page: GoodsPage }>({ page: NOTHING });
sample({
  clock: findGoodsFx.done,
  source: $query,
  filter: (query, { params }) => query === params,
  fn: (query, { result }) => ({ query, page: result }),
  target: $answer,
});
/** What the shown goods are the answer to. */
export const $answered = $answer.map(({ query }) => query ?? null);
/** Which goods stand in which row. */
const $rows = $answer.map(({ page }) => page.products.map(({ id }) => id).join());
export const $folders = $answer.map(({ page }) => page.folders);
export const $total = $answer.map(({ page }) => page.total);
export const $assortments = createStore<ProductView<Item>[]>([]).on($answer, (shown, { query, page }) =>
  query?.text ? shown : page.products,
);
export const $searchResultAssortments = createStore<ProductView<Item>[] | null>(null).on(
  $answer,
  (_, { query, page }) => (query?.text ? page.products : null),
);

/** The row that the keyboard has marked. */
export const $active = createStore<number | null>(null)
  .on(setPreviousPosition, (index) => Math.max((index ?? 0) - 1, 0))
  .on(setNextPosition, (index) =>
    index === null ? 0 : Math.min(index + 1, $answer.getState().page.products.length - 1),
  )
  // Enter and its line feed ask twice: the same answer again leaves the mark where it is, but never on another product.
  .reset($answered, $rows);
const severalFound = createEvent();
/** Enter has added nothing, and the cashier has to hear why. */
export const $mustChoose = createStore(false)
  .on(severalFound, () => true)
  .reset($text, $active, $folder, $mode, assortmentClicked);

let running: { query: GoodsQuery; page: Promise<GoodsPage> } | undefined;

/** Enter asks, and so does the line feed that it leaves in the text: both are one search. */
function find(query: GoodsQuery): Promise<GoodsPage> {
  if (running?.query === query) return running.page;
  const page = findGoodsFx(query).finally(() => {
    if (running?.page === page) running = undefined;
  });
  running = { query, page };
  return page;
}

sample({ clock: setMode, target: runSearch });
runSearch.watch(() => runInBackground(find($query.getState()), 'Не удалось найти товары'));

let entering: GoodsQuery | undefined;

/** Puts into the receipt what Enter means: a code's product, the only hit, or the marked row. */
async function enter(query: GoodsQuery) {
  if (entering === query) return;
  entering = query;
  try {
    const answer = $answer.getState();
    const isAnswered = answer.query === query;
    const marked = isAnswered && answer.page.products[$active.getState() ?? -1];
    if (!query.text) {
      if (marked) assortmentClicked(marked.originalObject);
      else emptyEnterPressed();
      return;
    }

    if (!marked && (await addByCodeFx(query.text))) return clearAfter(query);
    const { products } = isAnswered ? answer.page : await find(query);
    const chosen = products.length === 1 ? products[0] : marked;
    if (chosen) {
      assortmentClicked(chosen.originalObject);
      clearAfter(query);
    } else if (products.length > 0 && $query.getState() === query) {
      // A marked row would look like one that was added, and a scanner's second Enter would take it.
      severalFound();
    }
  } finally {
    entering = undefined;
  }
}

/**
 * The same code scanned again counts again; what was typed meanwhile stays. In the empty search the next Enter would pay,
 * and some scanners end a code with two.
 */
function clearAfter(query: GoodsQuery) {
  if ($query.getState() !== query) return;
  clearSearchBar();
  endRun();
}

/** Where a scanner's settings are wrong, its keys tell. */
let keys: string[] = [];
setSearchKeysForLogging.watch((key) => keys.push(key));

enterPressed.watch(() => {
  logger.info('Клавиши в строке поиска', keys.slice(-100).join(' '));
  keys = [];
  runInBackground(enter($query.getState()), 'Не удалось добавить товар из поиска');
});
