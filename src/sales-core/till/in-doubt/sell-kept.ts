import { type Brought, bringAgain } from '#payments/model/brought.ts';
import { $order, $stage, leaveThanks } from '#payments/model/payment.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { ReceiptStore } from '../../desk/receipt-store.ts';
import { addedTo, isShown, takenOutSince } from '../kept-receipt.ts';
import { showWhenFree } from '../show-again.ts';

interface Edges {
  readonly receipt: Pick<ReceiptStore, 'getState' | 'subscribe' | 'inTurn'>;
  /** Takes a kept receipt out of the cashier's hands, but for what came onto it since. */
  letGo(draft: string): Promise<void>;
  /**
   * The kept receipt is about to be shown: nothing of it waits aside any more. `cash`: what counts of the cash given for it.
   * Answers the contact that has waited with it.
   */
  beforeShown(draft: string, cash: Kopecks): Promise<Brought['contact']>;
  openPayment(): Promise<void>;
}

/** A receipt whose money is here already, by card or code, though its customer isn't at the till. */
interface Paid {
  readonly draft: string;
  /** What was paid. */
  readonly sum: number;
  /** The part of it that was given in cash, and lies in the drawer. */
  readonly cash?: Kopecks;
  /** Counts that money for the open payment. */
  pay(): Promise<unknown>;
  /** Tells that the receipt is sold, where it has waited: nobody sees its goods any more. */
  tell(): void;
}

export type SellKept = ReturnType<typeof createSellKept>;

/**
 * Shows a kept receipt once more that is paid by now, and opens its payment, as soon as no other customer is served. Answers
 * whether it has waited for that.
 */
export function createReopening({ receipt, letGo, beforeShown, openPayment }: Edges) {
  return async (draft: string, cash: Kopecks): Promise<boolean> => {
    let hasWaited = false;
    // The next customer's goods may have joined the receipt, or be on their way: they are for that customer to pay.
    do {
      if (addedTo(receipt, draft)) {
        leaveThanks();
        await letGo(draft);
      }
      // The customer has paid for what was taken off the receipt since, too.
      const current = receipt.getState();
      if (current.kind !== 'FinalReceipt' && isShown(receipt, draft) && takenOutSince(current, draft)) {
        await receipt.inTurn((operations) => operations.loadDeferredReceipt(readReceipt(draft)));
      }
      // The cashier may have brought the receipt back himself.
      let contact: Brought['contact'];
      if (!isShown(receipt, draft)) {
        hasWaited = true;
        await showWhenFree(receipt, draft, async () => {
          contact = await beforeShown(draft, cash);
        });
      }
      bringAgain({ cash, contact });
      await openPayment();
    } while (await receipt.inTurn(() => addedTo(receipt, draft)));
    return hasWaited;
  };
}

/** Answers false where the receipt costs something else by now: then it stays open, unpaid. */
export const createSellKept =
  (reopen: ReturnType<typeof createReopening>) =>
  async ({ draft, sum, cash = kopecks(0), pay, tell }: Paid): Promise<boolean> => {
    try {
      const hasWaited = await reopen(draft, cash);
      if ($order.getState()?.sum !== sum) return false;
      await pay();
      if (hasWaited && $stage.getState().kind === 'thanks') tell();
      return true;
    } finally {
      leaveThanks();
    }
  };
