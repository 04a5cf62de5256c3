import { createId } from '#shared/domain/entity-id.ts';
import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { logger } from '#shared/logger/logger.ts';
import type { Reader } from '#shared/utils/json.ts';
import { delay } from '#shared/utils/retry.ts';
import type { Row, SqlParams, Statement } from '#storage/contract.ts';
import { countDebts, countStock } from '#storage/unsent-changes.ts';
import * as answers from '../answers.ts';
import {
  type PageParams,
  type ServiceCounterparty,
  type ServiceCustomerOrder,
  type ServiceGood,
  type ServicePage,
  ServicePath,
} from '../contract.ts';
import { DravikError, ErrorMessage } from '../errors.ts';
import type { SyncProgress, SyncStage } from './contract.ts';
import {
  cashierRow,
  counterpartyRow,
  folderId,
  folderRows,
  goodsIds,
  goodsRow,
  orderRow,
  type TableRow,
} from './rows.ts';
import { readState, SELECT_STATE, type SyncState, writeState } from './state.ts';

export type SyncEdges = {
  http: {
    fetch<Answer>(
      config: { method: 'GET'; path: string; params?: PageParams },
      extra: { signal: AbortSignal; read: Reader<Answer> },
    ): Promise<Answer>;
  };
  db: {
    get(sql: string, params: SqlParams | undefined): Promise<Row | undefined>;
    values(sql: string, params: SqlParams | undefined): Promise<unknown[][]>;
    batch(statements: readonly Statement[]): Promise<void>;
  };
  onStage?(stage: SyncStage, step: 'started' | 'finished'): void;
  onProgress?(progress: SyncProgress): void;
};

/** Raised with any change to what `obj` holds; everything is then loaded anew. */
const JSON_VERSION = 1;
const PORTION = 1000;
/** Rows: so few that a scan hardly waits for them to be written. */
const WRITTEN_AT_ONCE = 250;
const ATTEMPTS = 3;
/** The service no longer knows what has changed since the last load. */
const TOO_LONG_AGO = 68000;

type Load = {
  edges: SyncEdges;
  signal: AbortSignal;
  state: SyncState;
  version: number;
  /** Absent in a full load. */
  updatedFrom?: string;
};

const STAGES: [SyncStage, (load: Load) => Promise<unknown>][] = [
  ['product_folders', loadFolders],
  ['assortment', loadGoods],
  ['gtins', indexCodes],
  ['counterparties', loadPeople],
  ['discounts', loadDiscounts],
  ['customer_orders', loadOrders],
];

const stateOf = async (db: Pick<SyncEdges['db'], 'get'>) =>
  readState(await db.get(SELECT_STATE.sql, SELECT_STATE.params), JSON_VERSION);

const hasAll = ({ moment, running }: SyncState) => moment !== undefined && !running;

/** False where the next load brings everything, and not the changes alone. */
export const isLoaded = async (db: Pick<SyncEdges['db'], 'get'>) => hasAll(await stateOf(db));

/**
 * Brings the account's database up to date: with all there is the first time, with the changes later. It is written in
 * portions, each with a note of how far the load has come, so that it can end at any moment and go on at the next start.
 */
export async function synchronise(edges: SyncEdges, signal: AbortSignal, isFull = false): Promise<void> {
  const state = await stateOf(edges.db);
  if (!isFull && hasAll(state)) {
    try {
      return await loadChanges({ edges, signal, state, version: state.version, updatedFrom: state.moment });
    } catch (failure) {
      if (!hasCode(failure, TOO_LONG_AGO)) throw failure;
    }
  }
  await loadAll({ edges, signal, state, version: state.running?.version ?? state.version + 1 });
}

async function loadChanges(load: Load) {
  const moment = await askMoment(load);
  for (const stage of STAGES) await run(stage, load);
  await write(load, [], { ...load.state, moment });
}

async function loadAll(load: Load) {
  const { state, version } = load;
  state.running ??= { version, moment: await askMoment(load), finished: [], hasCodes: true };
  const { running } = state;
  for (const stage of STAGES) {
    const [name] = stage;
    if (running.finished.includes(name)) continue;
    await run(stage, load);
    running.finished.push(name);
    Object.assign(running, { offsetId: undefined, done: 0 });
    await write(load, [], state);
  }
  const hasGoods = await areGoodsLoaded(load);
  if (!hasGoods) logger.error('Сервис не назвал ни одного товара: прежние остаются');
  // Rows with -1 were made at this register.
  const older = [...(hasGoods ? ['assortment'] : []), 'counterparty', 'customer_order'].map(
    (table): Statement => ({
      sql: `DELETE FROM ${table} WHERE load_version <> -1 AND load_version < ?`,
      params: [version],
    }),
  );
  // Built at once: an index that grows with the first load would double its time.
  const list = { sql: 'CREATE INDEX IF NOT EXISTS i__assortment__list ON assortment (not_favorite, name)' };
  // Without them the next load still asks for all that has changed since the last good one.
  await write(load, [...older, list], { version, moment: hasGoods ? running.moment : state.moment });
}

