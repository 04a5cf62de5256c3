/*
 * Runs the statements of `bookStock` and `unbookStock` against a test database that holds one good
 * of each kind and one customer order. Each case sells or returns some goods, compares the stock
 * and reserve that are left, then takes the sale back and expects the figures from the start.
 */
import { expect, test } from 'vitest';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { insertDocument } from './documents.ts';
import { saveSale } from './operations.ts';
import type { DealKind, Sale } from './sale.ts';
import { bookStock, unbookStock } from './stock.ts';

/**
 * As long as a real id: the SQL cuts 36 characters out after `M_`, and the letter can be read back
 * at index 2.
 */
const uuid = (letter: string) => letter.repeat(36);

// The figures are [stock, reserve] after booking. For the bundle, 2 bundles with 2 of `a` each and
// 1 `a` alone take 5 from 6, which leaves 1, while `v` goes from 10 to 8. For the order, 3 are
// sold but only 1 was reserved, so the reserve falls from 2 to 1.
test.each<[string, DealKind, string | undefined, Record<string, number>, object]>([
  ['a sale', 'sale', undefined, { a: 1.5, v: 2, s: 1 }, { a: [4.5, 2], v: [8, 0], s: [undefined, undefined] }],
  ['a return', 'return', undefined, { a: 1 }, { a: [7, 2] }],
  ['a bundle beside its own part', 'sale', undefined, { b: 2, a: 1 }, { a: [1, 2], v: [8, 0] }],
  ['an order, and what was reserved for it', 'sale', uuid('o'), { a: 3 }, { a: [3, 1] }],
])(
  '%s changes the stock at once, and leaves it as it was where it has never been',
  async (_, direction, customerOrderId, sold, left) => {
    using database = openTestDatabase();
    const goods = [
      ['a', 'Product', { stock: '6', reserve: '2' }],
      ['v', 'Variant', { stock: '10', reserve: '0' }],
      ['s', 'Service', {}],
      ['b', 'Bundle', { components: { [`M_${uuid('a')}_Product`]: '2', [`M_${uuid('v')}_Variant`]: '1' } }],
    ] as const;
    for (const [letter, kind, record] of goods) {
      await database.run(
        `INSERT INTO assortment (id, name, obj, json_version, load_version, attributes, barcodes, sold_by_weight,
        not_favorite, not_available, is_variant) VALUES (?, '', ?, 1, 1, '', '', 0, 0, 0, 0)`,
        [`M_${uuid(letter)}_${kind}`, JSON.stringify(record)],
      );
    }
    // The order holds 1 of the 2 reserved pieces, so a booking that released the whole reserve, or
    // as much as was sold, would show.
    const positions = [{ goodId: uuid('a'), reserve: 1 }];
    await database.run("INSERT INTO customer_order VALUES (?, 1, 1, '', '', ?)", [
      `M_${uuid('o')}_CustomerOrder`,
      JSON.stringify({ positions }),
    ]);

    const rows = Object.entries(sold).map(([letter, quantity]) => ({ id: uuid(letter), quantity }));
    const sale = { id: 's', direction, payments: [], body: { document: { positions: rows, customerOrderId } } };
    // The sale is saved first in the batch, because `bookStock` passes only its id and the query
    // finds the rows by that.
    await database.batch([
      saveSale({ ...sale, shiftId: '', at: 1 } as unknown as Sale),
      insertDocument({ id: 's', type: 'sale', body: {} }),
      ...bookStock(sale as unknown as Sale),
    ]);

    const figures = async () => {
      const found = (await database.all('SELECT id, obj FROM assortment', [])) as { id: string; obj: string }[];
      const rows = found.map(({ id, obj }) => {
        const { stock, reserve } = JSON.parse(obj);
        // A service has neither figure and stays undefined rather than becoming NaN.
        return [id[2]!, [stock && Number(stock), reserve && Number(reserve)]];
      });
      return Object.fromEntries(rows);
    };
    expect(await figures()).toMatchObject(left);
    await database.batch(unbookStock('s'));
    expect(await figures()).toMatchObject({ a: [6, 2], v: [10, 0] });
    // `unbookStock` names no deletion from this table, yet no row may stay behind once the
    // document is gone.
    expect(await database.all('SELECT 1 FROM unsent_change', [])).toEqual([]);
  },
);
