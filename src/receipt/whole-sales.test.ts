import fc from 'fast-check';
import { beforeEach, expect, test, vi } from 'vitest';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { minBig, sumBy } from '#shared/format/decimal.ts';
import { type Counter, Mark, Marks, Quantity, QuantityWithMark } from './counters.ts';
import type { DemandManager } from './host.ts';
import { Cash, createChildBasedOnArgs, type PaidSum } from './paid-sum.ts';
import { OnlineRecalcPosition } from './positions.ts';
import { withFields } from './produce.ts';
import { type FinalReceipt, type OfflineReceipt, OnlineRecalcReceipt, type Receipt } from './receipts.ts';
import { readReceipt, writeReceipt } from './stored-receipt.ts';
import { decimal, openShop, pack, product } from './test-shop.fixture.ts';

/** A share in thousandths; nothing and everything come often. */
const share = fc.oneof(fc.constantFrom(0, 1000), fc.integer({ min: 0, max: 1000 }));
/**
 * Rounds down, so a part is never above its sum: half of 0.05 is 0.02, and the missing kopeck
 * stays with whatever is paid next.
 */
const part = (sum: Decimal, thousandths: number) => sum.times(thousandths).div(1000).round(2, 0);

/**
 * `undefined` is a group of its own, for goods without a tax system. Mixing the three is what
 * makes one sale need several receipts.
 */
const TAXES = [undefined, TaxSystem.PatentBased, TaxSystem.GeneralTaxSystem];
const BEER = { markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap };
/**
 * Serves both as the barcode of the pack of ten and as the product number inside the mark code, so
 * the two have to agree.
 */
const CARTON = '04601234567890';

/** One of each kind of goods: pieces, weights, marked pieces, cartons, parts of a pack, poured beer. */
type Goods = { item: LocalItem; counter(amount: number, code: string): Counter; packId?: string };

/**
 * Builds new products for each sale. The order and the count matter: `anyStep` picks an entry by
 * an index from 0 to 8.
 */
const goods = (): Goods[] => {
  // Pieces run from 1 to 7, so an amount of 3000 gives 5; the count is never zero.
  const [piece, heavy] = [(amount: number) => new Quantity(decimal(1 + (amount % 7))), thousandths];
  const marked = (_amount: number, code: string) => new Marks([Mark.from(code)]);
  const partial = (amount: number, code: string) => new QuantityWithMark(piece(amount).quantity, [Mark.from(code)]);
  // Four decimals on purpose: the final receipts keep three, so poured beer tests the rounding of
  // quantities.
  const mug = pack(0.4994);
  return [
    { item: product({ price: 19.99, taxSystem: TAXES[1] }), counter: piece },
    { item: product({ price: 0.335, taxSystem: TAXES[2] }), counter: piece },
    { item: product({ price: 99.99, isDiscountProhibited: true, taxSystem: TAXES[1] }), counter: piece },
    { item: product({ price: 0, taxSystem: TAXES[0] }), counter: piece },
    { item: product({ price: 349.9, packagingType: PackagingType.Weight }), counter: heavy },
    { item: product({ price: 4990, markType: MarkType.SHOES, taxSystem: TAXES[2] }), counter: marked },
    {
      item: product({ price: 129.35, markType: MarkType.TOBACCO, packs: [pack(10, CARTON)], taxSystem: TAXES[1] }),
      // The serial is padded to seven characters, so `code5` becomes `00code5` after the `21`.
      counter: (_amount, code) => new Marks([Mark.from(`01${CARTON}21${code.padStart(7, '0')}`)]),
    },
    {
      item: product({ price: 12.4, markType: MarkType.OTP, packs: [pack(20)], partialDisposal: true }),
      counter: partial,
    },
    {
      item: product({ price: 333.33, ...BEER, packs: [mug], taxSystem: TAXES[2] }),
      // One to four mugs: an amount of 3 gives 4 × 0.4994 = 1.9976.
      counter: (amount, code) => new QuantityWithMark(mug.quantity.times(1 + (amount % 4)), [Mark.from(code)]),
      packId: mug.id,
    },
  ];
};

