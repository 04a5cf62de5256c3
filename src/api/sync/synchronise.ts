import { createId } from '#shared/domain/entity-id.ts';
import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { delay } from '#shared/utils/retry.ts';
import type { Row, SqlParams, Statement } from '#storage/contract.ts';
import { DravikError } from '../errors.ts';
import {
  type PageParams,
  type ServiceCashier,
  type ServiceCounterparty,
  type ServiceCustomerOrder,
  type ServiceDiscount,
  type ServiceFolder,
  type ServiceGood,
  type ServicePage,
  ServicePath,
} from '../service-paths.ts';
import type { SyncProgress, SyncStage } from './contract.ts';
import { cashierRow, counterpartyRow, folderRows, goodsIds, goodsRow, orderRow, type TableRow } from './rows.ts';
import { readState, SELECT_STATE, type SyncState, writeState } from './state.ts';

export type SyncEdges = {
  http: {
    fetch<Answer>(
      config: { method: 'GET'; path: string; params?: PageParams },
      extra: { signal: AbortSignal },
    ): Promise<Answer>;
  };
  db: {
    get(sql: string, params: SqlParams | undefined): Promise<Row | undefined>;
    values(sql: string, params: SqlParams | undefined): Promise<unknown[][]>;
    batch(statements: readonly Statement[]): Promise<void>;
  };
  updateGtins(version: number): Promise<void>;
  onStage?(stage: SyncStage, step: 'started' | 'finished'): void;
  onProgress?(progress: SyncProgress): void;
};

/** Raised with any change to what `obj` holds; everything is then loaded anew. */
const JSON_VERSION = 1;
/** Small enough that a search hardly waits for a portion to be written. */
const PORTION = 1000;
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
  // A load of changes writes the codes together with their goods.
  ['gtins', ({ edges, version, updatedFrom }) => (updatedFrom ? Promise.resolve() : edges.updateGtins(version))],
  ['counterparties', loadPeople],
  ['discounts', loadDiscounts],
  ['customer_orders', loadOrders],
];

/**
 * Brings the account's database up to date: with all there is the first time, with the changes later. It is written in
 * portions, each with a note of how far the load has come, so that it can end at any moment and go on at the next start.
 */
export async function synchronise(edges: SyncEdges, signal: AbortSignal, isFull = false): Promise<void> {
  const state = readState(await edges.db.get(SELECT_STATE.sql, SELECT_STATE.params), JSON_VERSION);
  if (!isFull && state.moment && !state.running) {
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
  state.running ??= { version, moment: await askMoment(load), finished: [] };
  const { running } = state;
  for (const stage of STAGES) {
    const [name] = stage;
    if (running.finished.includes(name)) continue;
    await run(stage, load);
    running.finished.push(name);
    Object.assign(running, { offsetId: undefined, done: 0 });
    await write(load, [], state);
  }
  // Rows with -1 were made at this register.
  const older = ['assortment', 'counterparty', 'customer_order'].map(
    (table): Statement => ({
      sql: `DELETE FROM ${table} WHERE load_version <> -1 AND load_version < ?`,
      params: [version],
    }),
  );
  // Built at once: an index that grows with the first load would double its time.
  const list = { sql: 'CREATE INDEX IF NOT EXISTS i__assortment__list ON assortment (not_favorite, name)' };
  await write(load, [...older, list], { version, moment: running.moment });
}

async function run([name, work]: (typeof STAGES)[number], load: Load) {
  const { onStage } = load.edges;
  onStage?.(name, 'started');
  await work(load);
  onStage?.(name, 'finished');
}

/** A change made while the pages are on their way is newer than this, and comes with the next load. */
async function askMoment(load: Load): Promise<string> {
  const { meta } = await ask<ServicePage<unknown>>(load, ServicePath.cashiers, { limit: 1 });
  return meta.moment;
}

/** A first load has hundreds of answers: one that is lost must not end it. */
async function ask<Answer>({ edges, signal }: Load, path: string, params?: PageParams): Promise<Answer> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await edges.http.fetch<Answer>({ method: 'GET', path, params }, { signal });
    } catch (failure) {
      const isAway = failure instanceof DravikError && ['network-error', 'service-error'].includes(failure.kind);
      if (!isAway || attempt === ATTEMPTS) throw failure;
      await delay(attempt * 1000);
    }
  }
}

/** Another account's database may be open once the load has been ended. */
async function write({ edges, signal }: Load, statements: readonly Statement[], state?: SyncState) {
  signal.throwIfAborted();
  await edges.db.batch(state ? [...statements, writeState(state, JSON_VERSION)] : statements);
}

/** The pages of a list; the next one is on its way while the last is being written. */
async function* pagesOf<Row>(load: Load, path: string, start: PageParams): AsyncGenerator<ServicePage<Row>> {
  let next: Promise<ServicePage<Row>> | undefined = ask(load, path, { ...start, limit: PORTION });
  while (next) {
    const page: ServicePage<Row> = await next;
    const { offsetId } = page.meta;
    next = offsetId ? ask(load, path, { ...start, limit: PORTION, offsetId }) : undefined;
    // Whoever stops in between hears of his own failure, not of this one.
    next?.catch(() => {});
    yield page;
  }
}

