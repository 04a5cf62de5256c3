import { expect, test } from 'vitest';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createJournal } from './journal.ts';
import { readSale, SALE_VERSION } from './stored-sale.ts';

test('a receipt that the first version was printing is looked for by the number that it kept', () => {
  const state = { kind: 'printing', before: 7 };
  const sale = {
    id: '1',
    direction: 'sale',
    payments: [],
    receipts: [{ total: 1, record: {}, state }],
    body: { document: {} },
  };
  const read = (json_version: number) => readSale({ json_version, obj: JSON.stringify(sale) })?.receipts[0]?.state;
  expect(read(1)).toEqual({ kind: 'printing', before: { documentNumber: 7 } });
  expect(read(SALE_VERSION + 1)).toBeUndefined();
});

test('a sale of the first version is taken up once, however often its steps are interrupted', async () => {
  using database = openTestDatabase();
  const receipt = { total: 1, record: {}, state: { kind: 'printing', before: 7 } };
  const sale = { id: '1', shiftId: '1', direction: 'sale', payments: [], receipts: [receipt], body: { document: {} } };
  const insert = `INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, json_version, obj)
    VALUES ('1', '1', 'sale', 'open', 1, 0, 0, 1, ?)`;
  await database.run(insert, [JSON.stringify(sale)]);
  const journal = createJournal(database);
  const [taken] = await journal.openSales();
  await journal.save(taken!);
  expect(await journal.openSales()).toEqual([taken]);
});
