/*
 * Runs a whole shop, opened by openShop with fake remote services, through the operations a
 * cashier performs, and compares the receipt that results. Each test adds rows, marks, buyers or
 * discounts through the shop's methods and then reads the current receipt, the codes sent to or
 * taken from the check queue, the receipts shown and the alerts. The steps within a test build on
 * each other, since they act on one receipt whose kind moves between offline, online and
 * recalculated. Amounts are compared as strings so that decimals must match exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { LocalCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import type { DecimalSource } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { CustomerOrderAssortment } from '#shared/domain/goods/imprint.ts';
import { OrderItem } from '#shared/domain/goods/items.ts';
import { SingleItemAvailability } from '#shared/domain/goods/stock.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { Mark, Marks, Quantity, QuantityWithMark } from '../counters.ts';
import {
  DiscountExceedsGoods,
  DiscountExceedsSubAmount,
  FrTaxSystemForOrderMismatchException,
  InvalidINN,
  LoyaltyDiscountRecalcException,
  MRCLessThanEMC,
  NetworkException,
  PriceDifferentFromMRC,
  type UmbrellaException,
} from '../exceptions.ts';
import { Cash, NonCash } from '../paid-sum.ts';
import { OnlineRecalcPosition } from '../positions.ts';
import { withFields } from '../produce.ts';
import { type OfflineReceipt, OnlineRecalcReceipt, type OnlineReceipt, soldOtherwise } from '../receipts.ts';
import { shownCorrection } from '../stock-check.ts';
import { readReceipt, writeReceipt } from '../stored-receipt.ts';
import { decimal, openShop, pack, product, type ShopOptions } from '../test-shop.fixture.ts';
import type { CustomerOrder, OrderPosition, OrderStage } from './orders.ts';

// With fake timers a setTimeout fires when a test advances the clock, so seconds of waiting cost
// no real time and the order of events is fixed. The void keeps the hook from returning a value to
// the runner.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Shop = ReturnType<typeof openShop>;
/**
 * This object is shared between tests, so code that changed a counter in place instead of making a
 * new one would leak a quantity from one test into another.
 */
const one = new Quantity(decimal(1));
const ok = (mark: string): ChzValidationData => ({ mark, status: 'OK' });
/**
 * Selecting this buyer turns an offline receipt into an OnlineReceipt, which is what brings
 * recalcOnlineReceipt into play. Buyers built as LocalCounterparty leave the receipt offline.
 */
const bonusBuyer = new OnlineCounterparty({ id: 'M_1', name: 'Пётр', bonus: {} }, null);

/** Quantity × price of each row, its pack and the states of its codes. */
const rows = (shop: Shop) =>
  shop.receipt().positions.map(({ quantity, price, pack, counter }) => {
    // States follow the order of the marks in the row, so an expected string such as "2 × 90,
    // SUCCESS, INITIAL" also fixes which code has which state.
    const states = counter.marks.map(({ status }) => status);
    return [`${quantity} × ${price}`, ...(pack ? [pack.name] : []), ...states].join(', ');
  });
/**
 * The correction is signed and counts single units: a carton of ten that is sold gives -10. Goods
 * that the correction doesn't mention give undefined.
 */
const stockOf = (shop: Shop, { id }: { id: string }) => shop.receipt().stockCorrection().get(id)?.toFixed();

// The three registers resolve after 1.5 seconds, never settle, or reject. An addition that waited
// without limit for the second, or passed on the error of the third, would make Promise.all hang
// or reject.
test.each([
  ['answers slowly', () => new Promise<void>((resolve) => setTimeout(resolve, 1500))],
  ['says nothing', () => new Promise<void>(() => {})],
  ['fails', () => Promise.reject(new Error('Нет бумаги'))],
])('twenty scans in two seconds make twenty units while the register %s', async (_name, clearRegister) => {
  const shop = openShop({ clearRegister });
  const item = product();
  // The scans start at 0, 100, up to 1900 ms, so with a register that takes 1.5 seconds many
  // additions overlap. If two of them worked from the same old receipt, one unit would be lost and
  // the row would show fewer than 20.
  const scans = Array.from({ length: 20 }, async (_, index) => {
    await new Promise((resolve) => setTimeout(resolve, index * 100));
    await shop.addPosition(item, one);
  });
  // The clock has to move before the scans are awaited, because their timers would otherwise never
  // fire. Six seconds is also the limit within which each addition must have settled.
  await vi.advanceTimersByTimeAsync(6000);
  await Promise.all(scans);
  expect(rows(shop)).toEqual(['20 × 100']);
});

const BARCODE = '4601234567890';
/**
 * A price goes into the code as hundredths: "150000" stands for 1500. Without one the code gets
 * another ending, so carton() and carton('150000') are two different codes for the same goods,
 * which the test for repeated codes relies on.
 */
const carton = (price = '') => `010${BARCODE}21ABCDEFG${price ? `8005${price}` : '93abcdefgh'}`;
/**
 * The pack of ten has the same barcode that carton() writes into its codes, so a scanned carton
 * can be matched to this pack. The price is that of one unit, hence a carton at 150 makes a row of
 * 1 × 1500.
 */
const tobacco = (price: DecimalSource) =>
  product({ price, markType: MarkType.TOBACCO, packs: [pack(10, BARCODE)], stock: 50 });