async function allOf<Row>(load: Load, path: string): Promise<Row[]> {
  const rows: Row[] = [];
  for await (const page of pagesOf<Row>(load, path, {})) rows.push(...page.rows);
  return rows;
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
    toRow: (row: Row) => TableRow;
    own?: Record<string, string>;
    /** Under which ids a row of the service's id may stand. */
    idsOf: (id: string) => string[];
    /** What goes with the writing of the rows. */
    around?: (rows: readonly TableRow[], upsert: Statement[]) => Statement[];
  },
) {
  const { edges, state, version, updatedFrom } = load;
  const { running } = state;
  let done = running?.done ?? 0;
  for await (const page of pagesOf<Row>(load, list.path, { updatedFrom, offsetId: running?.offsetId })) {
    const rows = page.rows.map(list.toRow);
    const removed = (page.removed ?? []).flatMap(list.idsOf).map((id) => [id]);
    done += rows.length;
    if (running) Object.assign(running, { done, offsetId: page.meta.offsetId });
    await write(
      load,
      [
        ...(list.around ?? ((_, statements) => statements))(rows, upsert(list.table, 'id', rows, version, list.own)),
        { sql: `DELETE FROM ${list.table} WHERE id = ?`, rows: removed },
      ],
      running && state,
    );
    edges.onProgress?.({ stage: list.stage, done, total: page.meta.size });
  }
}

/** Replaces a short list: rows that the service no longer has go. */
const dropMissing = (table: string, key: string, rows: readonly TableRow[]): Statement => ({
  sql: `DELETE FROM ${table} WHERE ${key} NOT IN (SELECT value FROM json_each(?))`,
  params: [JSON.stringify(rows.map((row) => row[key]))],
});

async function loadFolders(load: Load) {
  const rows = folderRows(await allOf<ServiceFolder>(load, ServicePath.folders));
  await write(load, [
    ...upsert('product_folder', 'id', rows, load.version),
    {
      sql: `UPDATE assortment SET product_folder_id = NULL WHERE product_folder_id IN (
          SELECT id FROM product_folder WHERE id NOT IN (SELECT value FROM json_each(?)))`,
      params: [JSON.stringify(rows.map(({ id }) => id))],
    },
    dropMissing('product_folder', 'id', rows),
  ]);
}

async function loadGoods(load: Load) {
  const { edges, state, version, updatedFrom } = load;
  const folders = new Set((await edges.db.values('SELECT id FROM product_folder', [])).flat());
  await loadList<ServiceGood>(load, {
    stage: 'assortment',
    path: ServicePath.assortment,
    table: 'assortment',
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
    around(rows, upsert) {
      if (updatedFrom) return [...upsert, ...writeCodes(rows, version)];
      return state.version === 0 ? indexAtOnce(rows, upsert) : upsert;
    },
  });
}

/** The first load has only new goods: one statement indexes a portion of them. */
const indexAtOnce = (rows: readonly TableRow[], upsert: Statement[]): Statement[] => [
  { sql: 'INSERT INTO bulk_load (id) VALUES (1)' },
  ...upsert,
  {
    sql: `INSERT OR REPLACE INTO assortment_fts_idx (rowid, name, code, article, barcodes)
      SELECT * FROM assortment_words WHERE id IN (
        SELECT rowid FROM assortment WHERE id IN (SELECT value FROM json_each(?)))`,
    params: [JSON.stringify(rows.map(({ id }) => id))],
  },
  { sql: 'DELETE FROM bulk_load' },
];

/** In one transaction with the goods: a scan meanwhile finds the old product or the new one. */
function writeCodes(rows: readonly TableRow[], version: number): Statement[] {
  const codes = rows.flatMap(({ id, barcodes }) =>
    String(barcodes)
      .split(' ')
      .filter(Boolean)
      .map((code) => [extendToGtin(code), version, id] as const),
  );
  return [
    { sql: 'DELETE FROM gtin WHERE assortment_id = ?', rows: rows.map(({ id }) => [id] as const) },
    // One code may stand there in two spellings.
    { sql: 'INSERT OR IGNORE INTO gtin (gtin_code, load_version, assortment_id) VALUES (?, ?, ?)', rows: codes },
  ];
}

async function loadPeople(load: Load) {
  const cashiers = (await allOf<ServiceCashier>(load, ServicePath.cashiers)).map(cashierRow);
  await write(load, [...upsert('cashier', 'uid', cashiers, load.version), dropMissing('cashier', 'uid', cashiers)]);
  await loadList<ServiceCounterparty>(load, {
    stage: 'counterparties',
    path: ServicePath.counterparties,
    table: 'counterparty',
    toRow: counterpartyRow,
    idsOf: (id) => [createId('native', id, 'Counterparty'), createId('sync', id, 'Counterparty')],
  });
}

async function loadDiscounts(load: Load) {
  const discounts = await allOf<ServiceDiscount>(load, ServicePath.discounts);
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
    toRow: orderRow,
    idsOf: (id) => [createId('native', id, 'CustomerOrder')],
  });
}

const hasCode = (failure: unknown, code: number) =>
  (failure as { errors?: readonly { code: number }[] } | null)?.errors?.some((entry) => entry.code === code) ?? false;
