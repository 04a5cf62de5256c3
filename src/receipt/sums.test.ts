/*
 * Checks the arithmetic of a sale with worked figures, from one row's sum up to the payment of
 * receipts split by tax system. Small builders make the percent and absolute discounts, rows and
 * receipts; the tests feed these to the domain code and compare decimals as text, so that a
 * difference of one kopeck shows. Later tests leave receipts aside and work on payments and on
 * maps of sums keyed by tax system. Nothing is shared between tests but constants and builders, so
 * their order doesn't matter.
 */
import { expect, test } from 'vitest';
import type { DecimalSource } from '#shared/domain/decimal.ts';
import { type Discount, NegativeDiscountValueException, ZeroDiscount } from '#shared/domain/discount.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { UnhandledPaidSumType } from '#shared/errors/application-exceptions.ts';
import { baseQuantity } from './base-quantity.ts';
import { Mark, Marks, Quantity, QuantityWithMark } from './counters.ts';
import { limitOnReceipt, limitOnRow } from './discount-limit.ts';
import { emptyReceipt } from './operations/document.ts';
import { Cash, createChildBasedOnArgs, Debt, Mixed, NonCash } from './paid-sum.ts';
import { OfflinePosition, OnlineRecalcPosition } from './positions.ts';
import { produce, withFields } from './produce.ts';
import { OfflineReceipt } from './receipts.ts';
import { distributePaidSum, distributeSum } from './tax-split.ts';
import { decimal, pack, product } from './test-shop.fixture.ts';

const percent = (value: DecimalSource): Discount => ({ type: 'PERCENT', value: decimal(value) });
const absolute = (value: DecimalSource): Discount => ({ type: 'ABSOLUTE', value: decimal(value) });

type RowFields = Partial<ConstructorParameters<typeof OfflinePosition>[0]>;
/**
 * The given fields come last in the spread, so a counter among them replaces the plain quantity,
 * and `quantity` then counts for nothing.
 */
const row = (quantity: DecimalSource, price: DecimalSource, fields: RowFields = {}) =>
  new OfflinePosition({
    item: product(),
    counter: new Quantity(decimal(quantity)),
    price: decimal(price),
    discount: ZeroDiscount,
    ...fields,
  });

/**
 * Goes through `withFields`, which doesn't run the receipt's constructor: the limit on the number
 * of rows isn't checked here.
 */
const receiptOf = (positions: OfflinePosition[], discount = ZeroDiscount) =>
  withFields(emptyReceipt({ id: '1', uid: '1', lastName: 'Ким' }, true, true), { positions, discount });

// The row's sum is rounded before the discount is taken: 3 × 0.335 = 1.005 becomes 1.01, and 10 %
// off that gives 0.91, whereas 1.005 less 10 % would give 0.90. An absolute discount isn't cut to
// the sum, so a row of 20 less 25 ends at -5.
test.each([
  [3, 0.335, ZeroDiscount, '1.01', '1.01'],
  [3, 0.335, percent(10), '1.01', '0.91'],
  [2, 10, absolute(25), '20', '-5'],
  [0.333, 10, ZeroDiscount, '3.33', '3.33'],
])('%d × %d with %j is %s before and %s after the discount', (quantity, price, discount, subAmount, amount) => {
  const position = row(quantity, price, { discount });
  expect([position.subAmount.toFixed(), position.amount.toFixed()]).toEqual([subAmount, amount]);
});

// The two discounts multiply. With 20 % on the row 80 of 100 remain, and the receipt may take 10
// more to reach 70: 10 / 80 = 12.5 %. With 10 % on the receipt the row may go down to 70 / 90 of
// its price, which is 22.22 % off. A row already beyond the limit leaves the receipt 0, not a
// negative percent.
test.each([
  // In percent: what the row bears, what the whole receipt bears, and what is left for either beside the other.
  [0, 0, 30, 30],
  [30, 30, 0, 0],
  [20, 10, 12.5, 22.22],
  [50, 0, 0, 30],
])('a limit of 30 %% holds for %d %% on a row and %d %% on the receipt together', (ofRow, ofReceipt, ...left) => {
  const receipt = receiptOf([row(1, 100, { discount: percent(ofRow) })], percent(ofReceipt));
  expect([limitOnReceipt(receipt, 30), limitOnRow(receipt, 30)]).toEqual(left);
});

test('a discount is told as a percent of its row', () => {
  const position = row(3, 10);
  expect(position.discountPercent(absolute(10)).toFixed()).toBe('33.333333333333333333');
  // A row that costs nothing answers 0 instead of dividing by its sum.
  expect(row(1, 0).discountPercent(absolute(10)).toFixed()).toBe('0');
  expect(() => position.discountPercent(percent(100.01))).toThrow('Значение процента выше 100');
  expect(() => position.discountAmount(absolute(-1))).toThrow(NegativeDiscountValueException);
});

