/*
 * Checks the paper printed before payment: first the lines and total that toPreReceipt builds from
 * a local receipt, then the total that printPreReceipt sends for a buyer whose discounts the
 * service reckons. Amounts are compared as printed text, so rounding and the notes below the total
 * are covered as well.
 */
import { expect, test } from 'vitest';
import type { RecalcAnswer, RecalcRequest } from '#api/contract.ts';
import type { PreReceipt } from '#fiscal/records.ts';
import { Quantity } from '#receipt/counters.ts';
import { NetworkException } from '#receipt/exceptions.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createDemandManager } from './demand-manager.ts';
import { printPreReceipt, toPreReceipt } from './pre-receipt.ts';

test('the paper before the payment adds up to what is due, after a discount of a sum and a prepayment', async () => {
  const shop = openShop();
  for (const price of [300, 100]) await shop.addPosition(product({ price }), new Quantity(decimal(1)));
  await shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(40) });
  const fields = { prepaidSum: new Cash(decimal(100)), description: 'Стол 6' };
  const receipt = withFields(shop.receipt() as OfflineReceipt, fields);
  const { positions, amount } = toPreReceipt(receipt);
  // 40 off 400 is spread as 30 and 10, leaving 270 and 90. The prepaid line is what is due less
  // the receipt's amount, 260 - 360 = -100, so the lines add up to 260.
  expect([...positions.map((line) => line.amount), amount]).toEqual([
    '270,00',
    '90,00',
    '-100,00',
    '260,00\nПредчек: Стол 6',
  ]);
  expect(positions[0]).toMatchObject({ quantity: '1', priceWithDiscount: '270,00' });
  // 589 × 0.015 = 8.835, printed as 8,84. Dividing that back by the weight would give about
  // 589,33, so a row without a discount must show its own price.
  const slices = openShop();
  await slices.addPosition(product({ price: 589 }), new Quantity(decimal(0.015)));
  expect(toPreReceipt(slices.receipt()).positions).toMatchObject([{ priceWithDiscount: '589,00', amount: '8,84' }]);
});

test('the paper tells a buyer’s discounts as the service reckons them, or that they are still to come', async () => {
  const shop = openShop();
  await shop.addPosition(product(), new Quantity(decimal(1)));
  await shop.selectCounterparty(new OnlineCounterparty({ id: 'M_1', name: 'Пётр', bonus: {} }, null));
  const amounts: unknown[] = [];
  const register = {
    async send(_: string, { preReceipt }: { preReceipt: PreReceipt }) {
      amounts.push(preReceipt.amount);
    },
  } as unknown as Parameters<typeof printPreReceipt>[2];
  const ask = async ({ positions }: RecalcRequest) =>
    ({
      positions: positions.map(({ id }) => ({ id, priceWithDiscount: 9500, discountPercent: 5 })),
      ...{ sum: 9500, sumWithoutDiscount: 10_000 },
    }) as RecalcAnswer;
  // The first answer, 9500 kopecks, prints as 95,00. The second fails, so the receipt stays
  // unreckoned: the full 100,00 is printed with the note that discounts come at payment.
  for (const answer of [ask, () => Promise.reject(new NetworkException())]) {
    const demandManager = createDemandManager({ ask: answer, loadSpender: async () => undefined });
    await printPreReceipt(shop.receipt(), { demandManager }, register);
  }
  expect(amounts).toEqual(['95,00\nПредчек', '100,00\nСкидки посчитает сервис при оплате\nПредчек']);
});