test('a carton that turns into a return and back keeps its quantity, price and stock', async () => {
  const shop = openShop();
  const item = tobacco(150);
  await shop.addPositionWithMark(item, carton());
  await shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(100) });
  // The verdict arrives before the mode changes, so the steps below start from a row whose code
  // has already been accepted.
  shop.updateMarkStatus(carton(), 'SUCCESS', ok(carton()));
  expect([rows(shop), stockOf(shop, item)]).toEqual([['1 × 1500, Упаковка 10, SUCCESS'], '-10']);
  expect(shop.queued[0]?.marks).toMatchObject([{ mark: carton(), checkCHZ: true }]);

  // The first pass makes the sale a return, the second makes it a sale again. Both leave 10 × 150:
  // the pack is split into units and the code is dropped, and it doesn't turn back into a carton,
  // yet the sum stays 1500 and the stock correction -10.
  for (const isDemand of [false, true]) {
    await shop.changeMode(isDemand);
    expect([rows(shop), stockOf(shop, item)]).toEqual([['10 × 150'], '-10']);
    // What comes back doesn't lower it before the cashier's eyes.
    expect(item.available(shop.host.ac, shownCorrection(shop.receipt()))?.toFixed()).toBe(isDemand ? '40' : '50');
  }
  // 1500 less the absolute discount of 100, which has thus survived both changes of mode.
  expect(shop.shown.at(-1)?.amount().toFixed()).toBe('1400');
  // This verdict comes for a code that no row holds any more. It must neither fail nor have the
  // code reported as removed a second time.
  shop.updateMarkStatus(carton(), 'FAILED', ok(carton()));
  expect(shop.removed).toEqual([carton()]);
});

/**
 * Answers as a service that grants nothing: the sum to pay equals the amount, and each row keeps
 * its price with a discount ratio of 0. Tests that need a reduction or bonus points lay them over
 * this with withFields. Spread copies own properties alone, so assortment is passed by name and
 * doesn't depend on how the row holds it.
 */
const recalculated = (originReceipt: OnlineReceipt) =>
  new OnlineRecalcReceipt({
    originReceipt,
    valueToPay: originReceipt.amount(),
    chequeSumWithoutDiscount: originReceipt.amount(),
    recalcPositions: originReceipt.positions.map(
      (row) =>
        new OnlineRecalcPosition({
          ...row,
          assortment: row.assortment,
          priceWithDiscount: row.price,
          discountRatio: decimal(0),
        }),
    ),
  });

// Two copies of a row can be out of date here: the one an editor took before a verdict came, and
// the one the service was sent. In both cases the newer state of a code has to win over the copy.
test('a code checked while the service recalculates or an editor is open keeps its verdict', async () => {
  const shop = openShop({
    recalcOnlineReceipt: async (receipt) => {
      await new Promise((resolve) => setTimeout(resolve, 500));
      return recalculated(receipt);
    },
  });
  const shoes = product({ markType: MarkType.SHOES });
  await shop.addPosition(shoes, new Marks([Mark.from('a'), Mark.from('b')]));
  // Taken before the verdict for "a", so this copy still has both codes as INITIAL when it is
  // saved below.
  const [edited] = shop.receipt().positions;
  shop.updateMarkStatus('a', 'SUCCESS', ok('a'));
  // Narrows the row to the kind that can be edited, and stops the test if there is no row at all.
  if (edited?.kind !== 'OfflinePosition') throw new Error();
  await shop.updatePosition(0, withFields(edited, { price: decimal(90) }));
  expect(rows(shop)).toEqual(['2 × 90, SUCCESS, INITIAL']);

  // Not awaited yet, so that a verdict can come in between. The service needs 500 ms, the state of
  // "b" changes at 100 ms, and the clock then runs on to 1100 ms, well past the answer.
  const recalculation = shop.selectCounterparty(bonusBuyer, true);
  await vi.advanceTimersByTimeAsync(100);
  shop.updateMarkStatus('b', 'IN_PROGRESS', ok('b'));
  await vi.advanceTimersByTimeAsync(1000);
  await recalculation;
  expect(rows(shop)).toEqual(['2 × 90, SUCCESS, IN_PROGRESS']);
  shop.updateMarkStatus('b', 'SUCCESS', ok('b'));
  expect(shop.receipt().hasInProgressMarks).toBe(false);

  // The way back to an editable receipt must also carry the states over, or the finished checks
  // would be lost.
  await shop.backToEditing();
  expect(rows(shop)).toEqual(['2 × 90, SUCCESS, SUCCESS']);
  // Deleting the row releases both of its codes, in the order the row holds them.
  await shop.deletePosition(0);
  expect(shop.removed).toEqual(['a', 'b']);
});

test('a receipt that was put aside goes on where it was', async () => {
  const shop = openShop();
  const item = tobacco(150);
  await shop.addPositionWithMark(item, carton());
  // minPrice is a bigint, which JSON.stringify refuses by itself, so a receipt with such a verdict
  // is a harder case for writing and reading than one with plain numbers.
  const verdict: ChzValidationData = { ...ok(carton()), productInfo: { minPrice: 12_900n, quantity: 10 } };
  shop.updateMarkStatus(carton(), 'SUCCESS', verdict);
  const kept = shop.receipt();
  const text = writeReceipt(kept as OfflineReceipt);
  await shop.reset();
  await shop.loadDeferredReceipt(readReceipt(text) as OfflineReceipt);
  // Compares the content, for the receipt read from text is a new object. The reset before it
  // makes sure that nothing is left over from the old state.
  expect(shop.receipt()).toEqual(kept);
  // One entry from the first addition and one from loading: codes of a receipt that returns are
  // put to the queue again.
  expect(shop.queued).toHaveLength(2);
  // The loose unit has the same price of 1500 as the carton but is no pack. The correction shows
  // that they are counted apart: 10 units for the carton and 1 for this one make -11.
  await shop.addPosition(item, new Marks([Mark.from('b')]), undefined, undefined, decimal(1500));
  expect(stockOf(shop, item)).toBe('-11');
});

