import { lastPrinted } from '../complete-reference.ts';
import { ReceiptStateUnknownException } from '../errors.ts';
import { findReceipt } from '../find-receipt.ts';
import type { MemoryState, ReceiptResult } from '../records.ts';

export interface OneReceipt {
  send(): Promise<ReceiptResult>;
  memory(): Promise<MemoryState>;
  sum: string;
}

/**
 * Sends a receipt that must stand in the register once. A failure doesn't tell that it doesn't: the answer may be lost,
 * or the paper may have ended after the receipt was registered. The register's memory tells; of a register that fell
 * silent it may tell more a while later (`mayBePrinting`).
 */
export async function registerOnce({ send, memory, sum }: OneReceipt): Promise<ReceiptResult> {
  const before = await memory();
  try {
    return await send();
  } catch (failure) {
    const state = await memory().catch(() => undefined);
    const found = state ? findReceipt(before, state) : 'unclear';
    if (found === 'absent') throw failure;
    if (found === 'unclear' || !state?.lastReceipt) throw ReceiptStateUnknownException;
    return lastPrinted(state, sum);
  }
}
