import { expect, test } from 'vitest';
import { validateCash } from './validators.ts';
import { whyRefused } from './why-refused.ts';

test.each([
  ['01270', 'Похоже на код, а не на сумму'],
  // Whoever makes 2 050,00 of 1 050,00 takes the first digit out before.
  ['050,00', undefined],
  ['0,50', undefined],
  ['12,5,0', 'Это не число'],
])('%s as the cash that a customer gives: %s', (text, reason) => {
  expect(whyRefused(text, { validate: validateCash })).toBe(reason);
});