// One code can stand in several rows, as each glass from a keg carries the code of the keg. Taking
// the code from the queue with the first row would leave the second without its check.
test('a keg that two rows hold stays in the queue until the last of them goes', async () => {
  const shop = openShop();
  for (const price of [300, 310]) {
    const glass = new QuantityWithMark(decimal(0.5), [Mark.from('keg')]);
    await shop.addPosition(product({ price }), glass);
  }
  await shop.deletePosition(0);
  expect(shop.removed).toEqual([]);
  // Index 0 again, because the remaining row has moved up after the first deletion.
  await shop.deletePosition(0);
  expect(shop.removed).toEqual(['keg']);
});

test('Kazakh beer on tap is sold without a check of its codes', async () => {
  const shop = openShop({ isBeerKz: true });
  const beer = product({ markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap });
  // The mark counts as SUCCESS at once and nothing is queued, so such a row never waits for a
  // verdict.
  await shop.addPositionWithMark(beer, '0', new QuantityWithMark(decimal(1.5), [Mark.from('0')]));
  expect([rows(shop), shop.queued]).toEqual([['1.5 × 100, SUCCESS'], []]);
});

const GENERAL = TaxSystem.GeneralTaxSystem;
// The last column is one less than the quantity that is refused. With a stock of 10 the number is
// 9: one unit is in the receipt already, and 10 more would make 11.
test.each<[string, ShopOptions, Parameters<typeof product>[0], number]>([
  ['FrTaxSystemMismatchException', { taxSystems: [GENERAL] }, { taxSystem: TaxSystem.PatentBased }, 1],
  ['InvalidPositionsCountForSerialItem', {}, { isSerialTrackable: true }, 999],
  ['NoMoreStockException', {}, { stock: 10 }, 9],
  ['InvalidDemandPositionQuantity', {}, {}, 99_998],
])('%s leaves the receipt as it was', async (name, options, record, tooMany) => {
  const shop = openShop(options);
  const item = product(record);
  await shop.addPosition(product(), one);
  // Skipped for the tax system case, where even a single unit of these goods would be refused and
  // the test would end too early.
  if (tooMany > 1) await shop.addPosition(item, one);
  const before = shop.receipt();
  await expect(shop.addPosition(item, new Quantity(decimal(tooMany + 1)))).rejects.toThrow(
    expect.objectContaining({ name }),
  );
  // toBe asks for the very same object: a refused addition may not even replace the receipt with
  // an equal copy.
  expect(shop.receipt()).toBe(before);
});

test('a receipt of 1000 rows takes no more', async () => {
  const shop = openShop();
  await shop.addPosition(product(), one);
  const receipt = shop.receipt();
  // Puts 999 rows in place directly, since adding them one by one would be slow. The next product
  // makes the thousandth row and is accepted, the one after it is refused.
  await shop.host.setState(withFields(receipt, { positions: Array(999).fill(receipt.positions[0]) }));
  await shop.addPosition(product(), one);
  await expect(shop.addPosition(product(), one)).rejects.toThrow(
    expect.objectContaining({ name: 'InvalidPositionsCount' }),
  );
});

const tenPercent: Discount = { type: 'PERCENT', value: decimal(10) };
const noPercent: Discount = { type: 'PERCENT', value: decimal(0) };
const piecesOf = (code: string) => new QuantityWithMark(decimal(2), [Mark.from(code)]);
// Columns after the title: whether the shop merges by the editor's rules, then the counter, price,
// discount and ban on merging for the second addition, and last the number of rows expected. A
// discount of 0 percent counts as none, and a different discount separates rows only under the
// editor's rules.
test.each([
  ['the same again', true, one, undefined, undefined, false, 1],
  ['another price', true, one, decimal(99), undefined, true, 2],
  ['a discount of 0 percent', true, one, undefined, noPercent, false, 1],
  ['another discount', true, one, undefined, tenPercent, false, 2],
  ['another discount, without the editor', false, one, undefined, tenPercent, false, 1],
  ['the same at the same price, changed by hand', true, one, undefined, undefined, true, 2],
  ['another kind of counter', true, new Marks([Mark.from('a')]), undefined, undefined, false, 2],
])('%s', async (_name, usesEditorMerge, counter, price, discount, preventMerge, count) => {
  const shop = openShop({ usesEditorMerge });
  const item = product();
  await shop.addPosition(item, one);
  await shop.addPosition(item, counter, undefined, undefined, price, discount, preventMerge);
  expect(rows(shop)).toHaveLength(count);
});

