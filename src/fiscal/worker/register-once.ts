import { delay } from '#shared/utils/retry.ts';
import { lastPrinted } from '../complete-reference.ts';
import { DeviceNotFound, FRException, ReceiptStateUnknownException } from '../errors.ts';
import { findReceipt } from '../find-receipt.ts';
import type { MemoryState, ReceiptResult } from '../records.ts';

export interface OneReceipt {
  send(): Promise<ReceiptResult>;
  memory(): Promise<MemoryState>;
  sum: string;
  /** How often to ask a register that fell silent and may still be printing, half a second apart. */
  readings: number;
}

/**
 * Sends a receipt that must stand in the register once. A failure doesn't tell that it doesn't: the answer may be lost,
 * or the paper may have ended after the receipt was registered. The register's memory tells.
 */
export async function registerOnce({ send, memory, sum, readings }: OneReceipt): Promise<ReceiptResult> {
  const before = await memory();
  try {
    return await send();
  } catch (failure) {
    // A register that gave a reason is done.
    const isSilent =
      failure === DeviceNotFound || failure === ReceiptStateUnknownException || !(failure instanceof FRException);
    let state: MemoryState | undefined;
    let found: ReturnType<typeof findReceipt> = 'unclear';
    for (let reading = 1; reading <= (isSilent ? readings : 1) && found !== 'printed'; reading++) {
      if (reading > 1) await delay(500);
      state = await memory().catch(() => undefined);
      found = state ? findReceipt(before, state) : 'unclear';
    }
    if (found === 'absent') throw failure;
    if (found === 'unclear' || !state?.lastReceipt) throw ReceiptStateUnknownException;
    return lastPrinted(state, sum);
  }
}
