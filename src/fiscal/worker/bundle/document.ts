/*
 * Turns receipts, corrections and expenses into one printable shape, so that the code behind a
 * register needs no rules about kinds of receipts. Both builders make the lines first, each with
 * its own sum in kopecks, then add these sums up and settle the taxation type against the
 * register's list. They share no state, and an unregistered taxation type throws before there is a
 * document to print.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { type Kopecks, toKopecks } from '#shared/domain/money.ts';
import { DEFAULT_UOM, positionDataByReceiptType } from '#shared/domain/receipt-rules.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { UnregisteredTaxationTypeException } from '../../errors.ts';
import type { ExpenseReceipt } from '../../operations.ts';
import type { CorrectionRecord, FiscalReceiptRecord, ReceiptPosition } from '../../records.ts';

export interface DocumentLine {
  name: string;
  quantity: Decimal;
  uom: string;
  /** The price of one unit, in currency units. */
  price: Decimal;
  /** What this receipt takes or gives for the line: the advance, not the value, of a partial prepayment. */
  sum: Kopecks;
  /** What else a register may print of a position; an expense has none. */
  position?: ReceiptPosition;
}

/** A fiscal receipt as every register prints it. */
export interface ReceiptDocument {
  title: string;
  /** Whether money comes into the drawer or leaves it. */
  money: 'in' | 'out';
  cashier: string;
  taxationType: FiscalTaxationType;
  lines: DocumentLine[];
  /**
   * Added up from the lines, independently of the payment fields below.
   */
  total: Kopecks;
  cash: Kopecks;
  nonCash: Kopecks;
  prepaid: Kopecks;
  receipt?: FiscalReceiptRecord | CorrectionRecord;
  comment?: string;
}

const TITLES = {
  Sale: 'ПРИХОД',
  SaleReturn: 'ВОЗВРАТ ПРИХОДА',
  PrepaymentDeposit: 'ПРИХОД. ПРЕДОПЛАТА',
  PrepaymentWithdrawal: 'ВОЗВРАТ ПРЕДОПЛАТЫ',
  FullPrepaymentDeposit: 'ПРИХОД. ПРЕДОПЛАТА 100%',
  FullPrepaymentWithdrawal: 'ВОЗВРАТ ПРЕДОПЛАТЫ 100%',
} as const satisfies Record<FiscalReceiptRecord['receiptType'], string>;

/**
 * No lines give 0. The cast restores the type, which plain addition loses.
 */
const sumOf = (lines: DocumentLine[]) => lines.reduce((total, { sum }) => total + sum, 0) as Kopecks;

/**
 * Without a wish the first registered type counts. An empty list therefore throws, and so does a
 * wish outside the list.
 */
function taxationTypeOf(asked: FiscalTaxationType | undefined, registered: FiscalTaxationType[]): FiscalTaxationType {
  const taxationType = asked ?? registered[0];
  if (!taxationType || !registered.includes(taxationType)) throw UnregisteredTaxationTypeException;
  return taxationType;
}

export function receiptDocument(
  receipt: FiscalReceiptRecord | CorrectionRecord,
  registered: FiscalTaxationType[],
): ReceiptDocument {
  const { receiptType, payment, prepaid = 0 } = receipt;
  const lines = receipt.positions.map((position): DocumentLine => {
    const data = positionDataByReceiptType(position, receiptType);
    const price = new Decimal(data.price);
    const quantity = new Decimal(data.quantity);
    // An advance takes the place of the product: price 100 and quantity 2 give 20000 kopecks, but
    // with a prepayment of 50 the sum is 5000. An advance of 0 also stands, since `??` passes over
    // only null and undefined.
    return {
      name: data.name,
      quantity,
      uom: position.uom || DEFAULT_UOM,
      price,
      sum: toKopecks(data.prepayment ?? price.times(quantity)),
      position,
    };
  });
  // The mere presence of the key `correction` changes the title; the direction of the money still
  // follows `receiptType`. `Sale` and both deposits bring money in, the return and both
  // withdrawals take it out.
  return {
    title: 'correction' in receipt ? `КОРРЕКЦИЯ. ${TITLES[receiptType]}` : TITLES[receiptType],
    money: receiptType === 'Sale' || receiptType.endsWith('Deposit') ? 'in' : 'out',
    cashier: receipt.cashier.name,
    taxationType: taxationTypeOf(receipt.taxationType, registered),
    lines,
    total: sumOf(lines),
    cash: toKopecks(payment.cash ?? 0),
    nonCash: toKopecks(payment.nonCash ?? 0),
    prepaid: toKopecks(prepaid),
    receipt,
    comment: receipt.receiptExtraInfo,
  };
}

export function expenseDocument(
  { receiptItems, comment }: ExpenseReceipt,
  cashier: string,
  taxationType: FiscalTaxationType | undefined,
  registered: FiscalTaxationType[],
): ReceiptDocument {
  const lines = receiptItems.map((item): DocumentLine => {
    // The item's price is in kopecks and has to become currency units first: 1250 turns into 12.5,
    // and two pieces give 2500 kopecks. The new price stands after the spread, or the item's own
    // would win.
    const price = item.price.div(100);
    return { ...item, price, sum: toKopecks(price.times(item.quantity)) };
  });
  const total = sumOf(lines);
  // An expense counts as paid wholly in cash, and a comment of blanks alone is dropped.
  return {
    title: 'РАСХОД',
    money: 'out',
    cashier,
    taxationType: taxationTypeOf(taxationType, registered),
    lines,
    total,
    cash: total,
    nonCash: 0 as Kopecks,
    prepaid: 0 as Kopecks,
    comment: comment?.trim() || undefined,
  };
}
