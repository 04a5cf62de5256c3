import { expect, test } from 'vitest';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createHistory } from './history.ts';
import { type Operation, saveOperation } from './operations.ts';

test.each([
  ['1-3', ['1-3', '1-30']],
  [' № 1-3 ', ['1-3', '1-30']],
  ['2-', ['2-1']],
  ['2-в-1', ['1-2']],
  ['1-3 леденцы', ['2-1']],
])('by "%s" the history finds %j', async (text, found) => {
  using database = openTestDatabase();
  const goods = { '1-2': 'Шампунь 2-в-1', '1-3': 'Батон', '1-30': 'Масло', '2-1': 'Леденцы 1-3 года' };
  const sales = Object.entries(goods).map(([name, product], at) =>
    saveOperation({
      ...{ id: name, shiftId: 's', kind: 'sale', state: 'done', at, cash: 1, noncash: 0 },
      obj: { payments: [], body: { document: { name } }, receipts: [{ record: { positions: [{ name: product }] } }] },
    } as unknown as Operation),
  );
  await database.batch(sales);
  const rows = await createHistory(database).find({ shiftId: 's', text, limit: 9 });
  expect(rows.map(({ name }) => name).sort()).toEqual(found);
});

test('knows of a code whether its piece was sold or has come back last', async () => {
  using database = openTestDatabase();
  const history = createHistory(database);
  const deal = (id: string, kind: 'sale' | 'return', state: 'open' | 'done', ...marks: string[]) =>
    saveOperation({
      ...{ id, shiftId: 's', kind, state, at: Number(id), cash: 0, noncash: 0 },
      // The same code twice: two glasses out of one keg.
      obj: {
        id,
        direction: kind,
        payments: [],
        receipts: [],
        body: { document: { positions: [{ marks }, {}, { marks }] } },
      },
    } as unknown as Operation);
  await database.batch([
    deal('1', 'sale', 'done', 'kept', 'back', 'again'),
    deal('2', 'return', 'open', 'back', 'again'),
  ]);
  expect(await history.takenBack(['back'])).toBeUndefined();
  await database.batch([deal('2', 'return', 'done', 'back', 'again'), deal('3', 'sale', 'done', 'again')]);
  expect(await history.takenBack(['kept', 'again', 'unknown'])).toBeUndefined();
  expect(await history.takenBack(['kept', 'again', 'back'])).toBe('back');
  expect((await history.salesOfCodes(['again', 'unknown'])).map(({ id }) => id)).toEqual(['3', '1']);
});
