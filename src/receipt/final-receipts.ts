import { type CheckLine, type CheckPosition, discountLib2 } from '#discounts/index.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { Allocate, fromKopecks, toKopecks } from '#shared/domain/money.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import { maxBig, sumBy } from '#shared/format/decimal.ts';
import { arrayToMapGrouppedBy } from '#shared/utils/lists.ts';
import { type Counter, Marks, Quantity, QuantityWithMark } from './counters.ts';
import { PaymentDiffersFromRowsException } from './exceptions.ts';
import { Cash, type PaidSum } from './paid-sum.ts';
import {
  amountAfterDiscount,
  FinalPosition,
  type OfflinePosition,
  type OnlineRecalcPosition,
  type ReceiptPosition,
} from './positions.ts';
import { withFields } from './produce.ts';
import {
  commonFields,
  type ElectronicCheck,
  FinalReceipt,
  type OfflineReceipt,
  type OnlineRecalcReceipt,
} from './receipts.ts';
import { remember } from './remember.ts';
import type { ByTaxSystem } from './tax-groups.ts';
import { type PaidData, paidDataByTaxSystems } from './tax-split.ts';

const ZERO = new Decimal(0);

type Row = OfflinePosition | OnlineRecalcPosition;

/** What each row costs, in whole kopecks that add up to the sum of all. */
function rowSums(rows: readonly Row[], whole: Decimal): Map<Row, Decimal> {
  // A free row must not get a kopeck that is left over.
  const priced = rows.filter((row) => amountAfterDiscount(row).gt(0));
  const shares = Allocate(
    toKopecks(whole),
    priced.map((row) => toKopecks(amountAfterDiscount(row))),
  );
  return new Map(priced.map((row, index) => [row, fromKopecks(shares[index]!)]));
}

/**
 * A row for the discount engine, which knows whole kopecks and thousandths only. Its price goes up to the next kopeck,
 * and what that makes too much is a discount like the row's own, so that the sum stays the one that was shown.
 */
function toCheckPosition(row: Row, sum: Decimal): CheckPosition {
  const quantity = row.quantity.round(3);
  const upToKopeck = (price: Decimal) => price.round(2, 3);
  const sumAt = (price: Decimal) => price.times(quantity).round(2);
  let price = upToKopeck(row.kind === 'OfflinePosition' ? row.price : row.priceWithDiscount);
  // The thousandths may have cut the quantity, and the service rounds its prices.
  if (sumAt(price).lt(sum)) price = upToKopeck(sum.div(quantity));
  return {
    Id: row.id,
    Price: price.toNumber(),
    Count: quantity.toNumber(),
    Discount: sumAt(price).minus(sum).toNumber(),
    IsDiscountProhibited: row.assortment.isDiscountProhibited,
  };
}

/** Spreads a discount over the rows; answers the lines that each of them has become, by its id. */
function spreadDiscount(Positions: readonly CheckPosition[], discount: Decimal): Map<string, CheckLine[]> {
  const check = JSON.stringify({ Positions, Discount: discount.round(2).toNumber() });
  const { Lines, error }: { Lines: CheckLine[]; error?: { message: string } } = JSON.parse(
    discountLib2.calculate(check),
  );
  if (error) throw new Error(error.message);
  return arrayToMapGrouppedBy(Lines, ({ Id }) => Id);
}

/** Deals the codes of pieces out over the lines of a row, each once; that of a keg or a pack is on each part taken from it. */
function dealOut(counter: Counter, quantities: readonly Decimal[]): Counter[] {
  const marks = [...counter.marks];
  return quantities.map((quantity) => {
    if (counter.kind === 'Quantity') return new Quantity(quantity);
    if (counter.kind === 'QuantityWithMark') return new QuantityWithMark(quantity, marks, counter.keg);
    const own = marks.splice(0, quantity.toNumber());
    return new Marks(own, quantity.minus(own.length));
  });
}

function discountRatio(row: Row, priceWithDiscount: Decimal): Decimal {
  if (row.kind === 'OnlineRecalcPosition') return row.discountValue.eq(0) ? ZERO : row.discountRatio;
  return row.price.gt(0) ? maxBig(ZERO, new Decimal(1).minus(priceWithDiscount.div(row.price)).round(8)) : ZERO;
}

const percentDiscount = (ratio: Decimal): Discount =>
  ratio.eq(0) ? ZeroDiscount : { type: 'PERCENT', value: ratio.times(100) };

/** One row is one line, or two where no single price gives its sum. */
function toFinalPositions(row: Row, lines: readonly CheckLine[]): FinalPosition[] {
  const counters = dealOut(
    row.counter,
    lines.map(({ Count }) => new Decimal(Count)),
  );
  return lines.map((line, index) => {
    const priceWithDiscount = new Decimal(line.Price);
    const ratio = discountRatio(row, priceWithDiscount);
    return new FinalPosition({
      id: index === 0 ? row.id : `${row.id}-${index + 1}`,
      assortment: row.assortment,
      counter: counters[index]!,
      price: row.price,
      priceWithDiscount,
      nativeAmount: new Decimal(line.Amount),
      discountRatio: ratio,
      discount: percentDiscount(ratio),
      vat: row.kind === 'OfflinePosition' ? row.item.vat : row.vat,
      pack: row.pack,
      countryFieldsUz: row.countryFieldsUz,
    });
  });
}

