/*
 * Checks the pure arithmetic behind the quantity and pricing plugins without opening an editor.
 * Small builders turn a few facts into a context, a discount or a set of sums, and the tables then
 * state the expected outcome for each case. Decimals are compared as strings or plain numbers.
 */
import { expect, test } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, type DiscountType, ZeroDiscount } from '#shared/domain/discount.ts';
import { MAX_PRICE_IN_KOPECKS } from '#shared/format/price.ts';
import type { ReceiptEditorContext } from '../session/plugin.ts';
import {
  discountForDisplay,
  isDiscountWithinLimit,
  isPriceValid,
  limitDiscount,
  positionAmounts,
  pricingAvailability,
} from './pricing/amounts.ts';
import { nextQuantity, quantityCeiling } from './quantity/rules.ts';

const decimal = (value: number | string) => new Decimal(value);
const discount = (type: DiscountType, value: number): Discount => ({ type, value: decimal(value) });

/**
 * Settings and context facts lie side by side here, so that a table row names just what differs
 * from the defaults.
 */
type Facts = Partial<ReceiptEditorContext['settings']> & {
  mode?: 'add' | 'edit';
  stock?: number;
  taken?: number;
  isDiscountProhibited?: boolean;
  discount?: Discount;
};
/**
 * Whatever isn't picked out by name lands in the settings and overrides the defaults there. The
 * cast hides that the product and position are partial, so a rule that starts to read another
 * field of them needs it added here.
 */
const ctx = ({ mode = 'add', stock, taken, isDiscountProhibited = false, discount: own, ...settings }: Facts) =>
  ({
    mode,
    stock: stock === undefined ? undefined : decimal(stock),
    stockQuantity: taken === undefined ? undefined : decimal(taken),
    product: { imprint: { isDiscountProhibited } },
    position: { discount: own ?? ZeroDiscount },
    settings: { controlShippingStock: true, allowDeleteReceiptPositions: true, allowCustomPrice: true, ...settings },
  }) as ReceiptEditorContext;

// A row's result comes from rounding, then the ceiling, then the floor. In the last row 5 is cut
// to the ceiling of 2, and the held 3 can't raise it again.
test.each<[name: string, Facts, current: number, requested: number | string, next: string]>([
  ['no more than is left', { stock: 5, taken: 2 }, 1, 8, '7'],
  ['nothing of what is sold out', { stock: -3, taken: 2 }, 1, 1, '0'],
  ['without stock control a full position', { stock: 5, controlShippingStock: false }, 1, 1e6, '99999.999'],
  ['unknown stock is no limit', {}, 1, 1e6, '99999.999'],
  ['three decimals', {}, 1, '1.23456', '1.235'],
  ['never below nothing', {}, 1, -2, '0'],
  ['not less without the right', { mode: 'edit', allowDeleteReceiptPositions: false }, 3, 1, '3'],
  ['the floor gives way to the ceiling', { mode: 'edit', allowDeleteReceiptPositions: false, stock: 2 }, 3, 5, '2'],
])('quantity: %s', (_, facts, current, requested, next) => {
  expect(nextQuantity(decimal(current), decimal(requested), ctx(facts)).toFixed()).toBe(next);
  expect(quantityCeiling(ctx(facts)).gte(0)).toBe(true);
});

const amounts = (price: number, quantity: number, own: Discount) => {
  const {
    subtotal,
    discount: taken,
    total,
  } = positionAmounts({
    counter: { quantity: decimal(quantity) },
    price: decimal(price),
    discount: own,
  });
  return [subtotal, taken, total].map(Number);
};

test('sums are rounded half up to the kopeck', () => {
  // 10.05 × 1.5 is 15.075 and becomes 15.08; a tenth of it becomes 1.51, which leaves 13.57.
  expect(amounts(10.05, 1.5, discount('PERCENT', 10))).toEqual([15.08, 1.51, 13.57]);
  // The sums don't cap a discount, so 12 off 10 gives -2. Capping is the separate step below,
  // which also tells how much was cut: 50 against 40 leaves 40 and a difference of 10.
  expect(amounts(10, 1, discount('ABSOLUTE', 12))).toEqual([10, 12, -2]);
  const lowered = limitDiscount(discount('ABSOLUTE', 50), decimal(40));
  expect([Number(lowered.discount.value), Number(lowered.delta)]).toEqual([40, 10]);
  expect(Number(discountForDisplay(discount('ABSOLUTE', 5), decimal(30), true).value)).toBe(16.666667);
  // A zero sum must give 0 per cent, not a division by zero.
  expect(Number(discountForDisplay(discount('ABSOLUTE', 5), decimal(0), true).value)).toBe(0);
  const dearest = decimal(MAX_PRICE_IN_KOPECKS).div(100);
  expect([dearest, dearest.plus('0.01'), decimal(-1)].map(isPriceValid)).toEqual([true, false, false]);
});

// The position is 2 × 100, so 30 per cent is 60, which is still allowed while 61 is not. A
// discount above the limit passes if it is worth what it was at opening: 50 per cent and 100 off
// are the same money. Lowering 50 per cent to 40 is a change and fails.
test.each<[opening: Discount, now: Discount, isAllowed: boolean]>([
  [discount('PERCENT', 50), discount('PERCENT', 50), true],
  [discount('PERCENT', 50), discount('PERCENT', 40), false],
  [discount('PERCENT', 50), discount('ABSOLUTE', 100), true],
  [discount('ABSOLUTE', 100), discount('PERCENT', 50), true],
  [discount('ABSOLUTE', 100), discount('ABSOLUTE', 61), false],
  [ZeroDiscount, discount('ABSOLUTE', 60), true],
  [ZeroDiscount, discount('PERCENT', 30.5), false],
])('a limit of 30 percent: from %o to %o', (opening, now, isAllowed) => {
  const position = { counter: { quantity: decimal(2) }, price: decimal(100), discount: now };
  expect(isDiscountWithinLimit(opening, position, 30, positionAmounts(position))).toBe(isAllowed);
});

test('who may change price and discount', () => {
  // The flags are compared by place, so the order of keys in the returned object matters to these
  // expectations.
  const can = (facts: Facts) => Object.values(pricingAvailability(ctx(facts)));
  const limit = { maxDiscountPercent: 30 };
  expect(can(limit)).toEqual([true, true, false]);
  expect(can({ ...limit, isDiscountProhibited: true })).toEqual([false, false, true]);
  expect(can({ ...limit, isOnlineReceipt: true })).toEqual([true, false, true]);
  expect(can({})).toEqual([true, false, true]);
  // Without a limit the second flag is false, but a discount already on the position turns it
  // true.
  expect(can({ discount: discount('PERCENT', 5) })).toEqual([true, true, true]);
});
