import { expect, test } from 'vitest';
import { Quantity } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { toPreReceipt } from './pre-receipt.ts';

test('the paper before the payment adds up to what is due, after a discount of a sum and a prepayment', async () => {
  const shop = openShop();
  for (const price of [300, 100]) await shop.addPosition(product({ price }), new Quantity(decimal(1)));
  await shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(40) });
  const receipt = withFields(shop.receipt() as OfflineReceipt, { prepaidSum: new Cash(decimal(100)) });
  const { positions, amount } = toPreReceipt(receipt);
  expect([...positions.map((line) => line.amount), amount]).toEqual(['270,00', '90,00', '-100,00', '260,00']);
  expect(positions[0]).toMatchObject({ quantity: '1', priceWithDiscount: '270,00' });
});