/**
 * Adding one keeps a weight above zero: amounts 0 to 3000 become 0.001 to 3.001.
 */
const thousandths = (amount: number) => new Quantity(decimal(amount + 1).div(1000));

/**
 * Scans get 6 of 13 parts of the weight, so that receipts grow faster than rows are deleted. `row`
 * may be beyond the end, as `play` wraps it. Prices are in kopecks, and the second range keeps
 * many at 5.00 or less, where rounding weighs most.
 */
const anyStep = fc.oneof(
  { weight: 6, arbitrary: fc.record({ do: fc.constant('scan' as const), what: fc.nat(8), amount: fc.nat(3000) }) },
  {
    weight: 2,
    arbitrary: fc.record({
      do: fc.constant('edit' as const),
      row: fc.nat(20),
      price: fc.oneof(fc.nat(300_000), fc.nat(500)),
      off: share,
    }),
  },
  { weight: 1, arbitrary: fc.record({ do: fc.constant('delete' as const), row: fc.nat(20) }) },
  { weight: 2, arbitrary: fc.record({ do: fc.constant('discount' as const), off: share, isPercent: fc.boolean() }) },
  { weight: 1, arbitrary: fc.record({ do: fc.constant('mark result' as const), row: fc.nat(20) }) },
  { weight: 1, arbitrary: fc.record({ do: fc.constant('turn' as const) }) },
);

/**
 * `prepaid` has an extra constant zero so that sales without prepayment are common; it is not used
 * when the sale goes online. `change` is in kopecks.
 */
const anySale = fc.record({
  steps: fc.array(anyStep, { minLength: 1, maxLength: 25 }),
  prepaid: fc.oneof(fc.constant(0), share),
  isOnline: fc.boolean(),
  /** How the sum is cut into gift cards, advance and card or QR code; cash pays the rest and has the change. */
  parts: fc.tuple(share, share, share, share),
  isQr: fc.boolean(),
  change: fc.nat(500_000),
});
/**
 * Taken from the generator, so a field added there reaches `play` and `pay` without a second
 * declaration.
 */
type Sale = typeof anySale extends fc.Arbitrary<infer T> ? T : never;
type Shop = ReturnType<typeof openShop>;

/**
 * 155 thousandths become 15.5 percent, hence at most one decimal, which `owed` relies on. An
 * absolute discount is a part of `whole` and cannot exceed it.
 */
const discountOf = (whole: Decimal, off: number, isPercent: boolean): Discount =>
  isPercent ? { type: 'PERCENT', value: decimal(off).div(10) } : { type: 'ABSOLUTE', value: part(whole, off) };

async function play(shop: Shop, steps: Sale['steps']) {
  const offered = goods();
  for (const [index, step] of steps.entries()) {
    // Read again at each step, because the operations put a new receipt in place of the old one.
    const receipt = shop.receipt();
    if (receipt.kind !== 'OfflineReceipt') throw new Error(receipt.kind);
    // Wraps the random number into the existing rows: 17 with 5 rows gives row 2. On an empty
    // receipt -1 leaves `row` undefined, and edits, deletions and mark results are skipped.
    const idx = 'row' in step && receipt.positions.length > 0 ? step.row % receipt.positions.length : -1;
    const row = receipt.positions[idx];
    if (step.do === 'scan') {
      const { item, counter, packId } = offered[step.what]!;
      // The step index makes every scanned code differ within a sale.
      await shop.addPosition(item, counter(step.amount, `code${index}`), undefined, packId);
    } else if (step.do === 'discount') {
      await shop.selectDiscount(discountOf(receipt.allowedDiscountAmount(), step.off, step.isPercent));
    } else if (step.do === 'turn') {
      await shop.changeMode(!receipt.isDemand);
    } else if (row && step.do === 'delete') {
      await shop.deletePosition(idx);
    } else if (row && step.do === 'edit') {
      // The new price goes in first, so that an absolute discount is measured against the new row
      // sum and not the old one.
      const changed = withFields(row, { price: decimal(step.price).div(100) });
      const discount = discountOf(changed.subAmount, step.off, step.price % 2 === 0);
      // The other random numbers also steer the choice: an even price means percent, and an `off`
      // divisible by three, zero included, removes the discount.
      await shop.updatePosition(idx, withFields(changed, { discount: step.off % 3 ? discount : ZeroDiscount }));
    } else if (row && step.do === 'mark result') {
      for (const { value: mark } of row.counter.marks) shop.updateMarkStatus(mark, 'SUCCESS', { mark, status: 'OK' });
    }
  }
}

