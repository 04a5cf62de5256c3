/*
 * Checks the greatest price by country, the default without one, and that repeated calls return
 * the same object.
 */
import { expect, test } from 'vitest';
import { getUiKitConfig } from './index.ts';

test.each([
  ['uz', 9999999999999],
  ['ru', 9999999999],
  ['kz', 9999999999],
  [undefined, 9999999999],
])('the greatest price in %s is %d', (country, maxPrice) => {
  expect(getUiKitConfig(country).numberInput.maxPrice).toBe(maxPrice);
  expect(getUiKitConfig(country)).toBe(getUiKitConfig(country));
});
