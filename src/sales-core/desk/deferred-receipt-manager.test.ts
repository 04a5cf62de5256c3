/*
 * Runs the deferred receipt manager against a real test database and a test shop, and checks what
 * survives when the program ends with a receipt still open. Tests change the receipt through the
 * shop, hand its state to the manager, then call `restart`, which replaces shop and manager but
 * leaves the database, so what comes back can only have come from disk. Payments go through a
 * journal on the same database, because sales and notices there decide whether a receipt is listed
 * or may go with the shift. Product prices are in roubles, while stored sums are in kopecks.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import { keyOf } from '#receipt/same-receipt.ts';
import { type OpenReceipt, readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { kopecks } from '#shared/domain/money.ts';
import { logger } from '#shared/logger/logger.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import type { Statement } from '../journal/database.ts';
import { createJournal } from '../journal/journal.ts';
import { answerNotice, doubt, seeReceipt } from '../journal/notices.ts';
import { saveOperation } from '../journal/operations.ts';
import type { Sale } from '../journal/sale.ts';
import { toEntry } from '../pages/deferred-receipts/to-view.ts';
import { createDeferredReceiptManager, type DeferredReceiptManager } from './deferred-receipt-manager.ts';

let database: ReturnType<typeof openTestDatabase>;
let shop: ReturnType<typeof openShop>;
let manager: DeferredReceiptManager;
const open = () => shop.receipt() as OpenReceipt;

/**
 * `follow` has to come first: it finds out whether this receipt already has a row among those put
 * aside, and `keep` stores that id with the open receipt. Without it the next start would put the
 * receipt aside under a new id.
 */
async function keep() {
  await manager.follow(keyOf(open()));
  await manager.keep(open());
}
async function add(price: number) {
  await shop.addPosition(product({ price }), new Quantity(decimal(1)));
  await keep();
}
/** The program ends, whatever it is at, and starts anew; answers the sums of what is put aside. */
async function restart() {
  // The new shop has an empty receipt, and creating the manager is what moves the open receipt
  // from disk to the list. Nothing is saved here, so changes made after the last `keep` are lost,
  // as in a real stop.
  shop = openShop();
  manager = await createDeferredReceiptManager(database);
  return manager.list().map(({ sum }) => sum / 100);
}

beforeEach(async () => {
  database = openTestDatabase();
  onTestFinished(() => database[Symbol.dispose]());
  // A first start on the empty database gives each test its own shop and manager.
  await restart();
});

test('a receipt that was open is put aside as it stood last, told of once, and keeps its place there', async () => {
  for (const price of [1, 20, 300]) await add(price);
  await shop.deletePosition(0);
  await shop.selectDiscount({ type: 'PERCENT', value: decimal(10) });
  await keep();
  const last = open();
  // Without the row of 1 there remain 20 + 300 = 320, and 10 percent off makes 288.
  expect(await restart()).toEqual([288]);
  expect(readReceipt(manager.list()[0]!.receipt)).toEqual(last);
  expect(manager.leftOpen).toEqual(manager.list()[0]);

  await shop.loadDeferredReceipt(last);
  await add(1000);
  // The row still exists, but `follow` has recognised the receipt as the one in the cashier's
  // hands, and `list` hides that one.
  expect(manager.list()).toEqual([]);
  // The discount came along with the loaded receipt: (320 + 1000) less 10 percent is 1188. A
  // single sum shows that the old row was overwritten, not joined by a second.
  expect(await restart()).toEqual([1188]);
  // Putting the receipt aside has emptied the open one on disk, so a further start finds nothing
  // left open, though the receipt itself goes on waiting.
  await restart();
  expect(manager.leftOpen).toBeUndefined();
});

const body = { document: { positions: [] } };
const sale = { id: 's', shiftId: '1', at: 1, direction: 'sale', payments: [], receipts: [], body };
const begin = () => createJournal(database).begin({ ...sale, draft: writeReceipt(open()) } as unknown as Sale);

test.each([
  ['is being sold', begin],
  ['was cleared', () => manager.follow({ rowIds: [] })],
])('a receipt that %s never comes back', async (_, end) => {
  await add(1);
  await end();
  expect(await restart()).toEqual([]);
});

