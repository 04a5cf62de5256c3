import { backendDateFormat } from '#shared/utils/dates.ts';
import type { FiscalReference, LastReceipt, MemoryState, ReceiptResult } from './records.ts';

/** Where a register doesn't tell them, the receipt's own sum and this moment serve. */
export function completeReference(receipt: LastReceipt, sum: string): FiscalReference {
  return {
    ...receipt,
    fiscalDateTime: receipt.fiscalDateTime ?? backendDateFormat(new Date()),
    sum: receipt.sum ?? sum,
  };
}

/** The answer to a receipt that stands last in the register's memory. */
export const lastPrinted = ({ lastReceipt, fiscalParams }: MemoryState, sum: string): ReceiptResult => ({
  lastdoc: completeReference(lastReceipt!, sum),
  fiscalParams,
});
