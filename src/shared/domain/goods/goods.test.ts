/*
 * Checks the stock arithmetic and the product snapshots on two sample ids, milk as a product and
 * salt as a variant. Receipt rows go through QuantityCalculation with a sign of -1, and its result
 * is the correction that an availability adds to its stock. Decimals are compared as the strings
 * that toFixed() gives.
 */
import { expect, test } from 'vitest';
import { Decimal } from '../decimal.ts';
import { MarkType, PackagingType } from '../goods.ts';
import { Bundle, Service, Variant } from './assortment.ts';
import { CustomerOrderAssortment, createAssortmentImprint } from './imprint.ts';
import { LocalItem } from './items.ts';
import { BundleAvailability, QuantityCalculation, SingleItemAvailability } from './stock.ts';

const decimal = (value: number) => new Decimal(value);
/**
 * The type at the end matters: recalculateStock reads it from the id to choose between a bundle's
 * parts, the item itself and nothing at all.
 */
const idOf = (name: string, type: string) => `M_${name.padEnd(36, '0')}_${type}`;
const [milk, salt] = [idOf('milk', 'Product'), idOf('salt', 'Variant')];
const record = { id: milk, name: 'Молоко', packagingType: PackagingType.Weight, isDiscountProhibited: false };
const texts = (map: ReadonlyMap<string, Decimal>) =>
  Object.fromEntries([...map].map(([id, sum]) => [id, sum.toFixed()]));

// First row: 10 - 3 - 2 = 5 without the reserve, 10 - 2 = 8 with it. The second row pins the
// rounding to three places.
test.each([
  [10, 3, -2, '5', '8'],
  [1.2345, 0, 0, '1.235', '1.235'],
])('of a stock of %d with %d reserved and %d on the receipt', (stock, reserve, onReceipt, free, withReserve) => {
  const availability = new SingleItemAvailability(milk, decimal(stock), decimal(reserve));
  const correction = new Map([[milk, decimal(onReceipt)]]);
  expect(availability.recalcWithSalesFromReserve(false, correction)?.toFixed()).toBe(free);
  expect(availability.recalcWithSalesFromReserve(true, correction)?.toFixed()).toBe(withReserve);
  // No correction is passed on here, so the row's own quantity plays no part: 10 - 7 = 3.
  expect(availability.reserved()?.toFixed()).toBe(`${reserve}`);
});

test('a bundle shows how many can still be sold while its parts, or the bundle itself, are on the receipt', () => {
  const components = new Map([
    [milk, decimal(2)],
    [salt, decimal(1)],
  ]);
  const stock = new BundleAvailability(
    new Map([
      [milk, { count: decimal(2), stock: decimal(5) }],
      [salt, { count: decimal(1), stock: decimal(7) }],
    ]),
  );
  const bundle = new LocalItem(new Bundle({ ...record, id: idOf('box', 'Bundle'), components }), stock);
  const settings = { remoteSettings: {} };
  const left = (sold: [{ id: string }, number][]) => {
    const calculation = new QuantityCalculation(-1);
    for (const [item, quantity] of sold) calculation.recalculateStock(item, decimal(quantity));
    return bundle.available(settings, calculation.calculationResult)?.toFixed();
  };
  // Milk is the scarcest part. Untouched, 5 / 2 = 2.5 makes 2 bundles; one milk sold leaves 4 / 2
  // = 2, two leave 3 / 2 = 1.5, cut to 1. One bundle sold takes 2 milk and 1 salt, so it also
  // leaves 1.
  expect([left([]), left([[{ id: milk }, 1]]), left([[{ id: milk }, 2]]), left([[bundle, 1]])]).toEqual([
    '2',
    '2',
    '1',
    '1',
  ]);
  expect(new BundleAvailability(new Map()).recalcWithSalesFromReserve(false)).toBeUndefined();
});

test('what rows take from the stock adds up by product', () => {
  const calculation = new QuantityCalculation(-1);
  calculation.recalculateStock({ id: milk }, decimal(2));
  calculation.recalculateStock({ id: milk }, decimal(1.5));
  // A service takes nothing from the stock, so its 9 must leave no key in the result.
  calculation.recalculateStock({ id: idOf('cut', 'Service') }, decimal(9));
  expect(
    texts(
      calculation.concat(
        new Map([
          [milk, decimal(3)],
          [salt, decimal(1)],
        ]),
      ),
    ),
  ).toEqual({ [milk]: '-0.5', [salt]: '1' });
  const parts = new CustomerOrderAssortment({
    ...record,
    id: idOf('box', 'Bundle'),
    entityType: 'Bundle',
    components: new Map([[salt, decimal(0.3333)]]),
  });
  calculation.recalculateStock(parts, decimal(3));
  // 0.3333 × 3 = 0.9999 is rounded to 1 before it is subtracted. Milk is still at -3.5 because
  // concat adds to a copy.
  expect(texts(calculation.calculationResult)).toEqual({ [milk]: '-3.5', [salt]: '-1' });
});

test('a snapshot keeps what its kind of goods has', () => {
  const variant = new Variant({
    ...record,
    productId: milk,
    productName: 'Молоко, 1 л',
    productCode: '001',
    variantCode: '001-1',
    product: { uom: 'л', markType: MarkType.MILK },
  });
  expect(createAssortmentImprint(variant)).toMatchObject({ name: 'Молоко, 1 л', code: '001', uom: 'л', marked: true });
  // The record claims a mark type and weight packaging on purpose: the Service constructor drops
  // the first, the snapshot replaces the second.
  const service = new Service({ ...record, markType: MarkType.MILK, article: 'A', partialDisposal: true });
  expect(createAssortmentImprint(service)).toMatchObject({
    marked: false,
    article: undefined,
    partialDisposal: false,
    packagingType: PackagingType.Piece,
  });
  expect(() => new Bundle({ ...record, components: new Map([[milk, decimal(-1)]]) })).toThrow(
    'Bundle: quantity less than 0',
  );
});