test('a receipt waits once, though the disk has lost its answer when it was put aside first', async () => {
  await add(1);
  // The statements do reach the disk before the error. `save` then stops before its reload, so
  // neither the list in memory nor the open id knows of the new row.
  const loseAnswer = async (...statements: Statement[]) => {
    await database.batch(statements);
    throw new Error('диск занят');
  };
  await expect(manager.save(open(), undefined, loseAnswer)).rejects.toThrow();
  // The second attempt finds the row by reading the disk and comparing receipt keys, so it writes
  // under the same id. A search in memory alone would miss it and insert a duplicate.
  await manager.save(open());
  expect(manager.list()).toHaveLength(1);
});

test('an open return is put aside, too, when its codes tell whether it has taken place', async () => {
  await shop.changeMode(false);
  await shop.addPositionWithMark(product({ price: 5490 }), '010460000000002221GOOD1');
  await keep();
  // The marked code lets a later search find this return, so it isn't flagged as waiting until the
  // next one.
  expect(await restart()).toEqual([5490]);
  expect(manager.leftOpen?.title).toContain('Возврат');
  // The same piece isn't taken back beside it.
  expect(manager.getMarks()).toEqual(['010460000000002221GOOD1']);
});

test('an open return of which nothing tells whether it has taken place waits until the next one is paid', async () => {
  await shop.changeMode(false);
  await add(65);
  expect(await restart()).toEqual([65]);
  const journal = createJournal(database);
  const pay = async (direction: string) => {
    // The time matters: a finished return hides the waiting one only if it is not earlier than the
    // moment that was put aside. The `at: 1` of the shared sale would be too early.
    const paid = { ...sale, id: direction, direction, at: Date.now() } as unknown as Sale;
    await journal.begin(paid);
    await journal.finish(paid, { id: direction, type: 'sale', body: {} } as never);
    // No receipt is in hand after the restart, so `follow` takes its last branch, which reloads
    // the list because a return of this kind is waiting.
    await manager.follow({ rowIds: [] });
  };
  await pay('sale');
  expect(manager.list()).toHaveLength(1);
  await pay('return');
  expect(manager.list()).toEqual([]);
  expect(await restart()).toEqual([]);
});

test('what has come onto a waiting receipt since it was paid goes on waiting when that is sold', async () => {
  await add(100);
  const paid = { ...sale, draft: writeReceipt(open()) } as unknown as Sale;
  await shop.updatePosition(0, withFields(open().positions[0]!, { counter: new Quantity(decimal(3)) }));
  await add(20);
  await manager.save(open(), { cash: kopecks(50) });
  // The draft holds one piece at 100, the waiting receipt three and a row of 20. Taking the paid
  // piece out leaves 2 × 100 + 20 = 220 roubles, and the 50 kopecks given stay with the rest.
  await manager.takeOut(paid.draft!);
  expect(manager.list()).toMatchObject([{ sum: 22_000, cash: 50 }]);
  const journal = createJournal(database);
  await journal.begin(paid);
  await journal.finish(paid, { id: 's', type: 'sale', body: {} } as never);
  expect(await restart()).toEqual([220]);
});

test('a receipt whose payment came to nothing is kept again, with all its rows, also where only the cashier has said so', async () => {
  for (const price of [1, 20]) await add(price);
  const card = { id: 'card', way: 'card', sum: 2100, state: { kind: 'refused', isDoubted: true } };
  const draft = writeReceipt(open());
  const denied = { ...sale, draft, payments: [card] } as unknown as Sale;
  const journal = createJournal(database, manager.giveToSale);
  await journal.begin(denied);
  expect(await journal.openSales()).toMatchObject([{ draft }]);
  await journal.drop(denied, ...doubt(denied));
  // 1 + 20 + 300 = 321: the rows that went into the failed sale have to be kept again together
  // with the new one.
  await add(300);
  expect(await restart()).toEqual([321]);
});