test('parts of two packs never merge, for each code is printed with the quantity of its row', async () => {
  const shop = openShop();
  const item = product({ markType: MarkType.OTP, partialDisposal: true, packs: [pack(20)] });
  // The third addition has the code of the first, so the rows become 2 + 2 = 4 for "a" and 2 for
  // "b", although goods, price and pack are the same.
  for (const code of ['a', 'b', 'a']) await shop.addPosition(item, piecesOf(code));
  expect(rows(shop)).toEqual(['4 × 100, Упаковка 20, INITIAL', '2 × 100, Упаковка 20, INITIAL']);
  const [first] = shop.receipt().positions;
  if (first?.kind !== 'OfflinePosition') throw new Error();
  await shop.updatePosition(0, withFields(first, { counter: new QuantityWithMark(decimal(3), first.counter.marks) }));
  // A code is told to the queue again whenever the quantity of its row changes: "a" goes in with
  // 2, again with 4 after the merge, and with 3 after the edit. "b" is told once.
  const told = shop.queued.flatMap(({ marks }) => marks);
  expect(told.map(({ mark, quantity, packQuantity }) => `${mark} ${quantity} of ${packQuantity}`)).toEqual([
    'a 2 of 20',
    'b 2 of 20',
    'a 4 of 20',
    'a 3 of 20',
  ]);
});

test('a code with a minimum price is checked again at another price', async () => {
  const shop = openShop();
  await shop.addPosition(product({ markType: MarkType.NCP }), new Marks([Mark.from('a'), Mark.from('b')]));
  // Only "a" gets a verdict with a minimum price, so only "a" depends on the price of the row.
  // Moving it from 100 to 129 queues "a" a second time and leaves "b" alone.
  shop.updateMarkStatus('a', 'SUCCESS', { ...ok('a'), productInfo: { minPrice: 12_900n, quantity: null } });
  const [row] = shop.receipt().positions;
  if (row?.kind !== 'OfflinePosition') throw new Error();
  await shop.updatePosition(0, withFields(row, { price: decimal(129) }));
  expect(shop.queued.map(({ marks }) => marks.map(({ mark }) => mark))).toEqual([['a', 'b'], ['a']]);
});

const emcInfo = { moment: '2020-01-01T00:00:00', currentEmc: 10_000, oldEmc: 10_000 };
// The code's price is set against the 1500 of the goods. Under MrcPrice the code wins: 199999 is
// 1999.99 for ten, or 199.999 each, which as 200.00 gives a carton of 2000. UserPrice reports the
// difference but still sells at 1500, while NoSale reports it and adds nothing.
test.each([
  ['150000', 'MrcPrice', '1 × 1500', undefined],
  ['199999', 'MrcPrice', '1 × 2000', undefined],
  ['199999', 'UserPrice', '1 × 1500', PriceDifferentFromMRC],
  ['199999', 'NoSale', undefined, PriceDifferentFromMRC],
  ['000500', 'MrcPrice', undefined, MRCLessThanEMC],
  ['', 'NoSale', '1 × 1500', undefined],
])('a carton of 1500 with the price %s in its code, rule %s', async (mrc, tobaccoMrcControlType, sold, error) => {
  const moneySettings = { priceType: 'retail', tobaccoMrcControlType };
  const shop = openShop({ remote: { emcInfo, moneySettings } });
  const adding = shop.addPositionWithMark(tobacco(150), carton(mrc));
  // An error doesn't settle whether a row was added, so the rows are checked in either case.
  if (error) await expect(adding).rejects.toThrow(error);
  else await adding;
  expect(rows(shop)).toEqual(sold ? [`${sold}, Упаковка 10, INITIAL`] : []);
});

test('a whole pack of tobacco that is also sold by the piece costs what its code says', async () => {
  const moneySettings = { priceType: 'retail', tobaccoMrcControlType: 'MrcPrice' };
  const shop = openShop({ remote: { moneySettings } });
  const item = product({ price: 1.5, markType: MarkType.TOBACCO, partialDisposal: true, packs: [pack(20)] });
  await shop.addPositionWithMark(item, `0${BARCODE}ABCDEFGAAo8abcd`);
  // Twenty pieces at 1.5 would cost 30, so 32.6 can come only from the code. The stock still falls
  // by twenty single pieces.
  expect([rows(shop), stockOf(shop, item)]).toEqual([['1 × 32.6, Упаковка 20, INITIAL'], '-20']);
});

test('a scanned code must suit the goods and be new', async () => {
  const shop = openShop({ deferredMarks: [carton()] });
  const refused = (name: string) => expect.objectContaining({ name });
  // Returns a function instead of calling at once, because expect can catch a thrown error only
  // from a function it runs itself.
  const validate = (mark: string) => () => shop.validatePositionWithMark(tobacco(1), mark);
  expect(validate('0')).toThrow(refused('IncorrectMarkTypeFormat'));
  expect(validate(carton())).toThrow(refused('MarkExistsInDeferredReceiptException'));
  // Can be added although carton() is among the deferred marks, since the price in it makes it a
  // different code. From here on the same code is a repeat within the receipt.
  await shop.addPositionWithMark(tobacco(150), carton('150000'));
  expect(validate(carton('150000'))).toThrow(refused('MarkAlreadyInReceiptException'));
});

