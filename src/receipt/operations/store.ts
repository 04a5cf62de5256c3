import { freeze } from 'immer';
import { withinLimit } from '../discount-limit.ts';
import type { ReceiptHost } from '../host.ts';
import type { FinalReceipt, OfflineReceipt, OnlineRecalcReceipt, OnlineReceipt, Receipt } from '../receipts.ts';
import { withId } from '../same-receipt.ts';

interface Matcher<T> {
  offline?(receipt: OfflineReceipt): T;
  online?(receipt: OnlineReceipt): T;
  recalc?(receipt: OnlineRecalcReceipt): T;
  final?(receipt: FinalReceipt): T;
}

/** Gives the receipt to the handler of its kind; a kind without one is refused. */
export function matchReceipt(receipt: Receipt): <T>(matcher: Matcher<T>) => T {
  return (matcher) => {
    if (receipt.kind === 'OfflineReceipt' && matcher.offline) return matcher.offline(receipt);
    if (receipt.kind === 'OnlineReceipt' && matcher.online) return matcher.online(receipt);
    if (receipt.kind === 'OnlineRecalcReceipt' && matcher.recalc) return matcher.recalc(receipt);
    if (receipt.kind === 'FinalReceipt' && matcher.final) return matcher.final(receipt);
    throw new Error(`${receipt.kind} doesn't extends Receipt`);
  };
}

/** Makes the receipt the current one and shows it to the customer. */
export async function storeReceipt(host: ReceiptHost, next: Receipt): Promise<void> {
  const receipt = withId(next.kind === 'OfflineReceipt' ? withinLimit(host, next) : next);
  const stored = host.setState(freeze(receipt, true));
  host.display.setReceipt(receipt);
  await stored;
}
