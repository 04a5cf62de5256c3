/*
 * Runs `synchronise` against a service started for these tests and a SQLite file. The service and
 * its shop are shared, while each test opens a database of its own, so its first load is a full
 * one. What a test changes in the shop stays for the tests after it, and a fault lasts until its
 * `times` run out or the test clears it. The tests change the shop or set faults, load again and
 * then look into the tables.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { RemoteSettings } from '#shared/domain/context.ts';
import { registry } from '#shared/run/registry.ts';
import { AssortmentDao } from '#storage/assortment-dao.ts';
import { dbBusClientMain as db } from '#storage/main/bus.ts';
import { getAssortmentsByGtin } from '#storage/page/assortment.ts';
import { setQueryDb } from '#storage/page/query.ts';
import { createConnection } from '#storage/query-db.ts';
import { now } from '../../../stand-ins/service/list.ts';
import { type Fault, startService } from '../../../stand-ins/service/service.ts';
import { PRICE_TYPE } from '../../../stand-ins/service/shop.ts';
import { type ApiConnection, HttpClient } from '../client.ts';
import { type ServiceGood, ServicePath, type SignInAnswer } from '../contract.ts';
import { DravikError, ErrorMessage } from '../errors.ts';
import { type SyncEdges, synchronise } from './synchronise.ts';

/**
 * The first answer names 'a' as the next page, and the page asked for with 'a' names 'a' again.
 * `pagesOf` already knows it by then and ends the load instead of asking forever.
 */
const PAGE_IN_A_RING = { meta: { size: 2, limit: 1000, moment: '2030-01-01 00:00:00', offsetId: 'a' }, rows: [] };
const folder = mkdtempSync(join(tmpdir(), 'sync-'));
const goods = new AssortmentDao(db);
let service: Awaited<ReturnType<typeof startService>>;
let account = 0;
let stages: string[] = [];
let edges: SyncEdges;

beforeAll(async () => {
  registry.userdataPath = folder;
  registry.appPath = join(import.meta.dirname, '../..');
  service = await startService({ goodsCount: 1300 });
  const connection: ApiConnection = { send: fetch };
  const http = new HttpClient({ posApiUrl: `http://${service.host}/api/posap/1.0`, httpTimeout: 5000 }, connection);
  // Each answer's token replaces the one before in the connection that `http` holds. The order
  // matters: the store is attached with the token of the sign-in, and the loads use the token of
  // the attachment.
  const signIn = async (path: string, body: object) => {
    const { token } = await http.fetch<SignInAnswer>({ method: 'POST', path, body });
    connection.authorization = `Bearer ${token}`;
  };
  await signIn(ServicePath.signIn, { username: 'demo', password: 'demo' });
  await signIn(ServicePath.attach, { storeId: service.shop.stores[0]!.id });
  edges = {
    http,
    db,
    // Only starts are noted, so one load leaves each stage in the list once, in the order of its
    // run.
    onStage: (stage, step) => {
      if (step === 'started') stages.push(stage);
    },
  };
});

// A new file has no saved state: the version is 0 and the first load takes the path for an empty
// database.
beforeEach(async () => {
  stages = [];
  const path = join(folder, `retail_${++account}.sqlite`);
  await db.prepareDb(path);
  await db.initDb(path);
  await setQueryDb(createConnection(db));
});

afterAll(async () => {
  await db.closeDb();
  await service.stop();
  rmSync(folder, { recursive: true });
});

const load = (isFull?: boolean) => synchronise(edges, new AbortController().signal, isFull);
const count = async (table: string) => (await db.get(`SELECT count(*) AS count FROM ${table}`, []))?.count;
const change = ({ id }: ServiceGood, fields: Partial<ServiceGood>) => service.shop.goods.change(id, fields);

