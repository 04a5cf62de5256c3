/*
 * Checks that receipts for the fiscal module of Uzbekistan add up once its client has made items
 * of them. Each sale runs from the test shop through toReceiptRecord and toModuleRecord, and the
 * client's own arithmetic is then compared with the sums of the receipt. All comparisons are in
 * whole tiyin. Fixed cases cover the fields and the change, and a loop of mixed baskets covers
 * discounts and points.
 */
import { expect, test } from 'vitest';
import { UzEposFiscalApiClient } from '#fiscal/page/epos/receipt.ts';
import type { FiscalReceiptRecord } from '#fiscal/records.ts';
import { Mark, Marks, Quantity } from '#receipt/counters.ts';
import { createChildBasedOnArgs, NonCash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { createRandom } from '../../../../e2e/days/random.ts';
import { toReceiptRecord } from './receipt-record.ts';
import { toModuleRecord } from './receipt-uz.ts';

const countryFieldsUz = { classCode: '01905001', packageCode: '1500', ownerType: 1 };
/**
 * Tests pick goods by index, so the order matters: the weighed one must stay at 2, where the loop
 * below gives fractional quantities. The price 33.335 holds a part of a tiyin, which the
 * conversion has to round up to 33.34.
 */
const GOODS = [
  product({ price: 8.35, vat: 12, barcodes: ['478'], countryFieldsUz }),
  product({ price: 19_990.55, vat: 12, countryFieldsUz }),
  product({ price: 129.37, vat: 12, packagingType: PackagingType.Weight, countryFieldsUz }),
  product({ price: 33.335, vat: 12, markType: MarkType.MILK, countryFieldsUz }),
  product({ price: 0, vat: 12, markType: MarkType.MILK, countryFieldsUz }),
];
/**
 * Index in GOODS of the product whose price is 0.
 */
const FREE = 4;
const facts = { seller: { legalTitle: 'Nonvoy', inn: '302' }, paperWidth: '58' } as const;
/**
 * The client gets an empty object to work with, so only methods that just calculate can be called
 * on it here.
 */
const module = new UzEposFiscalApiClient({} as never);

const itemsSum = (record: FiscalReceiptRecord) =>
  module.makeParameters(record).items.reduce((sum, { price, discount, other }) => sum + price - discount - other, 0);

/** Each piece of a marked row is an item of its own. */
function sumByName(parts: [name: string, sum: number][]) {
  // Rows and items of the same name are added up alike, so both sides can be compared however a
  // row was split.
  const sums: Record<string, number> = {};
  for (const [name, sum] of parts) sums[name] = (sums[name] ?? 0) + sum;
  return sums;
}

async function sell(rows: readonly [number, string][], percent: number, spend: number) {
  const shop = openShop();
  for (const [index, quantity] of rows) {
    const item = GOODS[index]!;
    // The random part keeps the codes apart when a basket holds the same marked product twice.
    const codes = Array.from({ length: Number(quantity) }, (_, code) => Mark.from(`${index}-${code}-${Math.random()}`));
    await shop.addPosition(item, item.marked ? new Marks(codes) : new Quantity(decimal(quantity)));
  }
  await shop.selectDiscount({ type: 'PERCENT', value: decimal(percent) });
  const sum = shop.receipt().amount();
  const [paid] = shop.createFinalReceipts(new NonCash(sum), sum, true);
  // Points come on top of the row sums. Two pieces at 8.35 with 5 points make 1670 + 500 = 2170
  // tiyin, so the unit price is raised to 10.85, and taking the points off again leaves 1670.
  const receipt = withFields(paid!, { bonusInfo: spend > 0 ? { spend } : undefined });
  const record = toReceiptRecord(receipt, '3-17', { payerVat: true, vatRates: 'any', sendNameAndInn: false });
  const ofRows = sumByName(
    receipt.positions.map(({ assortment, amount }) => [assortment.name, amount.times(100).toNumber()]),
  );
  return { sum: sum.times(100).toNumber(), ofRows, record: toModuleRecord(record, receipt, { cardType: 1 }, facts) };
}

test('a receipt tells the module its goods, its seller and the card', async () => {
  const { record } = await sell([[0, '2']], 0, 0);
  expect(record).toMatchObject({
    receiptDetails: { legalTitle: 'Nonvoy', printerSize: '58', paycheckNumber: '3-17', cardType: 1 },
    positions: [{ positionDetails: { vatPercent: 12, barcode: '478', discount: '0', ...countryFieldsUz } }],
  });
  expect(record.positions[0]!.vat).toBeUndefined();
});

test('the change is not told as cash that has come in, and a gift card is none', async () => {
  const shop = openShop();
  await shop.addPosition(GOODS[0]!, new Quantity(decimal(2)));
  const card = { giftCard: { name: '1001' }, paymentSum: decimal(6) } as never;
  const [paid] = shop.createFinalReceipts(
    createChildBasedOnArgs(decimal(50), decimal(0), decimal(0), [card]),
    decimal(16.7),
    true,
  );
  const record = toReceiptRecord(paid!, '3-18', { payerVat: true, vatRates: 'any', sendNameAndInn: false });
  // Two at 8.35 cost 16.70. The gift card covers 6.00 and is told as card money, so of the 50 in
  // cash only 10.70 counts as received.
  expect(module.calcReceivedPaid(toModuleRecord(record, paid!, {}, facts))).toEqual({
    receivedCash: 1070,
    receivedCard: 600,
  });
});

test('each item costs what its row does to the tiyin, whatever discount and points do', async () => {
  const random = createRandom(22);
  for (let round = 0; round < 300; round += 1) {
    const rows = Array.from({ length: random.int(1, 4) }, (): [number, string] => {
      const index = random.int(0, GOODS.length - 1);
      return [index, index === 2 ? String(random.int(1, 3000) / 1000) : String(random.int(1, 5))];
    });
    // A basket of nothing but free goods has no sum to check.
    if (rows.every(([index]) => index === FREE)) continue;
    const { sum, ofRows, record } = await sell(rows, random.pick([0, 7, 33]), random.pick([0, 0, 5, 1234]));
    if (sum === 0) continue;
    expect(itemsSum(record), JSON.stringify(rows)).toBe(sum);
    const { items } = module.makeParameters(record);
    expect(sumByName(items.map(({ name, discount, price, other }) => [name, price - discount - other]))).toEqual(
      ofRows,
    );
    for (const { discount, price, other } of items) {
      // Matching totals could still hide a negative part or a fraction of a tiyin, so each part
      // and what remains of the price are checked too.
      expect(Math.min(discount, other, price - discount - other)).toBeGreaterThanOrEqual(0);
      expect([discount, price, other].filter((tiyin) => !Number.isInteger(tiyin))).toEqual([]);
    }
  }
});
