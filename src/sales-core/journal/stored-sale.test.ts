/*
 * Covers how sales kept by older versions are read and carried on. The first test calls `readSale`
 * alone; the others put rows straight into the database and let the journal open, save and finish
 * them, so that reading and writing are checked together.
 */
import { expect, test } from 'vitest';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createJournal } from './journal.ts';
import type { Sale } from './sale.ts';
import { readSale, SALE_VERSION } from './stored-sale.ts';

test('a receipt that the first version was printing is looked for by the number that it kept', () => {
  // The first version kept a bare number in `before`, where a trace object is expected now.
  const state = { kind: 'printing', before: 7 };
  const sale = {
    id: '1',
    direction: 'sale',
    payments: [],
    receipts: [{ total: 1, record: {}, state }],
    body: { document: {} },
  };
  // The same text is read under different version numbers, so only `json_version` decides the
  // outcome; a rejected sale gives undefined through the optional chain.
  const read = (json_version: number) => readSale({ json_version, obj: JSON.stringify(sale) })?.receipts[0]?.state;
  expect(read(1)).toEqual({ kind: 'printing', before: { documentNumber: 7 } });
  // A newer version is turned away before its text is parsed, even though this text would be
  // understood.
  expect(read(SALE_VERSION + 1)).toBeUndefined();
});

test('a sale of the first version is taken up once, however often its steps are interrupted', async () => {
  using database = openTestDatabase();
  const receipt = { total: 1, record: {}, state: { kind: 'printing', before: 7 } };
  const body = { document: { name: '1-1' } };
  const sale = { id: '1', shiftId: '1', direction: 'sale', payments: [], receipts: [receipt], body };
  const insert = `INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, json_version, obj)
    VALUES ('1', '1', 'sale', 'open', 1, 0, 0, 1, ?)`;
  await database.run(insert, [JSON.stringify(sale)]);
  const journal = createJournal(database);
  const [taken] = await journal.openSales();
  // Saving must also raise the stored version. If the row still said 1, the next reading would
  // wrap the trace again, into `{ documentNumber: { documentNumber: 7 } }`, and the comparison
  // below would fail.
  await journal.save(taken!);
  expect(await journal.openSales()).toEqual([taken]);
});

test("a sale's receipt lies apart from its record, and goes with it; an older version's is still found in there", async () => {
  using database = openTestDatabase();
  const document = { name: '1-1', positions: [{ id: 'x', quantity: 0.5 }] };
  const sale = { id: 'a', shiftId: '1', at: 1, direction: 'sale', payments: [], receipts: [], body: { document } };
  const journal = createJournal(database);
  const count = async (table: string) => (await database.all(`SELECT * FROM ${table}`, [])).length;
  // A receipt put aside under the same word that serves as a sale's draft below, so that finishing
  // the sale can be seen to remove it.
  const putAside = (row: string) =>
    database.run('INSERT INTO deferred_receipt VALUES (?, 1, ?, 1)', [row, JSON.stringify({ rowIds: [row] })]);
  await putAside('row-1');
  await putAside('row-2');

  await journal.begin({ ...sale, draft: 'row-1' } as unknown as Sale);
  // Read before the second sale is inserted, so this is the record that `begin` has written.
  const [{ obj }] = (await database.all('SELECT obj FROM operation', [])) as [{ obj: string }];
  expect(obj).not.toContain('row-1');
  // Here the draft stays inside the record, and the row is inserted without `begin`, so nothing is
  // laid apart for it.
  const old = { ...sale, id: 'b', at: 2, draft: 'row-2' };
  await database.run("INSERT INTO operation VALUES ('b', '1', 'sale', 'open', 2, 0, 0, ?, 2)", [JSON.stringify(old)]);
  const open = await journal.openSales();
  // Both drafts come back in the same field, wherever they were kept.
  expect(open.map(({ draft }) => draft)).toEqual(['row-1', 'row-2']);

  for (const [index, one] of open.entries()) {
    await journal.finish(one, { id: one.id, type: 'sale', body: document });
    // Two receipts were put aside: one is left after the first sale, none after the second, so
    // each sale removes just its own.
    expect(await count('deferred_receipt')).toBe(1 - index);
  }
  expect(await count('receipt_draft')).toBe(0);
  const sent = (await database.all('SELECT obj FROM documents', [])) as { obj: string }[];
  // What is sent is the document alone, with no trace of the draft.
  expect(sent.map(({ obj }) => JSON.parse(obj))).toEqual([document, document]);
});
