/*
 * Checks the text that a quantity field shows for a number and the text that it keeps of what was
 * typed or pasted.
 */
import { expect, test } from 'vitest';
import { parseDecimal } from '#shared/format/number.ts';
import { formatQuantityInput, normalizeQuantityInput } from './quantity.ts';

test.each([
  [2, true, '2'],
  [1.5, true, '1,500'],
  [1234.5, true, '1 234,500'],
  [1.5, false, '2'],
  [1234, false, '1 234'],
])('%d, fractional: %s', (value, fractional, text) => {
  expect(formatQuantityInput(value, fractional)).toBe(text);
});

test.each([
  ['1,23456', false, '1,234'],
  ['99999,9999', false, '99 999,999'],
  ['100000', false, '99 999,999'],
  ['5,000', true, '5'],
  ['5,000', false, '5,000'],
])('%s, pasted: %s', (input, fromPaste, text) => {
  // The limit has three decimals: "99999,9999" is cut to exactly that limit and comes back
  // grouped, while "1,23456" ends as "1,234" by cutting.
  const options = {
    trimFraction: true,
    max: 99999.999,
    parse: (typed: string) => parseDecimal(typed, { precision: 3 }),
    format: (value: number) => formatQuantityInput(value, true),
    fromPaste,
  };
  expect(normalizeQuantityInput(input, options)).toBe(text);
});