test('a sale takes the rows from the disk that lie there, and the whole receipt where one has changed since', async () => {
  for (const price of [1, 20]) await add(price);
  const sizes: number[] = [];
  const batch: typeof database.batch = (statements) => {
    sizes.push(JSON.stringify(statements).length);
    return database.batch(statements);
  };
  // Only the journal gets the measuring `batch`. The manager keeps the plain database, so what
  // `keep` writes doesn't count among the sizes.
  const journal = createJournal({ ...database, batch }, manager.giveToSale);
  const selling = async () => {
    const draft = writeReceipt(open());
    const begun = { ...sale, draft } as unknown as Sale;
    await journal.begin(begun);
    expect(await journal.openSales()).toMatchObject([{ draft }]);
    await journal.drop(begun);
  };
  await selling();
  await keep();
  // The discount is chosen after `keep`, so the disk doesn't know of it, yet the sale can still
  // use the rows that lie there.
  await shop.selectDiscount({ type: 'PERCENT', value: decimal(10) });
  await selling();
  await keep();
  // Here a row itself differs from the one on disk, so the sale has to carry the whole receipt.
  await shop.updatePosition(0, withFields(open().positions[0]!, { counter: new Quantity(decimal(3)) }));
  await selling();
  // Each round adds one size for `begin` and one for `drop`; the gaps skip those of `drop`.
  const [plain, , discounted, , changed] = sizes;
  expect(Math.max(plain!, discounted!)).toBeLessThan(changed! / 2);
});

test('a receipt that comes back from its cut-off sale no longer lies among those put aside', async () => {
  await add(1);
  await restart();
  const draft = manager.list()[0]!.receipt;
  const cutOff = { ...sale, draft };
  await createJournal(database).begin(cutOff as unknown as Sale);
  expect(await restart()).toEqual([]);
  await createJournal(database).drop(cutOff as unknown as Sale);
  await shop.loadDeferredReceipt(readReceipt(draft));
  await manager.follow(keyOf(open()));
  // When `follow` ran, the list had been read while the sale still held the receipt, so no id was
  // found. The reload sees the row again and matches it to the remembered key, which hides it from
  // the list.
  await manager.reload();
  expect(manager.list()).toEqual([]);
  await keep();
  expect(await restart()).toEqual([1]);
});

test('a full disk keeps nobody from starting; the receipt is there once it has room', async () => {
  await add(1);
  const error = vi.spyOn(logger, 'error').mockReturnValue();
  onTestFinished(() => error.mockRestore());
  const batch = () => Promise.reject(new Error('database or disk is full'));
  // The failed write leaves the open receipt where it was on disk, which is why the next start can
  // still put it aside.
  expect((await createDeferredReceiptManager({ ...database, batch })).list()).toEqual([]);
  expect(error).toHaveBeenCalledOnce();
  expect(await restart()).toEqual([1]);
});

test.each([
  ['open_receipt', "DELETE FROM open_receipt WHERE id != ''"],
  ['open_receipt', "UPDATE open_receipt SET obj = substr(obj, 1, 30) WHERE id != ''"],
  ['open_receipt', `UPDATE open_receipt SET obj = '{"rowIds":[],"receipt":"{}"}' WHERE id = ''`],
  ['deferred_receipt', "UPDATE deferred_receipt SET obj = '{' WHERE obj LIKE '%\"sum\":100,%'"],
])('what this version can’t read of %s is left out with a line in the log: %s', async (table, harm) => {
  await add(20);
  await restart();
  await add(1);
  // The damage is meant for the receipt of 1, whose sum is 100 kopecks. For the table of those put
  // aside it has to be moved there first; otherwise it is still the open one.
  if (table === 'deferred_receipt') await restart();
  await database.run(harm, []);
  const error = vi.spyOn(logger, 'error').mockReturnValue();
  onTestFinished(() => error.mockRestore());
  // Also while the program runs.
  if (table === 'deferred_receipt') await manager.reload();
  expect(manager.list()).toHaveLength(1);
  expect(await restart()).toEqual([20]);
  // Once only: a row found unreadable gets another version number, and later checks pass it over.
  expect(error).toHaveBeenCalledOnce();
  // It is in nobody's way.
  await begin();
  await createJournal(database).finish({ ...sale, draft: writeReceipt(open()) } as never, {
    id: 's',
    type: 'sale',
    body: {},
  });
  expect(await restart()).toEqual([20]);
  expect(await database.all('SELECT id FROM deferred_receipt', [])).toHaveLength(2);
});

