/*
 * Checks with one table that a discount converts to its other form and that the price left is
 * right.
 */
import { expect, test } from 'vitest';
import { formatPrice } from '#shared/format/price.ts';
import { convertDiscount, type DiscountType, discountedPrice } from './conversion.ts';

// The third row traces a fraction: 12.5 % of 999 is 124.875, which leaves 874.125 kopecks, printed
// as 8,74. In the fourth, 900 off 800 stops at zero.
test.each<[value: number, type: DiscountType, subAmount: number, other: number, price: string]>([
  [10, 'PERCENT', 800, 80, '7,20'],
  [80, 'ABSOLUTE', 800, 10, '7,20'],
  [12.5, 'PERCENT', 999, 124.875, '8,74'],
  [900, 'ABSOLUTE', 800, 112.5, '0,00'],
  [0, 'PERCENT', 800, 0, '8,00'],
  [10, 'PERCENT', 0, 0, '0,00'],
  [80, 'ABSOLUTE', 0, 0, '0,00'],
])('%d of %s on %d kopecks is %d in the other type, and leaves %s', (value, type, subAmount, other, price) => {
  const picked = type === 'PERCENT' ? 'ABSOLUTE' : 'PERCENT';
  expect(convertDiscount(value, picked, subAmount)).toEqual({ type: picked, value: other });
  expect(formatPrice(discountedPrice({ type, value }, subAmount))).toBe(price);
});