it('loads a shop, then its changes alone, and finds marked goods by their codes after both', async () => {
  await load();
  expect(stages).toEqual(['product_folders', 'assortment', 'gtins', 'counterparties', 'discounts', 'customer_orders']);
  expect(await Promise.all(['assortment', 'cashier', 'counterparty', 'customer_order'].map(count))).toEqual([
    1300, 3, 12, 5,
  ]);

  const [milk, cream, kefir, untouched] = service.shop.goods.rows() as [
    ServiceGood,
    ServiceGood,
    ServiceGood,
    ServiceGood,
  ];
  const gtin = (good: ServiceGood) => `0${good.barcodes[0]}`;
  // An entity id is longer than the service's: the 36 characters after the first two are the id
  // that the shop knows.
  const ids = async (code: string) => (await getAssortmentsByGtin(code)).map((id) => id.slice(2, 38));
  // Both barcodes are one code, with and without the leading zero, and must lead to the goods
  // once. The folder is unknown, so the row is written with no folder.
  change(milk, { name: 'Молоко новое', barcodes: ['4699999999990', '04699999999990'], folderId: 'unknown' });
  service.shop.goods.remove(cream.id);
  await load();
  expect(await ids('04699999999990')).toEqual([milk.id]);
  expect(await ids(gtin(milk))).toEqual([]);
  expect(await ids(gtin(cream))).toEqual([]);
  expect(await ids(gtin(untouched))).toEqual([untouched.id]);
  expect((await goods.search('молоко новое', 0, 10)).totalCount).toBe(1);

  // In a full load, goods that no page brings keep their older `load_version`, and the deletion
  // after the last stage takes them.
  service.shop.goods.remove(kefir.id);
  await load(true);
  expect(await ids(gtin(kefir))).toEqual([]);
  expect(await ids(gtin(untouched))).toEqual([untouched.id]);
  expect(await count('assortment')).toBe(service.shop.goods.size);
});

it('counts what the service has not heard of yet on top of what it sends', async () => {
  await load();
  const [good] = service.shop.goods.rows() as [ServiceGood];
  const [buyer] = service.shop.customers.rows();
  change(good, { stock: 6, reserve: 1 });
  service.shop.customers.change(buyer!.id, { debt: 1000 });
  // Unsent changes are added to the service's numbers: stock 6 - 3 - 2 = 1, reserve 1 - 1 = 0,
  // debt 1000 + 349 = 1349. The doubted document counts for nothing, so its -1 and 700 must not
  // show.
  await db.batch([
    {
      sql: 'INSERT INTO documents (id, type, obj, is_doubted) VALUES (?, ?, ?, ?)',
      rows: [
        ['one', 'sale', '{}', 0],
        ['two', 'sale', '{}', 0],
        ['maybe there', 'sale', '{}', 1],
      ],
    },
    {
      sql: 'INSERT INTO unsent_change (document_id, uuid, stock, reserve, debt) VALUES (?, ?, ?, ?, ?)',
      rows: [
        ['one', good.id, -3, -1, 0],
        ['two', good.id, -2, 0, 0],
        ['two', buyer!.id, 0, 0, 349],
        ['maybe there', good.id, -1, 0, 0],
        ['maybe there', buyer!.id, 0, 0, 700],
      ],
    },
  ]);
  const known = async () => {
    const row = await db.get(
      `SELECT assortment.obj ->> '$.stock' AS stock, assortment.obj ->> '$.reserve' AS reserve,
        counterparty.obj ->> '$.debt' AS debt FROM assortment, counterparty
        WHERE assortment.id LIKE ? AND counterparty.id LIKE ?`,
      [`%${good.id}%`, `%${buyer!.id}%`],
    );
    return Object.values(row!).map(Number);
  };
  // Each load writes the service's numbers anew before it adds the unsent ones, so a second load
  // over the same documents must give the same result.
  for (const isFull of [false, true]) {
    await load(isFull);
    expect(await known()).toEqual([1, 0, 1349]);
  }
  // Without 'two' the stock is 6 - 3 = 3 and the debt 1000 again. The load is full because the
  // shop's rows have not changed since, and a load of changes need not bring them.
  await db.run("DELETE FROM documents WHERE id = 'two'", []);
  await load(true);
  expect(await known()).toEqual([3, 0, 1000]);
});

