/*
 * Brings sales, returns, corrections and expenses to one shape that registers print from.
 * Positions become lines, the total is summed from the lines, and money is held in whole kopecks.
 * The kind of receipt and the tax system are settled on the way, so a receipt that doesn't fit
 * fails here, before anything is sent to a device.
 */
import { type Kopecks, toKopecks } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { UnregisteredTaxationTypeException } from '../../errors.ts';
import type { ExpenseReceipt } from '../../operations.ts';
import type { CorrectionRecord, FiscalReceiptRecord } from '../../records.ts';
import { type DocumentLine, expenseLine, positionLines } from './lines.ts';

/** A fiscal receipt as every register prints it. */
export interface ReceiptDocument {
  title: string;
  /** The money of a sale comes into the drawer, that of the others leaves it. */
  type: 'sale' | 'return' | 'expense';
  cashier: string;
  taxationType: FiscalTaxationType;
  lines: DocumentLine[];
  /**
   * The sum of the lines, not of the payments.
   */
  total: Kopecks;
  cash: Kopecks;
  nonCash: Kopecks;
  prepaid: Kopecks;
  /**
   * The record that the document was made from, for the buyer or the correction's details; an
   * expense has none.
   */
  receipt?: FiscalReceiptRecord | CorrectionRecord;
  comment?: string;
}

/** How it is paid, in the order of the receipt. One without money counts as paid in cash. */
export function paymentWays(document: ReceiptDocument): readonly ('prepaid' | 'nonCash' | 'cash')[] {
  // With 3000 prepaid, nothing by card and 7000 in cash the ways are prepaid and cash.
  const ways = (['prepaid', 'nonCash', 'cash'] as const).filter((way) => document[way] > 0);
  return ways.length > 0 ? ways : ['cash'];
}

/**
 * To a register a prepayment is a plain sale and its withdrawal a return; here only the title
 * tells them apart.
 */
const KINDS: Record<FiscalReceiptRecord['receiptType'], [type: ReceiptDocument['type'], title: string]> = {
  Sale: ['sale', 'ПРИХОД'],
  SaleReturn: ['return', 'ВОЗВРАТ ПРИХОДА'],
  PrepaymentDeposit: ['sale', 'ПРИХОД. ПРЕДОПЛАТА'],
  PrepaymentWithdrawal: ['return', 'ВОЗВРАТ ПРЕДОПЛАТЫ'],
  FullPrepaymentDeposit: ['sale', 'ПРИХОД. ПРЕДОПЛАТА 100%'],
  FullPrepaymentWithdrawal: ['return', 'ВОЗВРАТ ПРЕДОПЛАТЫ 100%'],
};

const sumOf = (lines: DocumentLine[]) => lines.reduce((total, { sum }) => total + sum, 0) as Kopecks;

/** Refuses what the register is known not to have; one that told nothing is left to judge for itself. */
function taxationTypeOf(asked: FiscalTaxationType | undefined, registered: FiscalTaxationType[]): FiscalTaxationType {
  // Without a choice the first registered system serves; with neither the document is refused.
  const taxationType = asked ?? registered[0];
  if (!taxationType || (registered.length > 0 && !registered.includes(taxationType))) {
    throw UnregisteredTaxationTypeException;
  }
  return taxationType;
}

export function receiptDocument(
  receipt: FiscalReceiptRecord | CorrectionRecord,
  registered: FiscalTaxationType[],
): ReceiptDocument {
  const { receiptType, payment, prepaid = 0 } = receipt;
  // Only own keys count, so a name that any object inherits, such as "toString", isn't taken for a
  // kind.
  if (!Object.hasOwn(KINDS, receiptType)) throw new Error(`Неизвестный тип чека ${receiptType}`);
  const [type, title] = KINDS[receiptType];
  // One position may give several lines.
  const lines = receipt.positions.flatMap((position) => positionLines(position, receiptType));
  return {
    title: 'correction' in receipt ? `КОРРЕКЦИЯ. ${title}` : title,
    type,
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
  const lines = receiptItems.map(expenseLine);
  const total = sumOf(lines);
  // An expense is paid in cash in full: a total of 15000 kopecks is also its cash. A comment of
  // mere spaces counts as none.
  return {
    title: 'РАСХОД',
    type: 'expense',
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
