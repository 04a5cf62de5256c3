import { Decimal } from '#shared/domain/decimal.ts';
import { isMilkWithWeight, isOnTapBeer } from '#shared/domain/goods.ts';
import { type Kopecks, toKopecks, toUnits } from '#shared/domain/money.ts';
import {
  DEFAULT_UOM,
  type FiscalReceiptType,
  isFullPrepaymentReceiptType,
  isPrepaymentReceiptType,
  positionDataByReceiptType,
} from '#shared/domain/receipt-rules.ts';
import type { ExpenseReceipt } from '../../operations.ts';
import type { FiscalPaymentItemType, ReceiptMark, ReceiptPosition, Vat } from '../../records.ts';
import { shareQuantity } from './mark-quantities.ts';

export interface DocumentLine {
  name: string;
  quantity: Decimal;
  uom: string;
  /** The price of one unit, in currency units. */
  price: Decimal;
  /** What this receipt takes or gives for the line: the advance, not the value, of a partial prepayment. */
  sum: Kopecks;
  /** Whether the goods are handed over now, or paid before, in part or in full. */
  settlement: 'full' | 'prepayment' | 'full-prepayment';
  kind: FiscalPaymentItemType;
  /** A number is the rate in percent of a country other than Russia. */
  vat: Vat | number;
  /** Also true of marked goods without a real code. */
  isMarked: boolean;
  /** The one code that the line stands for. */
  mark?: ReceiptMark;
  /** What else a register may print of a position; an expense has none. */
  position?: ReceiptPosition;
}

/** What the receipt names as the price: a partial prepayment takes less than the value of the goods. */
export const chargedPrice = ({ settlement, sum, price }: DocumentLine): number =>
  settlement === 'prepayment' ? toUnits(sum) : price.toNumber();

/** The code of a marked position sold without a real one. */
const PLACEHOLDER_MARK = '0';

/** The lines of a position: one for each code, one for what is left, together as much as the position. */
export function positionLines(position: ReceiptPosition, receiptType: FiscalReceiptType): DocumentLine[] {
  const whole = wholeLine(position, receiptType);
  const marks = (position.marks?.marks ?? []).filter(({ value }) => value !== PLACEHOLDER_MARK);
  // A prepayment is one unit at the price of the whole position: a line for each code would multiply it.
  if (marks.length === 0 || isPrepaymentReceiptType(receiptType)) return [whole];

  const { quantity, price } = whole;
  const part = (quantity: Decimal, mark?: ReceiptMark): DocumentLine => ({
    ...whole,
    quantity,
    sum: toKopecks(price.times(quantity)),
    mark,
  });
  const quantities =
    takenFromPacks(position, quantity) ??
    (isSharedByCodes(position) || quantity.lt(marks.length)
      ? shareQuantity(quantity, price, marks.length)
      : marks.map(() => new Decimal(1)));
  const rest = quantities.reduce((left, taken) => left.minus(taken), quantity);
  return [...marks.map((mark, index) => part(quantities[index]!, mark)), ...(rest.gt(0) ? [part(rest)] : [])];
}

/** Whole packs, and what is left from the last one; nothing where the packs don't fit the quantity. */
function takenFromPacks({ marks, packSize }: ReceiptPosition, quantity: Decimal): Decimal[] | undefined {
  const others = (marks?.marks.length ?? 0) - 1;
  if (packSize == null || others < 1) return undefined;
  const last = quantity.minus(new Decimal(packSize).times(others));
  if (last.lte(0) || last.gt(packSize)) return undefined;
  return [...Array.from({ length: others }, () => new Decimal(packSize)), last];
}

/** Where a code stands for an amount of goods, not for one piece. */
function isSharedByCodes({ marks, packagingType, uom, packSize }: ReceiptPosition): boolean {
  const markType = marks?.markType;
  return isOnTapBeer(markType, packagingType) || isMilkWithWeight(markType, packagingType, uom) || packSize != null;
}

function wholeLine(position: ReceiptPosition, receiptType: FiscalReceiptType): DocumentLine {
  const { name, ...data } = positionDataByReceiptType(position, receiptType);
  const price = new Decimal(data.price);
  const quantity = new Decimal(data.quantity);
  return {
    name,
    quantity,
    uom: position.uom || DEFAULT_UOM,
    price,
    sum: toKopecks(data.prepayment ?? price.times(quantity)),
    settlement: settlementOf(receiptType, data.prepayment !== undefined && price.eq(data.prepayment)),
    kind: position.paymentItemType,
    vat: position.vat ?? position.positionDetails?.vatPercent ?? 'NoVat',
    isMarked: (position.marks?.marks.length ?? 0) > 0,
    position,
  };
}

function settlementOf(receiptType: FiscalReceiptType, isPaidInFull: boolean): DocumentLine['settlement'] {
  if (!isPrepaymentReceiptType(receiptType)) return 'full';
  return isPaidInFull || isFullPrepaymentReceiptType(receiptType) ? 'full-prepayment' : 'prepayment';
}

type ExpenseItem = ExpenseReceipt['receiptItems'][number];

const EXPENSE_KINDS: Record<ExpenseItem['type'], FiscalPaymentItemType> = {
  товар: 'commodity',
  услуга: 'service',
  работа: 'job',
};

export function expenseLine({ name, quantity, price, uom, type }: ExpenseItem): DocumentLine {
  const kind = EXPENSE_KINDS[type];
  if (!kind) throw new Error(`Неизвестный тип позиции расхода ${type}`);
  const units = price.div(100);
  const sum = toKopecks(units.times(quantity));
  return { name, quantity, uom, price: units, sum, settlement: 'full', kind, vat: 'NoVat', isMarked: false };
}
