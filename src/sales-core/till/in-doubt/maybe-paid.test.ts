/*
 * Checks what addedSince leaves of an open receipt once the goods that were already paid are taken
 * off. Each test keeps the paid state with writeReceipt and compares the remainder by marks, by
 * amount or by what is due. Where one shop serves for both states, the paid one has to be written
 * down before the receipt grows.
 */
import { expect, test } from 'vitest';
import { Mark, Marks, Quantity } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { dueOf, type OfflineReceipt, orderOf } from '#receipt/receipts.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { addedSince } from '../kept-receipt.ts';

const cigarettes = product({ markType: 'TOBACCO' });

/**
 * Each call opens a shop of its own, so the second receipt has only the codes in common with the
 * first, as after a new scan.
 */
async function receiptOf(codes: string, uncoded = 0) {
  const shop = openShop();
  await shop.addPosition(cigarettes, new Marks([...codes].map(Mark.from), decimal(uncoded)));
  return shop.receipt() as OpenReceipt;
}

test.each([
  ['the same packs', 'BA', 0, []],
  ['another pack in place of one', 'AC', 0, [[1, 'C']]],
  ['one more without a code', 'AB', 1, [[1, '']]],
])('of goods that were scanned anew the paid ones are told by their codes: %s', async (_, codes, uncoded, left) => {
  const added = addedSince(await receiptOf(codes, uncoded), writeReceipt(await receiptOf('AB')));
  const rows = added?.positions.map(({ counter }) => [
    counter.quantity.toNumber(),
    counter.marks.map(({ value }) => value).join(''),
  ]);
  // No result at all counts as no rows left.
  expect(rows ?? []).toEqual(left);
});

test.each([
  ['isn’t taken off the next one as well', undefined, 100],
  ['is taken off each of them when they come back', true, 50],
] as const)('a sum that was taken off the paid pieces %s', async (_, isSoldPrice, rest) => {
  const shop = openShop();
  const discount = { type: 'ABSOLUTE', value: decimal(150) } as const;
  await shop.addPosition(product(), new Quantity(decimal(2)), undefined, undefined, undefined, discount);
  const paid = writeReceipt(shop.receipt() as OpenReceipt);
  const [row] = shop.receipt().positions;
  await shop.updatePosition(0, withFields(row as OfflinePosition, { counter: new Quantity(decimal(3)), isSoldPrice }));
  // The third piece costs its full 100, or 100 - 150 / 3 = 50 where the discount is spread over
  // all three.
  expect(Number(addedSince(shop.receipt() as OpenReceipt, paid)?.amount())).toBe(rest);
});

test('what comes onto the receipt of a customer’s order after that was paid has no part in the prepayment', async () => {
  const shop = openShop();
  const addToOrder = async () => {
    await shop.addPosition(product(), new Quantity(decimal(1)));
    const order = { customerOrderId: 'order', prepaidSum: new Cash(decimal(70)) };
    return withFields(shop.receipt() as OfflineReceipt, order);
  };
  const paid = writeReceipt(await addToOrder());
  const added = addedSince(await addToOrder(), paid)!;
  // The whole 100 is due, in kopecks, and not 100 - 70 = 30.
  expect([dueOf(added), orderOf(added)]).toEqual([10_000, undefined]);
});