// The rows cost 100 and 200. With the second gone, an absolute 50 fits, 150 exceeds the remaining
// 100 and is dropped with a notice, and 60 is lowered to 50, the store's limit of 50 percent,
// without one. In the third case the row that stays allows no discount, so nothing is left to
// reduce.
test.each<[string, Discount, number, (shop: Shop) => Promise<unknown>, string, boolean]>([
  ['fits still', { type: 'ABSOLUTE', value: decimal(50) }, 1, (shop) => shop.deletePosition(1), '50', false],
  ['is above the rest', { type: 'ABSOLUTE', value: decimal(150) }, 1, (shop) => shop.deletePosition(1), '0', true],
  ['has nothing to take from', tenPercent, 2, (shop) => shop.deletePosition(0), '0', true],
  [
    'is above what the store allows',
    { type: 'ABSOLUTE', value: decimal(60) },
    1,
    (shop) => shop.deletePosition(1),
    '50',
    false,
  ],
])('a receipt discount that %s after a row went', async (_name, discount, kept, change, left, isTold) => {
  // The value 2 for kept selects the case where the second row remains: it lifts the limit to 100
  // percent and forbids discounts on that row, so the limit can't be what removes the discount.
  const moneySettings = { priceType: 'retail', discountSettings: { maxPercent: kept === 2 ? 100 : 50 } };
  const shop = openShop({ remote: { moneySettings } });
  await shop.addPosition(product(), one);
  await shop.addPosition(product({ price: 200, isDiscountProhibited: kept === 2 }), one);
  await shop.selectDiscount(discount);
  // The notice is the resolved result of the deletion and isn't thrown, because the row is gone
  // either way and the receipt stays valid.
  const error = await change(shop);
  expect(error instanceof DiscountExceedsSubAmount).toBe(isTold);
  expect(error instanceof DiscountExceedsGoods).toBe(isTold && kept === 2);
  const receipt = shop.receipt();
  expect(receipt.subAmount.minus(receipt.amount()).toFixed()).toBe(left);
  expect(shop.shown.at(-1)).toBe(receipt);
});

test('a percent that other rows have borne keeps to the limit beside the discounts of those that are left', async () => {
  const moneySettings = { priceType: 'retail', discountSettings: { maxPercent: 30 } };
  const shop = openShop({ remote: { moneySettings } });
  await shop.addPosition(product(), one, undefined, undefined, undefined, { type: 'PERCENT', value: decimal(20) });
  await shop.addPosition(product({ price: 900 }), one);
  await shop.selectDiscount({ type: 'PERCENT', value: decimal(26) });
  // The first row costs 80 after its own 20 percent, so the base is 980, and 26 percent of it is
  // 254.8, leaving 725.2. Under the limit of 30 percent the first row can take just 10 more, so
  // the row of 900 bears the rest.
  expect(shop.receipt().amount().toFixed()).toBe('725.2');
  await shop.deletePosition(1);
  // With the large row gone, 26 percent of 80 would bring the price to 59.2. The limit counts both
  // discounts together, so the row stops at 70.
  expect(shop.receipt().amount().toFixed()).toBe('70');
});

/**
 * The price is for a single unit, also where a pack is set: 15.5 with a pack of ten becomes 155 in
 * a sale. Only rows with a mark type get a pack.
 */
const orderRow = (price: number, taxSystem?: TaxSystem, markType?: MarkType): OrderPosition => {
  const { assortment } = product({ markType });
  const item = new OrderItem(new CustomerOrderAssortment(assortment), new SingleItemAvailability(assortment.id), {
    price: decimal(price),
    taxSystem,
  });
  return { item, discount: ZeroDiscount, pack: markType && pack(10) };
};

/**
 * The NonCash sum of 100 is what the buyer has paid in advance, and it later lowers the sum that
 * is still required.
 */
const order = (positions: OrderPosition[], isDemand = true): CustomerOrder => ({
  id: 'M_order',
  isDemand,
  reserved: new Map(),
  paidSum: new NonCash(decimal(100)),
  positions,
  exceptions: new Set(),
});

/** Loads an order; answers what its subscriber heard at the end. */
async function load(shop: Shop, loaded: CustomerOrder, stage: () => OrderStage) {
  const outcomes: unknown[] = [];
  // The loader calls next when it needs a counter for a row and goes on with what the callback
  // receives. Row errors land in outcomes, while an exception thrown by stage() itself makes the
  // whole load reject.
  await shop.loadOrder(loaded, {
    next: ({ callback }) => callback(stage()),
    error: (exception) => void outcomes.push(exception),
    complete: () => void outcomes.push('complete'),
  });
  return outcomes;
}

test('a prepaid order becomes a receipt with the rest to pay', async () => {
  const shop = openShop({ taxSystems: [GENERAL] });
  const counter = new Marks([Mark.from('a'), Mark.from('b'), Mark.from('c')]);
  // Three answers for four rows: the row with the patent tax system is refused before anyone is
  // asked for its counter, so the list is never empty when shift is called.
  const stages: OrderStage[] = [
    { type: 'counter', counter: one },
    { type: 'counter', counter },
    { type: 'skip-counter' },
  ];
  const loaded = order([
    orderRow(200),
    orderRow(15.5, undefined, MarkType.SHOES),
    orderRow(1),
    orderRow(1, TaxSystem.PatentBased),
  ]);
  const [error, ...others] = await load(shop, loaded, () => stages.shift()!);
  // One collected exception and no 'complete' after it, yet the rows that were fine are in the
  // receipt. The row of 1 whose counter was skipped is missing without an error.
  expect([...(error as UmbrellaException).exceptions]).toEqual([expect.any(FrTaxSystemForOrderMismatchException)]);
  expect(others).toEqual([]);
  expect(rows(shop)).toEqual(['1 × 200', '3 × 155, Упаковка 10, INITIAL, INITIAL, INITIAL']);

  // His bonus points would take the receipt online, where an order's prepayment has no place.
  await shop.selectCounterparty(bonusBuyer);
  // 200 and 3 × 155 make 665, of which 100 is prepaid, so 565 is required. The cash handed over
  // may be more than that, here 600.
  const [final] = shop.createFinalReceipts(new Cash(decimal(600)), decimal(565), false);
  expect([final?.amount(), final?.prepaidSum.total, final?.requiredSum].map(String)).toEqual(['665', '100', '565']);
  // Asking for the full 665 ignores the prepayment: together with the 100 it would make 765, more
  // than the rows cost.
  expect(() => shop.createFinalReceipts(new Cash(decimal(665)), decimal(665), false)).toThrow(
    'Сумма оплаты не равна сумме позиций чека',
  );
});

