/*
 * Checks the arithmetic of pouring beer: the price typed for a pack against the price of a litre,
 * the count against the stock, and the quantity with its mark and keg. The first tests drive a new
 * store each time and read its state. The last calls `newQuantity` directly and needs no store.
 */
import { beforeEach, expect, test } from 'vitest';
import { kegOf, Mark, QuantityWithMark } from '#receipt/counters.ts';
import { decimal, pack } from '#receipt/test-shop.fixture.ts';
import { AssortmentDispensingStore } from './dispensing-store.ts';
import { newQuantity } from './new-quantity.ts';

let store: AssortmentDispensingStore;
beforeEach(() => {
  // Each test starts from 300.00 for a litre, which is the price the unreadable inputs in the
  // table fall back to.
  store = new AssortmentDispensingStore();
  store.setLitrePrice(decimal(30_000));
});
const half = pack(0.5);

// Columns: typed text, pack, text shown, kopecks for a litre. 150,00 for half a litre is 15000 /
// 0.5 = 30000; 1 000,005 is rounded to 1000.01 first, which makes 100001.
test.each([
  ['150,00', half, '150.00', '30000'],
  ['19,99', undefined, '19.99', '1999'],
  ['007,5', undefined, '7.50', '750'],
  ['1 000,005', undefined, '1000.01', '100001'],
  ['0', undefined, '0.00', '0'],
  // What is no price leaves the last one in force; only one too big is cut.
  ['', undefined, '300.00', '30000'],
  ['abc', half, '150.00', '30000'],
  ['-5', undefined, '300.00', '30000'],
  ['100 000 000 000', undefined, '99999999999,99', '9999999999999'],
])('the price "%s" is exact to the kopeck', (typed, selected, valid, litre) => {
  // The pack goes first, because the typed price is divided by the litres of the pack selected at
  // that moment.
  store.onSelectPack(selected);
  store.onSelectPrice(typed);
  expect([store.onValidatePrice(), store.state.pricePerItem.toFixed()]).toEqual([valid, litre]);
});

test('another pack costs what is in it, and a litre stays what it was', () => {
  // Half of 18999 kopecks is 9499.5, shown as 95.00. The litre price is not worked out again from
  // that text, or it would come back as 19000.
  store.setLitrePrice(decimal(18_999));
  store.onSelectPack(half);
  expect(store.state.price).toBe('95.00');
  store.onSelectPack(pack(1));
  expect([store.state.price, store.state.pricePerItem.toFixed()]).toEqual(['189.99', '18999']);
});

// Four halves need 2 litres: with 1,5 in stock and watched, 1.5 / 0.5 leaves 3 packs and nothing
// over. Unwatched, all 4 stay and the stock goes to -0,5. Empty stock text means unknown, so
// nothing is limited.
test.each([
  [4, '1,5', true, half, 3, '0'],
  [4, '1,2', true, half, 2.4, '0'],
  [4, '1', true, pack(0.3), 3.333, '0'],
  [4, '-2', true, half, 0, '0'],
  [4, '1,5', false, half, 4, '-0,5'],
  [2.5, '1,5', true, undefined, 1.5, '0'],
  [1.5, '1,5', true, undefined, 1.5, '0'],
  [3, '1 000', true, half, 3, '998,5'],
  [3, '', true, undefined, 3, ''],
])('%d against %s in stock, watched: %s', (count, available, isWatched, selected, taken, left) => {
  store.onCalcQuantityChangeCount(count, available, isWatched, selected);
  expect([store.state.countProduct, store.state.currentAmount]).toEqual([taken, left]);
});

test('what comes back is there again', () => {
  // The last argument makes it a return, so the half litre is added: 120 + 0.5.
  store.onCalcQuantityChangeCount(1, '120', false, half, false);
  expect(store.state.currentAmount).toBe('120,5');
});

const [first, second] = ['first', 'second'].map((id) => ({ id, note: `Кран ${id}`, markCode: '0' }));
const former = new QuantityWithMark(decimal(1), [new Mark({ value: 'old', status: 'SUCCESS' })], second);
test.each([
  ['a sale', { pack: half, keg: { ...first!, markCode: 'keg' }, isMarked: true }, '1.5 keg INITIAL first'],
  ['a keg without a code', { keg: first, isMarked: true }, '3 0 SUCCESS first'],
  ['no keg', { isMarked: true }, '3'],
  ['a return', { keg: first, isMarked: false }, '3'],
  ['a return whose sale has the code', { counter: former, isMarked: false }, '3 old SUCCESS second'],
  ['a position whose keg is gone', { counter: former, isMarked: true }, '3 old SUCCESS second'],
  ['one for which another is chosen', { counter: former, keg: first, isMarked: true }, '3 0 SUCCESS first'],
])('what is poured: %s', (_, poured, expected) => {
  const counter = newQuantity({ count: 3, ...poured });
  const marks = counter.marks.flatMap(({ value, status }) => [value, status]);
  // Missing parts drop out, so a bare "3" means neither a mark nor a keg.
  expect([counter.quantity.toFixed(), ...marks, kegOf(counter)?.id].filter(Boolean).join(' ')).toBe(expected);
});