/** The receipt that final ones are made of, with the rows of one tax system. */
function restricted(
  receipt: OfflineReceipt | OnlineRecalcReceipt,
  taxSystem: TaxSystem | undefined,
): OfflineReceipt | OnlineRecalcReceipt {
  const isOwn = (row: ReceiptPosition) => row.taxSystem === taxSystem;
  if (receipt.kind === 'OfflineReceipt') return withFields(receipt, { positions: receipt.positions.filter(isOwn) });
  const positions = receipt.positions.filter(isOwn);
  return withFields(receipt, { positions, recalcPositions: receipt.recalcPositions.filter(isOwn) });
}

/** Each final receipt must be paid exactly its own rows; only cash may be more, for the change. */
function refuseWrongPayment(receipt: FinalReceipt): void {
  const { paidSum, prepaidSum, requiredSum } = receipt;
  const change = paidSum.total.minus(requiredSum);
  if (!prepaidSum.total.plus(requiredSum).eq(receipt.amount()) || change.lt(0) || change.gt(paidSum.cash)) {
    throw new PaymentDiffersFromRowsException();
  }
}

type Payment = PaidData & Pick<FinalReceipt, 'electronicCheck' | 'print' | 'receiptExtraInfo' | 'bonusInfo'>;

/** What the rows are on the final receipts, by tax system: asked for before the payment, and once more by it. */
const finalRows = remember((receipt: OfflineReceipt | OnlineRecalcReceipt): ByTaxSystem<readonly FinalPosition[]> => {
  const [whole, discount] =
    receipt.kind === 'OfflineReceipt' ? [receipt.subAmount, receipt.discountAmount()] : [receipt.amount(), ZERO];
  const rowsByTax: ByTaxSystem<readonly Row[]> = receipt.positionsByTax;
  const allRows = [...rowsByTax.values()].flat();
  const sums = rowSums(allRows, whole);
  const lines = spreadDiscount(
    allRows.map((row) => toCheckPosition(row, sums.get(row) ?? ZERO)),
    discount,
  );
  return new Map(
    [...rowsByTax].map(([taxSystem, rows]) => [
      taxSystem,
      rows.flatMap((row) => toFinalPositions(row, lines.get(row.id) ?? [])),
    ]),
  );
});

/** One receipt for each tax system. */
function finalReceipts(
  receipt: OfflineReceipt | OnlineRecalcReceipt,
  { bonusInfo, receiptExtraInfo, print, electronicCheck, ...payment }: Payment,
): FinalReceipt[] {
  const positionsByTax = finalRows(receipt);
  return [...paidDataByTaxSystems({ ...payment, positionsByTax })].map(([taxSystem, paidData], index) => {
    const positions = positionsByTax.get(taxSystem) ?? [];
    const final = new FinalReceipt({
      ...commonFields(receipt),
      positions,
      nativeAmount: sumBy(positions, (position) => position.amount),
      ...paidData,
      taxSystem,
      electronicCheck,
      print,
      // The points belong to the sale, not to each of its receipts.
      ...(index === 0 && { bonusInfo, receiptExtraInfo }),
      originReceipt: restricted(receipt, taxSystem),
    });
    refuseWrongPayment(final);
    return final;
  });
}

/** The final receipts of an offline receipt; `requiredSum` is what is due beside the order's prepayment. */
export function recalcOfflineReceipt(
  receipt: OfflineReceipt,
  paidSum: PaidSum,
  requiredSum: Decimal,
  electronicCheck?: ElectronicCheck,
): FinalReceipt[] {
  return finalReceipts(receipt, {
    paidSum,
    requiredSum,
    prepaidSum: receipt.prepaidSum,
    electronicCheck,
    print: true,
  });
}

/** The final receipts of a recalculated receipt. */
export function onlineRecalcReceiptToFinalReceipts(
  receipt: OnlineRecalcReceipt,
  paidSum: PaidSum,
  requiredSum: Decimal,
  print: boolean,
  electronicCheck?: ElectronicCheck,
): FinalReceipt[] {
  const { bonusProgram: program, bonusValueToEarn: earn, bonusValueToSpend: spend, paidWithBonusPoint } = receipt;
  return finalReceipts(receipt, {
    paidSum,
    requiredSum,
    prepaidSum: new Cash(ZERO),
    print,
    electronicCheck,
    bonusInfo: { program, earn, spend, paidWithBonusPoint },
    // The service tells what a sale would bring: a return takes that back.
    receiptExtraInfo: receipt.isDemand ? receipt.receiptBonusInfo : undefined,
  });
}