test('tells what a receipt holds otherwise than its order, in single units and after each change', async () => {
  const shop = openShop();
  const [tea, shoes] = [orderRow(200), orderRow(15.5, undefined, MarkType.SHOES)];
  const wanted = ({ item }: OrderPosition, quantity: number) => ({ ...item, quantity: decimal(quantity) });
  const unknown = { id: 'unknown', name: 'Нет в магазине', quantity: one.quantity };
  const ordered = [wanted(tea, 2), wanted(shoes, 20), unknown];
  // The shoes get one code, which is one pack and so ten units, against twenty ordered.
  const stages = [new Quantity(decimal(2)), new Marks([Mark.from('a')])];
  await load(shop, { ...order([tea, shoes]), ordered }, () => ({ type: 'counter', counter: stages.shift()! }));
  const sold = () => soldOtherwise(shop.receipt()).map((goods) => goods.sold.toNumber());
  // Tea is sold as ordered and is left out. Shoes appear with 10 of 20, and the goods that the
  // shop doesn't know appear with 0.
  expect(sold()).toEqual([10, 0]);
  await shop.addPosition(tea.item, one);
  // One more tea makes 3 against 2 ordered, so it now differs and comes first, in the order's
  // sequence. Deleting its row later gives 0, which differs as well.
  expect(sold()).toEqual([3, 10, 0]);
  await shop.deletePosition(0);
  expect(sold()).toEqual([0, 10, 0]);
});

test('a returned order row counts single units', async () => {
  const shop = openShop();
  const counter = new Marks([Mark.from('a'), Mark.from('b')]);
  const returned = order([orderRow(15.5, undefined, MarkType.SHOES)], false);
  expect(await load(shop, returned, () => ({ type: 'counter', counter }))).toEqual(['complete']);
  // Two codes are two packs of ten, so the return has 20 units at the price of one, and the codes
  // no longer appear in the row.
  expect(rows(shop)).toEqual(['20 × 15.5']);
});

test('an order that fails midway brings the old receipt back, and its codes to the queue', async () => {
  const shop = openShop();
  await shop.addPosition(product({ markType: MarkType.SHOES }), new Marks([Mark.from('a')]));
  const before = shop.receipt();
  const broken = () => {
    throw new Error('Нет кода');
  };
  await expect(load(shop, order([orderRow(1)]), broken)).rejects.toThrow('Нет кода');
  // Both the state and the last receipt shown must be the old one, or the cashier would see the
  // half-loaded order.
  expect([shop.receipt(), shop.shown.at(-1)]).toEqual([before, before]);
  // The code of the old receipt is queued twice: when it was added and again when the receipt was
  // restored.
  expect(shop.queued).toHaveLength(2);
});

test('without the loyalty programme the register computes the receipt itself', async () => {
  const item = product();
  // Read by the service on each call, so changing it between steps switches the service from
  // unreachable to refusing and then to working.
  let failure: Error | undefined = new NetworkException();
  const shop = openShop({
    recalcOnlineReceipt: async (receipt) => {
      if (failure) throw failure;
      return recalculated(receipt);
    },
    discounts: new Map([[item.id, decimal(15)]]),
  });
  await shop.addPosition(item, one);
  await shop.selectCounterparty(bonusBuyer);
  await shop.recalc();
  // A network failure during recalc leaves the receipt online, so it can be tried again. It is
  // prepareForPayment that gives up on the service and lets the register apply its own 15 percent,
  // hence 85.
  expect(shop.receipt().kind).toBe('OnlineReceipt');

  await shop.prepareForPayment();
  expect([shop.receipt().kind, shop.receipt().amount().toFixed()]).toEqual(['OfflineReceipt', '85']);
  await shop.selectCounterparty(bonusBuyer);
  // Unlike a network failure, this refusal makes recalc itself turn the receipt offline, and the
  // cashier gets an alert.
  failure = new LoyaltyDiscountRecalcException();
  await shop.recalc();
  expect([shop.receipt().kind, shop.receipt().amount().toFixed(), shop.alerts.length]).toEqual([
    'OfflineReceipt',
    '85',
    1,
  ]);
  await expect(shop.recalc()).rejects.toThrow("OfflineReceipt doesn't extends Receipt");

  failure = undefined;
  // The receipt is offline at this point, but its buyer is still known to the service, so
  // preparing for payment asks again and now succeeds.
  await shop.prepareForPayment();
  expect(shop.receipt().kind).toBe('OnlineRecalcReceipt');

  // Named without the service, he is known by the register's own copy.
  await shop.selectCounterparty(new LocalCounterparty(bonusBuyer.counterparty));
  await shop.prepareForPayment();
  expect(shop.receipt().kind).toBe('OfflineReceipt');
  await shop.learnOfBuyer(bonusBuyer);
  await shop.prepareForPayment();
  expect(shop.receipt().kind).toBe('OnlineRecalcReceipt');
});

