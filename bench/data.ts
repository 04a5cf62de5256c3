/*
 * Measures the goods database with 100,000 generated goods in a temporary folder: its first load,
 * typed searches and barcode searches. The synchronisation runs once over faked edges, just to
 * collect the statements it would write. These are replayed into five new databases, each time
 * against a plain insert of the same rows. The searches use the same client afterwards, so they
 * depend on the loads having filled the database.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type ServiceGood, type ServicePage, ServicePath } from '#api/contract.ts';
import { type SyncEdges, synchronise } from '#api/sync/synchronise.ts';
import { registry } from '#shared/run/registry.ts';
import { AssortmentDao } from '#storage/assortment-dao.ts';
import type { Statement } from '#storage/contract.ts';
import { dbBusClientMain as db } from '#storage/main/bus.ts';
import { createShop } from '../stand-ins/service/shop.ts';
import type { Figure } from './figure.ts';
import { LIMITS } from './limits.ts';

const GOODS = 100_000;
const PORTION = 1000;

/** The share of the values that lies below the answer. */
function quantile(values: number[], share: number): number {
  // Sorts the caller's array in place. For 1000 values and a share of 0.95 the index is 950, the
  // 951st smallest; for five ratios and 0.5 it is 2, the middle one. An empty array or a share of
  // 1 would give undefined.
  return values.sort((a, b) => a - b)[Math.floor(values.length * share)]!;
}

async function timed(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}

async function openAccount(folder: string, name: string) {
  const path = join(folder, `retail_${name}.sqlite`);
  await db.prepareDb(path);
  await db.initDb(path);
}

/** The portions in which a first load writes the goods. */
async function portionsOf(goods: readonly ServiceGood[]): Promise<(readonly Statement[])[]> {
  const portions: (readonly Statement[])[] = [];
  let isGoods = false;
  // The offset is the index of the first row. '99000' gives an end of 100,000, which isn't below
  // the number of goods, so the answer names no next offset.
  const page = (offsetId = '0'): ServicePage<ServiceGood> => {
    const end = Number(offsetId) + PORTION;
    const next = end < goods.length ? String(end) : undefined;
    return {
      meta: { size: goods.length, limit: PORTION, offsetId: next, moment: '' },
      rows: goods.slice(end - PORTION, end),
    };
  };
  const none = { meta: { size: 0, limit: 0, moment: '' }, rows: [] };
  const edges: SyncEdges = {
    http: {
      fetch: async ({ path, params }) => (path === ServicePath.assortment ? page(params?.offsetId) : none) as never,
    },
    db: {
      // Reads find nothing, so the synchronisation sees an empty database, and `batch` records
      // statements instead of running them.
      get: async () => undefined,
      values: async () => [],
      batch: async (statements) => {
        if (isGoods) portions.push(statements);
      },
    },
    onStage: (stage, step) => {
      // Each stage event sets the flag anew, so batches are kept only between the start of one of
      // these two stages and the next event.
      isGoods = (stage === 'assortment' || stage === 'gtins') && step === 'started';
    },
  };
  await synchronise(edges, new AbortController().signal);
  return portions;
}

/** The same rows into a bare table of the same columns, all at once. */
async function insertPlainly(portions: readonly (readonly Statement[])[]) {
  // All rows go under the SQL of the first insert, so every insert into `assortment` must list the
  // same columns in the same order. Only the first occurrence of the table's name is replaced.
  const inserts = portions.flat().filter(({ sql }) => sql.startsWith('INSERT INTO assortment ('));
  const rows = inserts.flatMap((statement) => ('rows' in statement ? statement.rows : []));
  await db.batch([{ sql: inserts[0]!.sql.replace('INTO assortment', 'INTO plain'), rows }]);
}

/** What a cashier types to find a product: the beginnings of some of its words, now and then in the wrong layout. */
function typedTexts(goods: readonly ServiceGood[], count: number): string[] {
  // Both strings follow the keyboard row by row and must stay equally long, as letters are paired
  // by position.
  const toLatin = new Map(
    Array.from('йцукенгшщзхъфывапролджэячсмитьбю', (letter, index) => [
      letter,
      "qwertyuiop[]asdfghjkl;'zxcvbnm,."[index],
    ]),
  );
  return Array.from({ length: count }, (_, index) => {
    // 7919 shares no factor with 100,000, so the steps spread over the goods without repeating
    // one. Index 1 takes the first three letters of up to two words and types them in Latin; index
    // 20 gives the product's code.
    const { name, code } = goods[(index * 7919) % goods.length]!;
    if (index % 20 === 0) return code!;
    const words = name.toLowerCase().match(/[а-яё]{3,}/g) ?? [name];
    const text = words
      .slice(0, 1 + (index % 3))
      .map((word) => word.slice(0, 2 + (index % 5)))
      .join(' ');
    return index % 10 === 1 ? Array.from(text, (letter) => toLatin.get(letter) ?? letter).join('') : text;
  });
}

export default async function data(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-data-'));
  registry.userdataPath = folder;
  registry.appPath = join(import.meta.dirname, '../src');
  try {
    const { goods: list } = createShop({ apiUrl: 'http://localhost', goodsCount: GOODS });
    // As the service gives them.
    const goods = list.rows().sort((one, other) => (one.id < other.id ? -1 : 1));
    const portions = await portionsOf(goods);
    const ratios: number[] = [];
    for (let round = 0; round < 5; round++) {
      await openAccount(folder, String(round));
      const load = await timed(async () => {
        for (const statements of portions) await db.batch(statements);
      });
      // `WHERE 0` copies the columns without rows. Indexes aren't copied, so the unique one on
      // `id` is made separately.
      await db.run('CREATE TABLE plain AS SELECT * FROM assortment WHERE 0', []);
      await db.run('CREATE UNIQUE INDEX i__plain ON plain (id)', []);
      // Both times come from the same round and database, so the machine's speed largely cancels
      // out.
      ratios.push(load / (await timed(() => insertPlainly(portions))));
    }
    const dao = new AssortmentDao(db);
    const searches: number[] = [];
    for (const text of typedTexts(goods, 1000)) searches.push(await timed(() => dao.search(text, 0, 100)));
    const scans: number[] = [];
    // Every 97th product is taken, about 1031 in all, less those without a barcode.
    for (const { barcodes } of goods.filter((_, index) => index % 97 === 0)) {
      if (barcodes[0]) scans.push(await timed(() => dao.search(barcodes[0]!, 0, 100)));
    }
    return [
      {
        name: '95 of 100 typed searches in 100,000 goods',
        measured: quantile(searches, 0.95),
        limit: LIMITS.data.search,
        unit: 'ms',
      },
      { name: '95 of 100 scanned barcodes', measured: quantile(scans, 0.95), limit: LIMITS.data.barcode, unit: 'ms' },
      {
        name: 'the load of all goods against a plain insert',
        measured: quantile(ratios, 0.5),
        limit: LIMITS.data.load,
        unit: 'times',
      },
    ];
  } finally {
    // The database is closed first, since some systems refuse to delete an open file.
    await db.closeDb();
    rmSync(folder, { recursive: true });
  }
}