/** A service that names no goods at all has lost them: the register sells on by what it had. */
const areGoodsLoaded = async ({ edges, version }: Load) =>
  (await edges.db.get('SELECT 1 FROM assortment WHERE load_version = ? LIMIT 1', [version])) !== undefined;

async function run([name, work]: (typeof STAGES)[number], load: Load) {
  const { onStage } = load.edges;
  onStage?.(name, 'started');
  await work(load);
  onStage?.(name, 'finished');
}

/** A change made while the pages are on their way is newer than this, and comes with the next load. */
async function askMoment(load: Load): Promise<string> {
  const { meta } = await ask(load, ServicePath.cashiers, { limit: 1 });
  return meta.moment;
}

/** A first load has hundreds of answers: one that is lost must not end it. */
async function ask({ edges, signal }: Load, path: string, params: PageParams): Promise<ServicePage<unknown>> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await edges.http.fetch({ method: 'GET', path, params }, { signal, read: answers.pageOf<unknown>() });
    } catch (failure) {
      const isAway = failure instanceof DravikError && ['network-error', 'service-error'].includes(failure.kind);
      if (!isAway || attempt === ATTEMPTS) throw failure;
      await delay(failure.retryAfter ?? attempt * 1000);
    }
  }
}

/** Another account's database may be open once the load has been ended. */
async function write({ edges, signal }: Load, statements: readonly Statement[], state?: SyncState) {
  signal.throwIfAborted();
  await edges.db.batch(state ? [...statements, writeState(state, JSON_VERSION)] : statements);
}

/** The pages of a list; the next one is on its way while the last is being read. */
async function* pagesOf(load: Load, path: string, start: PageParams): AsyncGenerator<ServicePage<unknown>> {
  const known = new Set([start.offsetId]);
  let next: Promise<ServicePage<unknown>> | undefined = ask(load, path, { ...start, limit: PORTION });
  while (next) {
    const page: ServicePage<unknown> = await next;
    const { offsetId } = page.meta;
    if (offsetId && known.has(offsetId)) {
      logger.error('Страница сервиса называет следующей одну из прежних', { path, offsetId });
      throw DravikError.fromString(ErrorMessage.ServiceError);
    }
    known.add(offsetId);
    next = offsetId ? ask(load, path, { ...start, limit: PORTION, offsetId }) : undefined;
    // Whoever stops in between hears of his own failure, not of this one.
    next?.catch(() => {});
    yield page;
  }
}

/** Makes each page ready while the one before it is being written. */
async function* readAhead<Ready>(
  pages: AsyncGenerator<ServicePage<unknown>>,
  makeReady: (page: ServicePage<unknown>) => Ready,
): AsyncGenerator<Ready> {
  async function readNext() {
    const { done, value } = await pages.next();
    return done ? undefined : makeReady(value);
  }
  let next = readNext();
  for (let ready = await next; ready; ready = await next) {
    next = readNext();
    next.catch(() => {});
    yield ready;
  }
}

/** All rows of a short list that can be read, and the others as they came. */
async function allOf<Row>(load: Load, path: string, read: Reader<Row>): Promise<Sifted<Row, Partial<Row>>> {
  const all: unknown[] = [];
  for await (const page of pagesOf(load, path, {})) all.push(...page.rows);
  return sift(path, all, read);
}

type Sifted<Row, Unread> = { rows: Row[]; unread: Unread[] };

/** One row that can't be read must hold back no other: it is left out, and what was known of it stays. */
function sift<Row, Unread extends object>(
  path: string,
  all: readonly unknown[],
  read: Reader<Row>,
): Sifted<Row, Unread> {
  const rows: Row[] = [];
  const unread: Unread[] = [];
  const reasons: string[] = [];
  for (const row of all) {
    try {
      rows.push(read(row, ''));
    } catch (failure) {
      unread.push(Object(row));
      reasons.push(`${Object(row).id}${(failure as Error).message}`);
    }
  }
  if (reasons.length > 0) {
    logger.error('Строки сервиса не читаются и пропущены', {
      path,
      count: reasons.length,
      reasons: reasons.slice(0, 10),
    });
  }
  return { rows, unread };
}

