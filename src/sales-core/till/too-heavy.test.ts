/*
 * Runs findTooHeavy on an open shop's receipt holding one position and checks whether a row comes
 * back, for different packaging, units and quantities.
 */
import { expect, test } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import type { OpenReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { findTooHeavy } from './too-heavy.ts';

// The limit of 100 kg is converted to the row's unit, so 353 kg exceeds it while 353 g doesn't;
// goods sold by the piece have no limit.
test.each([
  ['a comma left out', PackagingType.Weight, 'кг', 353, true],
  ['what a customer carries', PackagingType.Weight, 'кг', 35.3, false],
  ['grams', PackagingType.Weight, 'г', 353, false],
  ['pieces', PackagingType.Piece, 'кг', 353, false],
])('%s: asks about the weight, or does not', async (_, packagingType, uom, quantity, isAsked) => {
  const shop = openShop();
  await shop.addPosition(product({ packagingType, uom }), new Quantity(decimal(quantity)));
  expect(findTooHeavy(shop.receipt() as OpenReceipt, shop.host.ac) !== undefined).toBe(isAsked);
});