async function loadFirstPage() {
  const end = new AbortController();
  // Progress is told after a page and the note of its `offsetId` are written. Ending the load here
  // therefore leaves exactly 1000 of the 1300 goods and a state from which it can go on.
  const onProgress: SyncEdges['onProgress'] = ({ stage }) => {
    if (stage === 'assortment') end.abort();
  };
  await expect(synchronise({ ...edges, onProgress }, end.signal)).rejects.toThrow('aborted');
  expect(await count('assortment')).toBe(1000);
}

it('begins a load again that an older version has left without codes', async () => {
  await loadFirstPage();
  const codes = await count('gtin');
  // Without `hasCodes`, `readState` drops the running load but keeps its number 1, so the next one
  // starts at the first page as version 2. Had it gone on instead, only the last 300 goods would
  // have got codes.
  await db.run("UPDATE settings SET obj = json_remove(obj, '$.running.hasCodes') WHERE id = 'synchronisation'", []);
  await db.run('DELETE FROM gtin', []);
  await load();
  expect(await count('gtin')).toBeGreaterThan(codes as number);
});

it('goes on where an ended load stopped', async () => {
  await loadFirstPage();
  service.requests.length = 0;
  await load();
  expect(await count('assortment')).toBe(service.shop.goods.size);
  // Only the request for the first page ends like this; a later one also carries an `offsetId`.
  // None may be sent, as that page was written before the end.
  expect(service.requests.filter(({ name }) => name.endsWith('entity/assortment?limit=1000'))).toEqual([]);
});

it('leaves out what it cannot read, with what was known of it, and takes the rest', async () => {
  await load();
  const rows = service.shop.goods.rows();
  const [unread, other] = rows.slice(-2) as [ServiceGood, ServiceGood];
  const customer = service.shop.customers.rows()[0]!;
  const price = async ({ id }: ServiceGood) =>
    (await db.get("SELECT obj ->> '$.salePrices' AS prices FROM assortment WHERE id LIKE ?", [`%${id}%`]))?.prices;
  const before = await price(unread);
  const wrong = { salePrices: null as never, name: 'Новое имя' };
  change(unread, wrong);
  // The article has 21,000 characters, of which the searched column takes 100. The price must
  // arrive in spite of the unreadable neighbour.
  change(other, { salePrices: { [PRICE_TYPE]: 99_900 }, article: 'А-1'.repeat(7000) });
  service.shop.customers.change(customer.id, { phone: 5 as never });
  service.shop.discounts.put({ id: 'ten', name: 'Десять', percent: 'ten' as never });
  service.shop.discounts.put({ id: 'much', name: 'Тысяча', percent: 1000 });
  for (const isFull of [false, true]) {
    await load(isFull);
    // The unreadable goods keep their old price. In the full load their row is also marked with
    // the new version, or it would be deleted with the older ones.
    expect([await price(unread), await price(other)]).toEqual([before, `{"${PRICE_TYPE}":"999.00"}`]);
    expect(await count('counterparty')).toBe(service.shop.customers.size);
  }
  const discounts = await db.get("SELECT obj FROM settings WHERE id = 'discounts'", []);
  expect(discounts?.obj).not.toMatch(/ten|much/);
  // The shop is shared, so the goods get a readable price again for the tests that follow.
  change(unread, { salePrices: other.salePrices });
});

it.each<[string, Fault]>([
  ['no page', { path: 'entity/assortment', body: {} }],
  ['nothing', { path: 'entity/assortment', body: null }],
  ['a page that names itself as the next', { path: 'entity/assortment', body: PAGE_IN_A_RING }],
])('ends a load that gets %s, and keeps the goods', async (_, fault) => {
  await load();
  const before = await count('assortment');
  service.control({ faults: [fault] });
  // Older rows are deleted only after every stage has ended, so a load that fails at the goods
  // takes none away.
  await expect(load(true)).rejects.toMatchObject({ kind: 'service-error' });
  service.control({ faults: [] });
  expect(await count('assortment')).toBe(before);
});