/** The sum to pay in kopecks, worked out once more in whole numbers. */
function owed({ positions, discount }: OfflineReceipt): bigint {
  // Shifts the decimal point to get an integer: 19.99 with 5 places is 1999000.
  const whole = (value: Decimal, places: number) => BigInt(value.times(10 ** places).toFixed(0));
  // BigInt division drops the remainder, so half the divisor is added first, with both sides
  // doubled to avoid a fraction: 5 over 2 is (10 + 2) / 4 = 3. This holds for sums that are not
  // negative.
  const halfUp = (value: bigint, divisor: bigint) => (2n * value + divisor) / (2n * divisor);
  const off = (sum: bigint, { type, value }: Discount) =>
    type === 'PERCENT' ? halfUp(sum * whole(value, 1), 1000n) : whole(value, 2);
  const rows = positions.map(({ quantity, price, discount: own, assortment }) => {
    // Scales of 4 and 5 places multiply to 9, and dividing by 10^7 leaves kopecks. Three pieces at
    // 0.335 give 30000 × 33500 / 10^7 = 100.5, so 101.
    const sum = halfUp(whole(quantity, 4) * whole(price, 5), 10n ** 7n);
    return { left: sum - off(sum, own), isOpen: !assortment.isDiscountProhibited };
  });
  const add = (some: typeof rows) => some.reduce((sum, { left }) => sum + left, 0n);
  const [all, open] = [add(rows), add(rows.filter(({ isOpen }) => isOpen))];
  // The discount is worked out on all rows but can only come off the open ones. With 100.00 open
  // and 300.00 prohibited, 50% is 200.00, capped at 100.00, so 300.00 is due.
  const taken = off(all, discount);
  return taken > open ? all - open : all - taken;
}

/** Discounts of its own for each row. It rounds unit prices, but not where it adds up; then points pay a part. */
const loyaltyService: DemandManager['recalcOnlineReceipt'] = async (originReceipt) => {
  const recalcPositions = originReceipt.positions.map((row, index) => {
    // Runs through 0, 7, 14, 21 and 28 percent, then starts again with the sixth row.
    const discountRatio = decimal((index % 5) * 7).div(100);
    const priceWithDiscount = row.price.times(decimal(1).minus(discountRatio)).round(2);
    return new OnlineRecalcPosition({ ...row, assortment: row.assortment, discountRatio, priceWithDiscount });
  });
  // Not rounded, unlike the unit price: three at 19.99 less 7% add up to 55.7721, while three
  // times 18.59 is 55.77. The final receipts have to absorb such gaps.
  const whole = sumBy(recalcPositions, ({ amount, discountRatio }) => amount.times(decimal(1).minus(discountRatio)));
  // With an even number of rows only 70% is to be paid, cut down to whole currency units, so
  // 100.50 becomes 70.
  return new OnlineRecalcReceipt({
    originReceipt,
    recalcPositions,
    valueToPay: originReceipt.positions.length % 2 ? whole : whole.times(0.7).round(0, 0),
    chequeSumWithoutDiscount: originReceipt.amount(),
  });
};

/**
 * Each part is a share of what the earlier ones left, not of the whole. Paying 100 with 500, 500,
 * 0 and 1000 gives cards of 50 and 25, no advance and 25 by card.
 */