/** `own` tells of columns whose value is this register's once the row is there. */
function upsert(
  table: string,
  key: string,
  rows: readonly TableRow[],
  version: number,
  own: Record<string, string> = {},
): Statement[] {
  const [first] = rows;
  if (!first) return [];
  const columns = [...Object.keys(first), 'json_version', 'load_version'];
  const changes = columns
    .filter((column) => column !== key)
    .map((column) => `${column} = ${own[column] ?? `excluded.${column}`}`);
  return [
    {
      sql: `INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()})
        ON CONFLICT (${key}) DO UPDATE SET ${changes.join()}`,
      // Null travels to the database as it is; absent values make the whole portion a special case.
      rows: rows.map((row) => [...Object.values(row).map((value) => value ?? null), JSON_VERSION, version]),
    },
  ];
}

/** Loads a long list: all of it from where an ended load stopped, or its changes. */
async function loadList<Row>(
  load: Load,
  list: {
    stage: SyncStage;
    path: string;
    table: string;
    read: Reader<Row>;
    toRow: (row: Row) => TableRow;
    own?: Record<string, string>;
    /** Under which ids a row of the service's id may stand. */
    idsOf: (id: string) => string[];
    /** What goes with the writing of the rows. */
    around?: (rows: readonly TableRow[], upsert: Statement[]) => Statement[];
    /** Adds what the service hasn't heard of yet. */
    countUnsent?: (which: { rowIds: unknown[] }) => Statement;
  },
) {
  const { edges, state, version, updatedFrom } = load;
  const { running } = state;
  let done = running?.done ?? 0;
  const toRow: Reader<TableRow> = (row, name) => list.toRow(list.read(row, name));
  const pages = pagesOf(load, list.path, { updatedFrom, offsetId: running?.offsetId });
  const makeReady = (page: ServicePage<unknown>) => ({
    page,
    ...sift<TableRow, { id?: unknown }>(list.path, page.rows, toRow),
  });
  for await (const { page, rows, unread } of readAhead(pages, makeReady)) {
    const removed = (page.removed ?? []).flatMap(list.idsOf).map((id) => [id]);
    const kept = unread.flatMap(({ id }) => list.idsOf(String(id))).map((id) => [version, id]);
    done += page.rows.length;
    if (running) Object.assign(running, { done, offsetId: page.meta.offsetId });
    const statements = (part: readonly TableRow[]) => [
      ...(list.around ?? ((_, changes) => changes))(part, upsert(list.table, 'id', part, version, list.own)),
      ...(list.countUnsent ? [list.countUnsent({ rowIds: part.map(({ id }) => id) })] : []),
    ];
    // Nobody sells before the first load is over.
    const atOnce = state.version === 0 ? PORTION : WRITTEN_AT_ONCE;
    let start = 0;
    for (; start + atOnce < rows.length; start += atOnce) {
      await write(load, statements(rows.slice(start, start + atOnce)));
    }
    // One write less a page: the last rows go with the note of how far the load has come.
    await write(
      load,
      [
        ...statements(rows.slice(start)),
        { sql: `UPDATE ${list.table} SET load_version = ? WHERE id = ?`, rows: kept },
        { sql: `DELETE FROM ${list.table} WHERE id = ?`, rows: removed },
      ],
      running && state,
    );
    edges.onProgress?.({ stage: list.stage, done, total: page.meta.size });
  }
}

/** Replaces a short list: rows that the service no longer has go. */
const dropMissing = (table: string, key: string, keys: readonly unknown[]): Statement => ({
  sql: `DELETE FROM ${table} WHERE ${key} NOT IN (SELECT value FROM json_each(?) WHERE value IS NOT NULL)`,
  params: [JSON.stringify(keys)],
});

async function loadFolders(load: Load) {
  const folders = await allOf(load, ServicePath.folders, answers.folder);
  const rows = folderRows(folders.rows);
  const ids = [...rows.map(({ id }) => id), ...folders.unread.map(({ id }) => folderId(String(id)))];
  await write(load, [
    ...upsert('product_folder', 'id', rows, load.version),
    {
      sql: `UPDATE assortment SET product_folder_id = NULL WHERE product_folder_id IN (
          SELECT id FROM product_folder WHERE id NOT IN (SELECT value FROM json_each(?)))`,
      params: [JSON.stringify(ids)],
    },
    dropMissing('product_folder', 'id', ids),
  ]);
}