// The second parameter of the service records how many points are asked for. An agreement is kept
// apart from the recalculated receipt, so it survives editing and a lost connection, but it
// belongs to one buyer and one sale.
test('points that a buyer has agreed to spend outlive changed rows, and go with him or with a return', async () => {
  const asked: unknown[] = [];
  let isAway = false;
  const shop = openShop({
    recalcOnlineReceipt: async (receipt, ...points) => {
      // Throws before anything is recorded, so asked holds just the calls that were answered.
      if (isAway) throw new NetworkException();
      asked.push(points);
      return withFields(recalculated(receipt), { bonusValueToSpend: 50 });
    },
  });
  /** What the service is asked for when the receipt is about to be paid. */
  const payment = async () => {
    await shop.prepareForPayment();
    await shop.backToEditing();
    return asked.pop();
  };
  await shop.addPosition(product(), one);
  await shop.selectCounterparty(bonusBuyer);
  expect(await payment()).toEqual(['EARN']);

  await shop.recalc('SPEND');
  await shop.backToEditing();
  await shop.addPosition(product(), one);
  // The first request named no number. The service answered with 50, and that number is asked for
  // from then on, even after the rows have changed.
  expect(await payment()).toEqual(['SPEND', 50]);

  isAway = true;
  await shop.prepareForPayment();
  await shop.addPosition(product(), one);
  isAway = false;
  expect(await payment()).toEqual(['SPEND', 50]);

  await shop.recalc('SPEND', 20);
  isAway = true;
  // There is already an answer for this receipt, so with the service away it is kept instead of
  // being replaced by the register's own sum.
  await shop.prepareForPayment();
  expect(shop.receipt(), 'as the service has promised').toMatchObject({
    kind: 'OnlineRecalcReceipt',
    bonusValueToSpend: 50,
  });
  isAway = false;
  await shop.agreeOnBonus(50);
  expect(await payment()).toEqual(['SPEND', 50]);

  // A return spends no points, so the agreement ends and the next request is for earning.
  await shop.changeMode(false);
  expect(await payment()).toEqual(['EARN']);
  await shop.recalc('SPEND');
  await shop.selectCounterparty(bonusBuyer);
  // Selecting a buyer, even the same one, starts afresh: the selection itself calls the service,
  // and without the earlier points.
  expect(asked.pop()).toEqual(['EARN']);

  await shop.recalc('SPEND');
  await shop.backToEditing();
  isAway = true;
  await shop.prepareForPayment();
  // Offline the agreed 50 is remembered in bonusToSpend, and it goes when another buyer is named.
  expect(shop.receipt()).toMatchObject({ kind: 'OfflineReceipt', bonusToSpend: 50 });
  await shop.selectCounterparty(new LocalCounterparty({ id: 'M_2', name: 'Анна', bonus: {} }));
  expect(shop.receipt()).toMatchObject({ kind: 'OfflineReceipt', bonusToSpend: undefined });
});

test('what a receipt carries beside its rows goes with it, whatever it becomes', async () => {
  const shop = openShop({ recalcOnlineReceipt: async (receipt) => recalculated(receipt) });
  await shop.addPosition(product(), one);
  const further: object = { table: 5 };
  await shop.host.setState(withFields(shop.receipt(), further));
  const kinds = [];
  // Each step makes a receipt of another kind, so the extra field has to be copied at each
  // conversion. recalc is passed without its shop and therefore must not depend on this.
  for (const step of [() => shop.selectCounterparty(bonusBuyer), shop.recalc, () => shop.selectCounterparty()]) {
    await step();
    expect(shop.receipt()).toMatchObject(further);
    kinds.push(shop.receipt().kind);
  }
  expect(kinds).toEqual(['OnlineReceipt', 'OnlineRecalcReceipt', 'OfflineReceipt']);
  expect(shop.createFinalReceipts(new Cash(decimal(100)), decimal(100), false)).toMatchObject([further]);
});

test('a price that was typed in a return is what its buyer gets, whoever reckons his discount', async () => {
  const [shoes, bread, tea] = [product({ price: 3990 }), product(), product({ price: 10 })];
  let isAway = false;
  const shop = openShop({
    async recalcOnlineReceipt(receipt) {
      if (isAway) throw new NetworkException();
      const answer = recalculated(receipt);
      // Takes 5 percent off each row, typed prices included, so the test shows that the receipt
      // doesn't simply adopt the service's figures.
      const reduced = answer.recalcPositions.map((row) =>
        withFields(row, { priceWithDiscount: row.price.times(0.95), discountRatio: decimal(0.05) }),
      );
      return withFields(answer, { recalcPositions: reduced, valueToPay: answer.valueToPay.times(0.95) });
    },
  });
  const percents = new Map([shoes, bread, tea].map(({ id }) => [id, decimal(5)]));
  // The percents apply only when a buyer is given, so a discount seen later is his and not one
  // that everybody gets.
  shop.host.ac.discountManager.computeItems = (_items, buyer) => (buyer ? percents : new Map());
  const toReturn = async () => {
    await shop.prepareForPayment();
    const { kind } = shop.receipt();
    const total = shop.receipt().amount().toFixed();
    const [final] = shop.createFinalReceipts(new Cash(decimal(total)), decimal(total), false);
    return [kind, total, ...final!.positions.map(({ amount }) => amount.toFixed())];
  };
  await shop.reset(false);
  await shop.addPosition(shoes, one, undefined, undefined, decimal(1995));
  await shop.addPosition(bread, one);
  await shop.selectCounterparty(new LocalCounterparty({ id: 'M_1', name: 'Пётр' }));
  // It may be just what the shop asks today.
  await shop.addPosition(tea, one, undefined, undefined, decimal(10));
  // Bread falls from 100 to 95, while the typed 1995 and 10 stay, which makes 2100. Tea was typed
  // at its list price and is kept all the same.
  expect(await toReturn()).toEqual(['OfflineReceipt', '2100', '1995', '95', '10']);
  await shop.selectCounterparty(bonusBuyer);
  expect(await toReturn()).toEqual(['OnlineRecalcReceipt', '2100', '1995', '95', '10']);
  await shop.backToEditing();
  isAway = true;
  // The service is away now, so the register reckons the discount and has to reach the same sums.
  expect(await toReturn()).toEqual(['OfflineReceipt', '2100', '1995', '95', '10']);
});