function pay(sum: Decimal, { parts, isQr, change }: Pick<Sale, 'parts' | 'isQr' | 'change'>): PaidSum {
  let due = sum;
  const [first, second, advance, card] = parts.map((thousandths) => {
    const paid = part(due, thousandths);
    due = due.minus(paid);
    return paid;
  }) as [Decimal, Decimal, Decimal, Decimal];
  // Both cards are present even with a zero sum, and their names let `partsOf` find them after a
  // split.
  const cards = [first, second].map((paymentSum, index) => ({
    giftCard: { name: `card ${index}`, status: 'CAN_BE_USED' },
    paymentSum,
  }));
  const zero = decimal(0);
  // A QR payment takes the rest as well, so it has no cash and no change. If nothing is left for
  // it, the cash case below applies.
  if (isQr && card.plus(due).gt(0)) return createChildBasedOnArgs(zero, zero, card.plus(due), cards, advance);
  return createChildBasedOnArgs(due.plus(decimal(change).div(100)), card, zero, cards, advance);
}

/**
 * Cards are added up by name, because one card may be divided over several receipts and then
 * appears once on each.
 */
const partsOf = ({ cash, nonCash, qr, advance, giftCardsData = [] }: PaidSum) => ({
  cash,
  nonCash,
  qr,
  advance,
  first: sumBy(
    giftCardsData.filter(({ giftCard }) => giftCard.name === 'card 0'),
    (card) => card.paymentSum,
  ),
  second: sumBy(
    giftCardsData.filter(({ giftCard }) => giftCard.name === 'card 1'),
    (card) => card.paymentSum,
  ),
});

/** The sums of all receipts together, part for part, as texts. */
function together(payments: readonly PaidSum[]) {
  // Needs at least one payment, since the names of the parts come from the first. The sums are
  // compared unrounded.
  const parts = payments.map(partsOf);
  return Object.fromEntries(
    Object.keys(parts[0]!).map((name) => [name, sumBy(parts, (p) => p[name as keyof typeof p]).toFixed()]),
  );
}

/**
 * Goes from the whole to the detail: totals over all receipts, then the payment and lines of each
 * receipt, then each sold row against the lines made from it.
 */
function checkReceipts(receipt: Receipt, finals: readonly FinalReceipt[], paidSum: PaidSum, prepaidSum: PaidSum) {
  const text = (sum: Decimal) => sum.toFixed(2);
  expect(text(sumBy(finals, (final) => final.amount())), 'the receipts add up').toBe(text(receipt.amount()));
  expect(together(finals.map((final) => final.paidSum)), 'no part of the payment is lost').toEqual(together([paidSum]));
  expect(text(sumBy(finals, (final) => final.prepaidSum.total)), 'nor of the prepayment').toBe(text(prepaidSum.total));

  for (const [index, final] of finals.entries()) {
    const { total, cash } = final.paidSum;
    const isLast = index === finals.length - 1;
    // Only the last receipt may be overpaid. If it is for 80.00 and gets 100.00, the change is
    // 20.00 and its cash must be at least that.
    const change = isLast ? total.plus(final.prepaidSum.total).minus(final.amount()) : decimal(0);
    expect(change.gte(0) && change.lte(cash), 'only cash is more than what is due').toBe(true);
    // For the earlier receipts the change is zero, so this demands exact payment; for the last one
    // the limits just above decide.
    expect(text(total.plus(final.prepaidSum.total).minus(change)), 'each is paid its own rows').toBe(
      text(final.amount()),
    );
    for (const line of final.positions) {
      expect(line.priceWithDiscount.times(100).mod(1).eq(0), 'a price has whole kopecks').toBe(true);
      expect(text(line.priceWithDiscount.times(line.quantity).round(2)), 'price times count').toBe(text(line.amount));
    }
  }
  const lines = finals.flatMap((final) => final.positions);
  // After the loyalty service has answered, the discounted rows are in `recalcPositions`.
  const rows = receipt.kind === 'OnlineRecalcReceipt' ? receipt.recalcPositions : receipt.positions;
  for (const row of rows) {
    // A row may become several lines, found by ids that begin with the id of the row.
    const own = lines.filter(({ id }) => id.startsWith(row.id));
    const codes = (counters: readonly { counter: Counter }[]) =>
      counters.flatMap(({ counter }) => counter.marks.map(({ value }) => value));
    // Compared at three decimals: a mug of 0.4994 has to come out as 0.499 in total, however it is
    // divided.
    expect(sumBy(own, ({ quantity }) => quantity).toFixed(), 'no quantity is lost').toBe(
      row.quantity.round(3).toFixed(),
    );
    // One code covers the whole quantity here, so each part repeats it. Otherwise the codes are
    // shared out, and joining the lines must give them back once each and in order.
    if (row.counter.kind === 'QuantityWithMark') {
      for (const line of own)
        expect(codes([line]), 'each part has the code that it was taken from').toEqual(codes([row]));
    } else expect(codes(own), 'each piece has its own code').toEqual(codes([row]));
    if (row.kind === 'OfflinePosition' && row.assortment.isDiscountProhibited) {
      expect(text(sumBy(own, ({ amount }) => amount)), 'no receipt discount on these goods').toBe(text(row.amount));
    }
  }
}

