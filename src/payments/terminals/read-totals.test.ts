/*
 * Checks which slips a reader from `createTotalsReader` accepts for given card totals. Each row
 * pairs a slip's text with totals in kopecks and says whether they fit.
 */
import { expect, it } from 'vitest';
import { createTotalsReader } from './read-totals.ts';

const PAID = { taken: 117_900, back: 0 };
/**
 * Leaves 107,900, the "1079.00" below. The slip with 1229.00 and 150.00 fits as well: 107,900 +
 * 15,000 = 122,900.
 */
const RETURNED = { taken: 117_900, back: 10_000 };

it.each([
  ['ИТОГО 1179.00', PAID, true],
  ['Покупки: 1 179,00 ₽\nВозвраты: 0,00 ₽', PAID, true],
  ['TOTAL 1,179.00', PAID, true],
  ['ИТОГО 1079.00', RETURNED, true],
  ['Оплаты: 1179.00\nВозвраты: -100.00\nИтого: 1079.00', RETURNED, true],
  // A payment of 50,00 was cancelled, too.
  ['ОПЛАТЫ 1229.00\nОТМЕНЫ И ВОЗВРАТЫ 150.00', RETURNED, true],
  // It may tell payments alone.
  ['ИТОГО 1179.00', RETURNED, true],
  ['Оплаты: 1179.00\nВозвраты: 0.00\nИтого: 1179.00', RETURNED, false],
  ['Оплаты: 1179.00\nВозвраты: 0.00\nИтого: 1179.00', { taken: 117_900, back: 117_900 }, false],
  ['Оплаты: 1179.00\nВозвраты: -100.00\nИтого: 1079.00', PAID, false],
  ['Оплаты: 1179.00\nВозвраты: -100.00\nИтого: 1079.00', { taken: 117_900, back: 117_900 }, false],
  ['Карты А с возвратами: 1079.00\nКарты Б с возвратами: 100.00\nИтого: 1179.00', PAID, true],
  ['ИТОГО 0.00', { taken: 0, back: 0 }, false],
  ['СВЕРКА 11.79.00 01.12.2026 11:79', PAID, false],
  ['Итоги совпали', PAID, false],
])('reads from "%s" whether %j was moved: %s', (slip, totals, isTold) => {
  // The reader may answer 'all' instead of `true`; `Boolean` folds both, so a row doesn't tell
  // them apart.
  expect(Boolean(createTotalsReader(slip)(totals))).toBe(isTold);
});