test('a discount goes with its buyer, and one that the cashier gave stays', async () => {
  const [bread, milk, tea] = [product(), product(), product()];
  const shop = openShop();
  const percents = new Map([bread, tea].map(({ id }) => [id, decimal(10)]));
  shop.host.ac.discountManager.computeItems = (_items, buyer) => (buyer ? percents : new Map());
  await shop.addPosition(bread, one);
  await shop.addPosition(milk, one, undefined, undefined, undefined, { type: 'PERCENT', value: decimal(20) });
  await shop.selectCounterparty(new LocalCounterparty({ id: 'M_1', name: 'Пётр' }));
  // Bread at 90 and milk at 80, for the buyer's percents don't include milk. Without him bread
  // returns to 100 and the sum is 180.
  expect(shop.receipt().amount().toFixed()).toBe('170');
  await shop.selectCounterparty();
  expect(shop.receipt().amount().toFixed()).toBe('180');

  // The buyer's own takes its place, and the cashier hears that it is less.
  await shop.addPosition(tea, one, undefined, undefined, undefined, { type: 'PERCENT', value: decimal(20) });
  expect(shop.alerts).toEqual([]);
  await shop.selectCounterparty(new LocalCounterparty({ id: 'M_1', name: 'Пётр' }));
  // Bread 90, milk 80 and tea 90 make 260. Tea also cost 80 before, so the buyer's 10 percent is
  // worse than the cashier's 20, and that is what the alert is about.
  expect([shop.receipt().amount().toFixed(), shop.alerts]).toEqual(['260', [expect.stringContaining('меньше')]]);
  await shop.selectCounterparty();
  await shop.deletePosition(2);
  expect(shop.alerts).toHaveLength(1);

  // What comes back of a sale costs what was paid for it.
  await shop.changeMode(false);
  await shop.host.setState(withFields(shop.receipt() as OfflineReceipt, { returnedSaleId: 'sale' }));
  await shop.selectCounterparty(new LocalCounterparty({ id: 'M_1', name: 'Пётр' }));
  // Tied to a finished sale, the rows keep their sums: the buyer is named, but his 10 percent on
  // bread doesn't lower 180 to 170.
  expect([shop.receipt().amount().toFixed(), shop.receipt().counterparty?.name]).toEqual(['180', 'Пётр']);
});

test('a discount that everybody gets takes the place of none that the cashier gave', async () => {
  const tea = product();
  const shop = openShop({ discounts: new Map([[tea.id, decimal(10)]]) });
  await shop.addPosition(tea, one, undefined, undefined, undefined, { type: 'PERCENT', value: decimal(12.5) });
  // The general 10 percent would raise the price from 87.5 to 90. The cashier's 12.5 stays both
  // with a buyer who has no discount of his own and with none.
  for (const buyer of [new LocalCounterparty({ id: 'M_1', name: 'Пётр' }), undefined]) {
    await shop.selectCounterparty(buyer);
    expect(shop.receipt().amount().toFixed()).toBe('87.5');
  }
});

test('a buyer with a wrong tax number is refused where the register prints it', async () => {
  const shop = openShop({ taxSystems: [GENERAL], sendNameAndInn: true });
  const buyer = (inn: string) => new OnlineCounterparty({ id: 'M_1', name: 'ООО', inn }, null);
  // The two numbers differ in the last digit alone, which is a checksum: the weighted sum of the
  // first nine digits is 221, which leaves 1 when divided by 11, so 1 is right and 2 is refused.
  await expect(shop.selectCounterparty(buyer('7712345672'))).rejects.toThrow(InvalidINN);
  await shop.selectCounterparty(buyer('7712345671'));
  expect(shop.receipt().counterparty?.inn).toBe('7712345671');
});

test.each([
  ['today’s price', undefined, '100'],
  ['the price on its pack', MarkType.TOBACCO, '129'],
])('what was about to come back is sold again at %s, without the discount of then', async (_price, markType, total) => {
  const shop = openShop();
  await shop.addPosition(product({ price: 100, markType }), one);
  await shop.changeMode(false);
  const [row] = (shop.receipt() as OfflineReceipt).positions;
  // Gives the returned row the terms of a past sale. Kept unchanged they would make 129 - 30 = 99,
  // so neither expected total can come about by leaving the row as it is.
  const sold = { price: decimal(129), discount: { type: 'ABSOLUTE', value: decimal(30) }, isSoldPrice: true } as const;
  await shop.host.setState(withFields(shop.receipt() as OfflineReceipt, { positions: [withFields(row!, sold)] }));
  // Ordinary goods go back to the current 100, tobacco keeps the 129, and the discount of 30 is
  // dropped in both cases.
  await shop.changeMode(true);
  expect(shop.receipt().amount().toFixed()).toBe(total);
});