// `void` matters: the spy is a function, and Vitest would call a function returned from this hook
// as its cleanup.
beforeEach(() => void vi.spyOn(console, 'info').mockImplementation(() => {}));

// SEED=… plays another run of chance, RUNS=… a longer one.
test('whatever is sold, changed and paid, each final receipt is paid exactly its own rows', {
  retry: 0,
  timeout: 0,
}, async () => {
  const seen = { receipts: 0, several: 0 };
  const sellAndCheck = async (sale: Sale) => {
    // A fresh shop for each run, so that a failing sale can be repeated and shortened without
    // traces of the one before.
    const shop = openShop({ recalcOnlineReceipt: loyaltyService });
    await play(shop, sale.steps);
    let receipt = shop.receipt();
    // Sales that end with no rows are passed over and not counted in `seen`.
    if (receipt.kind !== 'OfflineReceipt' || receipt.positions.length === 0) return;
    expect(receipt.amount().toFixed(2), 'the sum to pay').toBe(decimal(owed(receipt).toString()).div(100).toFixed(2));
    const stock = receipt.stockCorrection();
    for (const { item } of receipt.positions) {
      const own = receipt.positions.filter((row) => row.item === item);
      // The ten is the size of the only pack with a barcode, so three cartons must take 30 from
      // stock. A change to that pack in `goods` needs one here.
      const units = sumBy(own, ({ quantity, pack }) => quantity.times(pack?.barcode ? 10 : 1));
      expect(stock.get(item.id)?.toFixed(), 'a carton takes ten').toBe(units.times(-1).toFixed());
    }
    if (sale.isOnline) {
      await shop.selectCounterparty(new OnlineCounterparty({ id: 'M_1', name: 'Пётр', bonus: {} }, null), true);
    } else {
      // Cut like the final payment but without change, so the prepayment stays within the amount
      // due.
      const prepaidSum = pay(part(receipt.amount(), sale.prepaid), { ...sale, change: 0 });
      await shop.host.setState(withFields(receipt, { prepaidSum }));
    }
    // It may have been put aside.
    await shop.host.setState(readReceipt(writeReceipt(shop.receipt() as OfflineReceipt)));
    receipt = shop.receipt() as OfflineReceipt;
    // An absent prepayment becomes zero cash, so the sums below need no special case.
    const prepaidSum = receipt.prepaidSum ?? new Cash(decimal(0));
    // The cap keeps the sum to pay from going below zero.
    const requiredSum = receipt.amount().minus(minBig(prepaidSum.total, receipt.amount()));
    const paidSum = pay(requiredSum, sale);
    const finals = shop.createFinalReceipts(paidSum, requiredSum, true);
    seen.receipts += finals.length;
    seen.several += Number(finals.length > 1);
    checkReceipts(receipt, finals, paidSum, prepaidSum);
  };
  // Environment values are texts, so both are turned into numbers below. The fixed default seed
  // plays the same sales on every run.
  const { SEED = 20_240_305, RUNS = 1000 } = process.env;
  await fc.assert(fc.asyncProperty(anySale, sellAndCheck), { seed: Number(SEED), numRuns: Number(RUNS) });
  // Guards against a sample that proves little: for 1000 final receipts, more than 100 sales must
  // have been split into several.
  expect(seen.several).toBeGreaterThan(seen.receipts / 10);
});