async function loadGoods(load: Load) {
  const { edges, state, version } = load;
  const isFirst = state.version === 0;
  if (isFirst) await write(load, [{ sql: 'DROP INDEX IF EXISTS i__gtin__gtin_code' }]);
  const folders = new Set((await edges.db.values('SELECT id FROM product_folder', [])).flat());
  await loadList<ServiceGood>(load, {
    stage: 'assortment',
    path: ServicePath.assortment,
    table: 'assortment',
    read: answers.good,
    toRow(good) {
      const row = goodsRow(good);
      // A folder made since the folders were loaded comes with the next load.
      return folders.has(row.product_folder_id) ? row : { ...row, product_folder_id: null };
    },
    // The cashier chooses the favourites here, and each sale brings its goods anew.
    own: {
      not_favorite: 'not_favorite',
      obj: "json_set(excluded.obj, '$.favorite', json(iif(not_favorite, 'false', 'true')))",
    },
    idsOf: goodsIds,
    // In one transaction with the goods: a scan meanwhile finds the old product or the new one.
    around: (rows, upsert) =>
      isFirst
        ? [...indexAtOnce(upsert), writeCodes(rows, version)]
        : [...upsert, dropCodes(rows), writeCodes(rows, version)],
    countUnsent: countStock,
  });
}

/** Built at once: the codes of the first load come in no order, and each portion would touch most of the index. */
async function indexCodes(load: Load) {
  await write(load, [{ sql: 'CREATE INDEX IF NOT EXISTS i__gtin__gtin_code ON gtin (gtin_code)' }]);
}

/** The first load has only new goods: one statement indexes a portion of them. */
const indexAtOnce = (upsert: Statement[]): Statement[] => [
  // The first of the new rows.
  { sql: 'INSERT INTO bulk_load (id) SELECT coalesce(max(rowid), 0) + 1 FROM assortment' },
  ...upsert,
  {
    sql: `INSERT INTO assortment_fts_idx (rowid, name, code, article, barcodes)
      SELECT * FROM assortment_words WHERE id >= (SELECT id FROM bulk_load)`,
  },
  { sql: 'DELETE FROM bulk_load' },
];

const codesOf = ({ barcodes }: TableRow) => String(barcodes).split(' ').filter(Boolean).map(extendToGtin);

/** Those that the goods no longer have. Rows with -1 were written outside a load and stay. */
const dropCodes = (rows: readonly TableRow[]): Statement => ({
  sql: `DELETE FROM gtin WHERE assortment_id = ? AND load_version <> -1
    AND gtin_code NOT IN (SELECT value FROM json_each(?))`,
  rows: rows.map((row) => [row.id, JSON.stringify(codesOf(row))]),
});

const writeCodes = (rows: readonly TableRow[], version: number): Statement => ({
  sql: `INSERT INTO gtin (gtin_code, load_version, assortment_id) VALUES (?, ?, ?)
    ON CONFLICT (assortment_id, gtin_code) DO UPDATE SET load_version = excluded.load_version`,
  rows: rows.flatMap((row) => codesOf(row).map((code) => [code, version, row.id])),
});

async function loadPeople(load: Load) {
  const { rows, unread } = await allOf(load, ServicePath.cashiers, answers.cashier);
  const uids = [...rows, ...unread].map(({ uid }) => uid).filter(Boolean);
  if (uids.length > 0) {
    await write(load, [
      ...upsert('cashier', 'uid', rows.map(cashierRow), load.version),
      dropMissing('cashier', 'uid', uids),
    ]);
  } else {
    // Somebody must have signed in here: whoever was known before goes on selling.
    logger.error('Сервис не назвал ни одного кассира: прежние остаются');
  }
  await loadList<ServiceCounterparty>(load, {
    stage: 'counterparties',
    path: ServicePath.counterparties,
    table: 'counterparty',
    read: answers.counterparty,
    toRow: counterpartyRow,
    idsOf: (id) => [createId('native', id, 'Counterparty'), createId('sync', id, 'Counterparty')],
    countUnsent: countDebts,
  });
}

async function loadDiscounts(load: Load) {
  const { rows: discounts } = await allOf(load, ServicePath.discounts, answers.discount);
  await write(load, [
    {
      sql: `INSERT INTO settings (id, json_version, obj) VALUES ('discounts', ?, ?)
        ON CONFLICT (id) DO UPDATE SET json_version = excluded.json_version, obj = excluded.obj`,
      params: [JSON_VERSION, JSON.stringify(discounts)],
    },
  ]);
}

function loadOrders(load: Load) {
  return loadList<ServiceCustomerOrder>(load, {
    stage: 'customer_orders',
    path: ServicePath.customerOrders,
    table: 'customer_order',
    read: answers.customerOrder,
    toRow: orderRow,
    idsOf: (id) => [createId('native', id, 'CustomerOrder')],
  });
}

const hasCode = (failure: unknown, code: number) =>
  (failure as { errors?: readonly { code: number }[] } | null)?.errors?.some((entry) => entry.code === code) ?? false;