test.each([
  ['by the cashier', () => manager.remove(manager.list().map(({ id }) => id))],
  ['with the shift', async () => database.batch(await manager.removeAll())],
])('cash that was given for a receipt is owed once that is deleted %s; not that of the open one', async (_, end) => {
  for (const cash of [50, 70]) {
    await add(1);
    await manager.save(open(), { cash: kopecks(cash) });
    // A new shop makes the next receipt a different one. In the same shop the second `save` would
    // find the first by its key and overwrite it.
    if (cash === 50) shop = openShop();
  }
  // Saving has let go of the receipt, so it must be followed again to count as open. That leaves
  // the 50 of the first in the list and keeps the 70 out.
  await manager.follow(keyOf(open()));
  expect(manager.ending().cash).toBe(50);
  await end();
  expect(await createJournal(database).notices()).toMatchObject([{ kind: 'cash-left', sum: 50 }]);
});

test.each([
  ['that a card may have paid', { kind: 'doubted', isLeft: true }],
  ['that a card has paid', { kind: 'doubted', slip: {} }],
  ['whose goods have left unpaid', { kind: 'code-unpaid' }],
])('a receipt %s goes with a shift only once that is settled', async (_, about) => {
  await add(1);
  const obj = { ...about, receiptId: open().id };
  await manager.save(open());
  const journal = createJournal(database);
  const [cash, noncash] = [kopecks(0), kopecks(0)];
  await journal.commit(
    saveOperation({ id: 'n', shiftId: '', kind: 'notice', state: 'open', at: 0, cash, noncash, obj }),
  );
  const endShift = async () => {
    // `ending` counts by what was last read into memory, while `removeAll` asks the disk which
    // receipts stay. Without a reload the count would miss a notice written or answered since.
    await manager.reload();
    const { count } = manager.ending();
    await database.batch(await manager.removeAll());
    // `removeAll` only returns statements, so after they have run the list must be read again.
    await manager.reload();
    return [count, manager.list().length];
  };
  expect(await endShift()).toEqual([0, 1]);
  await journal.commit(answerNotice('n'));
  expect(await endShift()).toEqual([1, 0]);
});

test('a receipt for which a separate terminal has charged a card outlives the shift', async () => {
  await add(1);
  await manager.save(open(), { card: kopecks(100) });
  await database.batch(await manager.removeAll());
  await manager.reload();
  expect([manager.list().length, manager.ending().count]).toEqual([1, 0]);
});

test('a receipt that may be paid goes with the shift only once somebody has looked for that', async () => {
  await add(1);
  await manager.save(open(), { cash: kopecks(50) });
  const record = { receiptDetails: {}, positions: [] };
  const receipt = { id: 'r', total: 100, state: { kind: 'planned', isDoubted: true }, record };
  const denied = { ...sale, draft: writeReceipt(open()), receipts: [receipt] } as unknown as Sale;
  const journal = createJournal(database);
  await journal.begin(denied);
  await journal.drop(denied, ...doubt(denied));
  const endShift = async () => {
    await database.batch(await manager.removeAll());
    await manager.reload();
    return [manager.has(denied.draft!), (await journal.notices()).map(({ kind }) => kind)];
  };
  expect(await endShift()).toEqual([true, ['maybe-paid']]);
  await journal.commit(seeReceipt('r'));
  // Once the doubt has been looked into, the receipt goes, and the cash given for it becomes a
  // notice.
  expect(await endShift()).toEqual([false, ['cash-left']]);
});

test.each([
  ['was put aside before', () => manager.save(open())],
  ['was never put aside', () => manager.follow({ rowIds: [] })],
])(
  'a receipt whose sale came to nothing, and that %s, waits as it was, with the cash that was given for it',
  async (_, begin) => {
    await add(1);
    await begin();
    // It has grown before it was paid.
    await shop.addPosition(product({ price: 20 }), new Quantity(decimal(1)));
    // The row that was there before gives its id, but sum and rows are described anew: 1 + 20
    // roubles make 2100 kopecks.
    await manager.keepUnsold(open(), { cash: kopecks(50) });
    expect(manager.list()).toMatchObject([{ sum: 2100, cash: 50 }]);
    // What is passed along wins over what was stored, so a zero replaces the 50 given earlier.
    await manager.keepUnsold(open(), { cash: kopecks(0) });
    expect(manager.list().map(toEntry)).toMatchObject([{ amount: '21,00', taken: undefined }]);
  },
);
