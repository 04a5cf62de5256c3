/*
 * Tries the current receipt on the fiscal register without printing it: it builds the final
 * receipts as if the whole due were paid in cash, and has each record checked in turn. The first
 * failure ends the search and becomes the text for the cashier; undefined means that nothing
 * stands in the way.
 */
import type { FiscalReceiptRecord } from '#fiscal/records.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { dueOf, type Receipt } from '#receipt/receipts.ts';
import { fromKopecks } from '#shared/domain/money.ts';
import type { Place } from '../place.ts';
import { adviceOnClassCodes } from './class-codes.ts';
import type { SendToRegister } from './fr-driver-manager.ts';
import { toReceiptRecord } from './receipt-record.ts';

interface Register {
  readonly send: SendToRegister;
  /** What the cashier reads of a failure. */
  explain(failure: unknown): string;
}

/** Why the fiscal register can't print the current receipt, to be known before anybody pays. */
export async function findPrintObstacle(
  { createFinalReceipts }: Pick<ReceiptOperations, 'createFinalReceipts'>,
  current: Receipt,
  place: Place | undefined,
  register: Register,
): Promise<string | undefined> {
  if (!place?.hasRegister) return undefined;
  const due = fromKopecks(dueOf(current));
  // Declared outside the try, so that the catch knows which record was refused; it is still
  // undefined if building the first one threw.
  let rec: FiscalReceiptRecord | undefined;
  try {
    for (const final of createFinalReceipts(new Cash(due), due, true)) {
      rec = toReceiptRecord(final, place.name, place.seller);
      await register.send('checkReceipt', { rec });
    }
  } catch (failure) {
    // Advice on class codes goes first; without a record, or for another kind of failure, the
    // general explanation takes its place.
    return (rec && adviceOnClassCodes(rec, failure)) ?? register.explain(failure);
  }
}
