import {
  $order,
  $stage,
  closePayment,
  forgetBuyer,
  forgetChange,
  goodsJudged,
  openPayment,
} from '#payments/model/payment.ts';
import { dueOf } from '#receipt/receipts.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { isOrderOutdated } from './payment-order.ts';
import type { ShiftManager } from './shift/shift-manager.ts';

interface Edges {
  /** Why some of the goods can't be paid for now. */
  adviceOnGoods(): string | undefined;
  /** The receipt has gone: so do the messages about it. */
  forgetMessages(): void;
  /** The receipt has left the cashier's hands unpaid. */
  forgetCustomer(): void;
}

/** Whether a receipt that has changed behind "thanks" is the next customer's: of the last one a `rest` may be still to be paid. */
function isNext(current: ReturnType<ReceiptStore['getState']>, rest: number | undefined): boolean {
  return rest === undefined ? current.positions.length > 0 || !current.isDemand : dueOf(current) !== rest;
}

/** Whatever changes the receipt changes its payment, too: that closes, hears of the goods, or begins anew. */
export function followReceipt(receipt: Pick<ReceiptStore, 'getState' | 'subscribe'>, edges: Edges): void {
  let wasEmpty = true;
  receipt.subscribe(() => {
    const current = receipt.getState();
    const stage = $stage.getState();
    const { kind } = stage;
    const isOver =
      (stage.kind === 'thanks' && isNext(current, stage.rest)) ||
      (kind === 'choosing' && isOrderOutdated($order.getState(), current));
    if (isOver) closePayment();
    // A check may end while the customer looks for his money.
    if ($stage.getState().kind === 'choosing') goodsJudged(edges.adviceOnGoods());
    const isNowEmpty = current.positions.length === 0;
    if (isNowEmpty) (kind === 'running' ? forgetBuyer : edges.forgetCustomer)();
    if (isNowEmpty && !wasEmpty) {
      edges.forgetMessages();
      if (kind !== 'running') forgetChange();
    }
    wasEmpty = isNowEmpty;
  });
}

/** A return that was refused for want of cash may be paid out once the drawer has more. */
export function followDrawer({ store }: Pick<ShiftManager, 'store'>): void {
  store.$state
    .map(({ drawer }) => drawer)
    .updates.watch(() => {
      const order = $order.getState();
      const stage = $stage.getState();
      if (order && !order.isDemand && stage.kind === 'choosing' && stage.advice) openPayment(order);
    });
}
