/*
 * Checks that what is left to pay, once an already paid draft is taken off a receipt, is told by
 * the packs' codes and not by their order or number.
 */
import { expect, test } from 'vitest';
import { Mark, Marks } from '#receipt/counters.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { addedSince } from './maybe-paid.ts';

const cigarettes = product({ markType: 'TOBACCO' });

/**
 * Each letter of `codes` becomes one pack's code; `uncoded` adds pieces without any.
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
  // The paid draft holds A and B each time: against A and C the quantities cancel out, yet C
  // stays.
  const added = addedSince(await receiptOf(codes, uncoded), writeReceipt(await receiptOf('AB')));
  const rows = added?.positions.map(({ counter }) => [
    counter.quantity.toNumber(),
    counter.marks.map(({ value }) => value).join(''),
  ]);
  // Where nothing is left, `addedSince` gives undefined, not an empty receipt.
  expect(rows ?? []).toEqual(left);
});
