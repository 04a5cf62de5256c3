/*
 * Checks the rules about buyers: tax numbers by country, what a detached buyer exposes, and how
 * gift cards share out a sum.
 */
import { expect, test } from 'vitest';
import { DetachedCounterparty, LocalCounterparty } from './counterparty.ts';
import { calcGiftCardsCoverage, calcGiftCardsSum, prepareGiftCardsForPayment } from './gift-cards.ts';
import { kopecks } from './money.ts';

// The invalid Russian and Kazakh numbers differ from a valid row in the last digit alone, so
// length is not enough there. The Uzbek and Kyrgyz ones are too short: 8 digits against 9, 10
// against 14. A missing number passes.
test.each([
  ['ru', '7712345671', true],
  ['ru', '7712345672', false],
  ['ru', '771234567859', true],
  ['ru', '771234567858', false],
  ['kz', '020140000016', true],
  ['kz', '020140000705', true],
  ['kz', '020140000017', false],
  ['uz', '302936161', true],
  ['uz', '30293616', false],
  ['kg', '02312199710068', true],
  ['kg', '0231219971', false],
  ['ru', null, true],
])('in %s the tax number %s is valid: %s', (country, inn, isValid) => {
  expect(new LocalCounterparty({ id: '1', name: 'ООО', inn }).isValidINN(country)).toBe(isValid);
});

test('a detached buyer has a name and no discounts', () => {
  const { imprint, counterparty } = new DetachedCounterparty({ id: '1', name: 'Ким' });
  expect([imprint, counterparty]).toEqual([{ id: '1', name: 'Ким' }, undefined]);
});

/**
 * An absent balance stays undefined and isn't turned into zero kopecks, so the unknown case
 * reaches the calculation.
 */
const card = (balance?: number) => ({
  name: `${balance}`,
  status: 'CAN_BE_USED',
  currentBalance: balance === undefined ? undefined : kopecks(balance),
});

// Cards pay in the order given. With 600 and 700 against 1000, the first gives all 600 and the
// second the remaining 400; reversed, they give 700 and 300. An unknown balance pays 0 and leaves
// the whole 1000.
test.each([
  [[600, 700], [600, 400], 0],
  [[700, 600], [700, 300], 0],
  [[1500], [1000], 0],
  [[undefined], [0], 1000],
])('cards of %j pay %j of 1000, which leaves %d', (balances, paid, rest) => {
  const { coverage, restSum } = calcGiftCardsCoverage(balances.map(card), kopecks(1000));
  expect([coverage.map(({ paymentSum }) => paymentSum), restSum]).toEqual([paid, rest]);
});

test('no card pays nothing', () => {
  expect(prepareGiftCardsForPayment([null], kopecks(1000))).toBeUndefined();
  // Adding 0.1 and 0.2 as plain numbers gives 0.30000000000000004, so the sum has to be kept in
  // decimals.
  expect(calcGiftCardsSum([{ paymentSum: 0.1 }, { paymentSum: 0.2 }]).toFixed()).toBe('0.3');
});
