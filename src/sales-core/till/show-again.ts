import { cashToGive, type PaymentStage, unfinishedOf } from '#payments/model/contract.ts';
import { $stage } from '#payments/model/payment.ts';
import { withFields } from '#receipt/produce.ts';
import { isSameReceipt, keyOf, keyOfDraft } from '#receipt/same-receipt.ts';
import type { OpenReceipt } from '#receipt/stored-receipt.ts';
import { delay } from '#shared/utils/retry.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';

/** Milliseconds in which a customer may still be waiting while the workstation starts again, or come back. */
export const RECENT = 15 * 60_000;

/** Milliseconds in which the cashier reads how much cash the customer gets, and counts it. */
const COUNTING = 10_000;

type Shown = Pick<ReceiptStore, 'getState' | 'subscribe' | 'inTurn'>;

const isEmpty = ({ getState }: Pick<Shown, 'getState'>) => getState().positions.length === 0;

/** Shows this kept receipt again, unless the cashier has begun another; answers whether it is there now. */
export function showAgain(receipt: Shown, kept: OpenReceipt): Promise<boolean> {
  // Whose goods come back the cashier has said before the payment.
  const shown = kept.kind === 'OfflineReceipt' && kept.isSaleFound ? withFields(kept, { isSaleTold: true }) : kept;
  return receipt.inTurn(async (operations) => {
    if (!isEmpty(receipt)) return false;
    await operations.reset(true);
    await operations.loadDeferredReceipt(shown);
    return true;
  });
}

/** Settles when no customer is served but the one whose kept receipt this is. */
export function untilFree(receipt: Pick<Shown, 'getState' | 'subscribe'>, draft?: string): Promise<void> {
  const kept = draft === undefined ? undefined : keyOfDraft(draft);
  return new Promise((resolve) => {
    const look = () => {
      const stage = $stage.getState();
      if (unfinishedOf(stage) || stage.kind === 'running') return;
      const isServing = stage.kind === 'choosing' || !isEmpty(receipt);
      if (isServing && !(kept && isSameReceipt(kept, keyOf(receipt.getState())))) return;
      stopReceipt();
      stopStage();
      resolve();
    };
    const stopReceipt = receipt.subscribe(look);
    const stopStage = $stage.updates.watch(look);
    look();
  });
}

/** Settles when the cashier has had time to count the customer's cash, where there is any. */
export async function untilCounted(): Promise<void> {
  const stage = $stage.getState();
  if (stage.kind === 'thanks' && cashToGive(stage) > 0) await delay(COUNTING);
}

/** Settles when nobody is served, and the last customer has got his cash. */
export async function untilIdle(receipt: Shown): Promise<void> {
  let stage: PaymentStage;
  do {
    await untilFree(receipt);
    stage = $stage.getState();
    await untilCounted();
  } while (stage !== $stage.getState());
}
