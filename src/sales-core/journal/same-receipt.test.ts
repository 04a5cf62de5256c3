/*
 * Checks that two ways of telling whether a stored draft and an open receipt are one and the same
 * give the same answer: `isDraftOf` in TypeScript and `isSameInSql` inside a query. One shop
 * fixture is changed step by step, and snapshots are taken between the steps. Each pair of
 * snapshots then goes through both ways, also with the draft's id removed.
 */
import { expect, test } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import { isDraftOf, isSameInSql, keyOf } from '#receipt/same-receipt.ts';
import { type OpenReceipt, readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';

const shop = openShop();
const open = () => shop.receipt() as OpenReceipt;
const add = () => shop.addPosition(product({}), new Quantity(decimal(1)));
/** As a version has kept it that gave receipts no id. */
const asBefore = (draft: string) => writeReceipt(withFields<OpenReceipt>(readReceipt(draft), { id: undefined }));

test('a receipt is the same from its first row to its last, whatever is changed in between, also in what an older version has kept', async () => {
  using database = openTestDatabase();
  await add();
  const first = writeReceipt(open());
  await add();
  const second = writeReceipt(open());
  // With the first row deleted, `grown` shares no row with `first`, so that pair can match only by
  // something other than rows. Deleting the last row before `next` is begun makes `next` another
  // receipt.
  await shop.deletePosition(0);
  const grown = open();
  await shop.deletePosition(0);
  await add();
  const next = open();

  const isSame = async (draft: string, current: OpenReceipt) => {
    const sql = `SELECT ${isSameInSql({ id: 'id', draft: 'draft' }, 'kept')} AS isSame
      FROM (SELECT ? AS id, ? AS draft, ? AS kept)`;
    // A draft without an id is bound as null. The order follows the three places of the subquery:
    // id, draft, kept.
    const params = [readReceipt(draft).id ?? null, draft, JSON.stringify(keyOf(current))];
    const [row] = (await database.all(sql, params)) as [{ isSame: number }];
    // SQLite answers with a number, so it is compared with 1; a null from the query would count as
    // "not the same".
    return [isDraftOf(draft, current), row.isSame === 1];
  };
  expect(await isSame(first, grown)).toEqual([true, true]);
  expect(await isSame(first, next)).toEqual([false, false]);
  // Without an id, `second` still shares its later row with `grown`, but none with `next`.
  expect(await isSame(asBefore(second), grown)).toEqual([true, true]);
  expect(await isSame(asBefore(second), next)).toEqual([false, false]);
  // It was loaded from what an older version has put aside.
  expect(await isSame(asBefore(second), readReceipt(asBefore(second)))).toEqual([true, true]);
});