// The names are the other way round than in an `OfflinePosition`: here `amount` is 2 × 50 = 100
// before the discount, and `subAmount` is 2 × 45.005 = 90.01 after it.
test('a recalculated row has its sum before the discount as amount', () => {
  const { assortment, id, counter } = row(2, 50);
  const prices = { price: decimal(50), priceWithDiscount: decimal(45.005), discountRatio: decimal(0.0999) };
  const { amount, subAmount, discountValue } = new OnlineRecalcPosition({ id, assortment, counter, ...prices });
  expect([amount, subAmount, discountValue].map((sum) => sum.toFixed())).toEqual(['100', '90.01', '9.99']);
});

const code = [Mark.from('a')];
// Only the cartons are multiplied by their pack: 2 codes × 10 = 20. In the other cases the counter
// already holds base units, so 5 out of a pack of 20 stays 5.
test.each([
  ['two cartons', { packs: [pack(10)] }, new Marks([...code, Mark.from('b')]), '20'],
  ['a part of a pack', { packs: [pack(20)], partialDisposal: true }, new QuantityWithMark(decimal(5), code), '5'],
  ['weighed milk', { markType: MarkType.MILK }, new QuantityWithMark(decimal(0.355), code), '0.355'],
  [
    'poured beer without a keg',
    { packs: [pack(0.5)], markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap },
    new Quantity(decimal(1.5)),
    '1.5',
  ],
])('%s in base units', (_name, record, counter, expected) => {
  const item = product(record);
  expect(baseQuantity(row(1, 1, { item, counter, pack: item.imprint.packs[0] })).toFixed()).toBe(expected);
});

test('a changed row changes the sums, tax groups and stock of its receipt, while the old receipt stays', () => {
  const item = product();
  const before = receiptOf([
    row(2, 10, { item, taxSystem: TaxSystem.GeneralTaxSystem }),
    row(1, 5),
    row(1, 1, { taxSystem: TaxSystem.PresumptiveTaxSystem }),
  ]);
  // The stock is asked for the first row's product alone; the other rows have products of their
  // own, or the change would be more than -2.
  const figures = (receipt: OfflineReceipt) => [
    receipt.amount().toFixed(),
    [...receipt.positionsByTax.keys()],
    receipt.stockCorrection().get(item.id)?.toFixed(),
  ];
  const { PresumptiveTaxSystem, GeneralTaxSystem, PatentBased } = TaxSystem;
  const expected = ['26', [PresumptiveTaxSystem, GeneralTaxSystem, undefined], '-2'];
  // Reading the figures before the change lets the old sums be remembered, so the later checks
  // would notice if the new receipt were answered with them.
  expect(figures(before)).toEqual(expected);

  const after = produce(before, ({ positions: [first] }) => {
    first!.counter = new Quantity(decimal(3));
    first!.taxSystem = PatentBased;
  });
  // The sums are getters and methods of the class, so a copy that lost its prototype would have
  // none.
  expect(after).toBeInstanceOf(OfflineReceipt);
  expect(figures(after)).toEqual(['36', [PresumptiveTaxSystem, PatentBased, undefined], '-3']);
  expect(figures(before)).toEqual(expected);
  // What the order reserved is given back to the stock: -2 + 3 = 1.
  expect(figures(withFields(before, { reserved: new Map([[item.id, decimal(3)]]) }))[2]).toBe('1');
});

// A percent is reckoned from the whole 100 but takes at most the discountable 60, so 80 % takes
// 60. An absolute 70 isn't held to that bound.
test.each([
  [percent(10), '10', '90'],
  [percent(80), '60', '40'],
  [absolute(70), '70', '30'],
  [ZeroDiscount, '0', '100'],
])('of 60 discountable and 40 other, %j takes %s', (discount, taken, amount) => {
  const kept = row(1, 40, { item: product({ isDiscountProhibited: true }) });
  const receipt = receiptOf([row(1, 60), kept], discount);
  expect(receipt.maxDiscountPercent().toFixed()).toBe('60');
  expect([receipt.discountAmount().toFixed(), receipt.amount().toFixed()]).toEqual([taken, amount]);
});