it('keeps the cashiers and the goods when the service names none', async () => {
  await load();
  const countAll = () => Promise.all(['cashier', 'assortment', 'gtin'].map(count));
  const before = await countAll();
  // The moment is needed even without rows: `askMoment` reads it from the list of cashiers.
  const nobody = { meta: { size: 0, limit: 1000, moment: now() }, rows: [] };
  service.control({ faults: ['employee', 'assortment'].map((list) => ({ path: `entity/${list}`, body: nobody })) });
  await load();
  change(service.shop.goods.rows()[0] as ServiceGood, { name: 'Изменён тем временем' });
  // No row gets the new version, so the goods stay and the state keeps the moment of the load
  // before. That is why the next load still asks for the change made in between.
  await load(true);
  service.control({ faults: [] });
  expect(await countAll()).toEqual(before);
  await load();
  expect((await goods.search('изменён тем временем', 0, 10)).totalCount).toBe(1);
});

it('leaves the favourites to the cashier', async () => {
  await load();
  const [good] = service.shop.goods.rows() as [ServiceGood];
  const isFavorite = "SELECT not_favorite, obj ->> '$.favorite' AS favorite FROM assortment WHERE id LIKE ?";
  const choose =
    "UPDATE assortment SET not_favorite = 0, obj = json_set(obj, '$.favorite', json('true')) WHERE id LIKE ?";
  // The choice is made as at the register, in the column and in `obj`. The new stock then makes
  // the service send these goods again, with `favorite` false, which must not win.
  await db.run(choose, [`%${good.id}%`]);
  change(good, { stock: 1, favorite: false });
  await load();
  expect(await db.get(isFavorite, [`%${good.id}%`])).toEqual({ not_favorite: 0, favorite: 1 });
});

it('loads everything again when the service no longer knows the changes, also over a lost answer', async () => {
  await load();
  // The first fault refuses the changes, which leads to a full load. The second matches only a
  // goods request without `updatedFrom`, so it strikes in that full load, and `ask` has to repeat
  // the request.
  service.control({
    faults: [
      { path: 'entity/counterparty?updatedFrom', times: 1, code: 68000 },
      { path: 'entity/assortment?limit', times: 1, status: 503 },
    ],
  });
  await load();
  // Both faults must have been used up. Version 2 then shows a second full load, since a load of
  // changes would have left 1.
  expect(service.control({}).faults).toMatchObject([{ times: 0 }, { times: 0 }]);
  expect(
    JSON.parse((await db.get("SELECT obj FROM settings WHERE id = 'synchronisation'", []))?.obj as string),
  ).toMatchObject({ version: 2 });
});

it('goes on with a load when a busy service wants to be asked again', async () => {
  // The wait of 37 differs from the 1000 that `ask` takes when the service names none, so the
  // expectation below proves whose wait was used.
  const busy = Object.assign(DravikError.fromString(ErrorMessage.ServiceError, 429), { retryAfter: 37 });
  const waits = vi.spyOn(globalThis, 'setTimeout');
  const asked = vi.spyOn(edges.http, 'fetch').mockRejectedValueOnce(busy);
  onTestFinished(() => void [waits, asked].map((spy) => spy.mockRestore()));
  await load();
  expect(waits).toHaveBeenCalledWith(expect.any(Function), busy.retryAfter);
});

// Reads the goods back through `AssortmentDao`, so what `rows.ts` puts into `obj` has to be what
// the register's goods are built from: prices as text, components by id, and the packaging type.
it('gives goods that can be sold', async () => {
  await load();
  const find = async (text: string) => (await goods.items((await goods.search(text, 0, 1)).data))[0]!;
  const shop = { remoteSettings: { moneySettings: { priceType: PRICE_TYPE } } as RemoteSettings };
  const bundle = await find('набор чаепитие');
  expect([bundle.entityType, bundle.itemPrice(shop).toFixed(2), bundle.components?.size]).toEqual([
    'Bundle',
    '349.00',
    3,
  ]);
  expect(bundle.available(shop, new Map())?.gt(0)).toBe(true);
  const shoes = await find('кроссовки 42');
  expect([shoes.name, shoes.marked, shoes.vat]).toEqual(['Кроссовки «Шаг» белые (42)', true, 20]);
  const cheese = await find('маасдам');
  expect([cheese.imprint.packagingType.type, cheese.imprint.uom]).toEqual(['weight', 'кг']);
});