test('a receipt holds a thousand rows', () => {
  const { cashier, ...fields } = receiptOf([]);
  // Calls the constructor, since the limit is checked there. One row repeated is enough, as only
  // the count matters.
  const make = (count: number) => new OfflineReceipt({ ...fields, cashier, positions: Array(count).fill(row(1, 1)) });
  expect(make(1000).positions).toHaveLength(1000);
  expect(() => make(1001)).toThrow('positions.length <= 1000');
});

const card = (sum: DecimalSource) => [{ giftCard: { name: '1', status: 'CAN_BE_USED' }, paymentSum: decimal(sum) }];

// The parts are cash, card, QR, gift cards and advance. A part of 0 doesn't count, even as a gift
// card with nothing to pay; QR keeps its kind with gift cards and an advance beside it.
test.each([
  [[200, 300, 0], 'mixed', '500'],
  [[0, 0, 0, 50], 'giftCards', '50'],
  [[0, 0, 0, 50, 20], 'mixed', '70'],
  [[0, 0, 0, 0, 150], 'advance', '150'],
  [[0, 0, 70, 50, 20], 'qr', '140'],
  [[0, 0, 0], 'cash', '0'],
])('the parts %j make a payment of the kind %s', ([cash, nonCash, qr, cards = 0, advance = 0], kind, total) => {
  const sums = [cash!, nonCash!, qr!].map(decimal) as [ReturnType<typeof decimal>, never, never];
  const paidSum = createChildBasedOnArgs(...sums, card(cards), decimal(advance));
  expect([paidSum.paymentType.kind, paidSum.total.toFixed()]).toEqual([kind, total]);
});

test('a payment of no kind is refused', () => {
  expect(() => new Cash(decimal(-1))).toThrow('RequireException: cash >= 0');
  expect(() => new NonCash(decimal(0))).toThrow('RequireException: nonCash > 0');
  expect(() => new Mixed(decimal(100), decimal(0))).toThrow('смешанная оплата требует минимум 2 части');
  expect(() => createChildBasedOnArgs(decimal(10), decimal(0), decimal(5))).toThrow(UnhandledPaidSumType);
});

const TAXES = Object.values(TaxSystem);
/**
 * Each sum needs a key of its own, for equal keys would merge in the map and lose a share.
 */
const byTax = (sums: DecimalSource[]) => new Map(sums.map((sum, index) => [TAXES[index], decimal(sum)]));

// Each share is rounded by itself, and the first ones absorb the difference: 200 over three gives
// 66.67 each, 200.01 together, so the first gets 66.66. No share falls below 0, so with 0.03 over
// five the excess 0.02 comes off the first two. Nor does one exceed its amount here: of 0.04 over
// three times 0.01 only 0.03 is given out.
test.each([
  [1, [1, 1, 1], ['0.34', '0.33', '0.33']],
  [200, [100, 100, 100], ['66.66', '66.67', '66.67']],
  [0.01, [0.01, 0.01, 0.01], ['0.01', '0', '0']],
  [0.02, [0.01, 0.01, 0.01], ['0', '0.01', '0.01']],
  [0.04, [0.01, 0.01, 0.01], ['0.01', '0.01', '0.01']],
  [0.03, [0.01, 0.01, 0.01, 0.01, 0.01], ['0', '0', '0.01', '0.01', '0.01']],
  [0, [0, 0], ['0', '0']],
])('%d over the amounts %j', (sum, amounts, shares) => {
  expect([...distributeSum(decimal(sum), byTax(amounts)).values()].map((share) => share.toFixed())).toEqual(shares);
});

// The card is used up before the cash, and the surplus cash stays with the last receipt. Of 150 in
// cash and 100 by card, the card pays 66.66 and 33.34, cash adds 33.33, and the last receipt gets
// the remaining 116.67, which is 50 more than it needs.
test.each([
  [new Cash(decimal(250)), ['66.66+0', '66.67+0', '116.67+0']],
  [new Mixed(decimal(150), decimal(100)), ['0+66.66', '33.33+33.34', '116.67+0']],
  [new Mixed(decimal(50), decimal(150)), ['0+66.66', '0+66.67', '50+16.67']],
  [new NonCash(decimal(200)), ['0+66.66', '0+66.67', '0+66.67']],
])('%o pays the receipts one after another, cash plus card', (paidSum, expected) => {
  const payments = distributePaidSum(paidSum, byTax([66.66, 66.67, 66.67]));
  expect([...payments.values()].map(({ cash, nonCash }) => `${cash}+${nonCash}`)).toEqual(expected);
});

test('a debt is not split', () => {
  // The debt of 3 covers 1 + 2 exactly, so it is refused for its kind and not for its sum.
  expect(() => distributePaidSum(new Debt(decimal(3)), byTax([1, 2]))).toThrow(UnhandledPaidSumType);
});
