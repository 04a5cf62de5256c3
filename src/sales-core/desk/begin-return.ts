import { $stage } from '#payments/model/payment.ts';
import { orderOf, returnedSaleOf, withoutFoundSale } from '#receipt/receipts.ts';
import { askCashier } from '../ask-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { SaleDesk } from './sale-desk.ts';

type Desk = Pick<SaleDesk, 'receipt' | 'putAside'>;
type ReturnDesk = Desk & Pick<SaleDesk, 'editor' | 'checkout'>;

/**
 * Sells again, for whoever chooses so in the menu. What a return holds is never sold to the next customer: a cashier who was
 * on another page only comes back to it.
 */
export async function beginSale({ receipt, putAside }: Desk, isBack = false): Promise<void> {
  const { isDemand, positions } = receipt.getState();
  if (isDemand || receipt.isHeld() || $stage.getState().kind === 'running') return;
  if (positions.length > 0) {
    if (isBack) return;
    const isPutAside = await askCashier({
      title: salePageTxt('receipt.unfinished-return'),
      text: salePageTxt('sale.return-open-text'),
      yes: salePageTxt('sale.put-aside'),
      no: salePageTxt('sale.go-on-returning'),
      usual: 'yes',
    });
    return isPutAside ? putAside() : undefined;
  }
  await receipt.inTurn((operations) => operations.reset(true));
}

/**
 * Makes the open return a sale: what the cashier has scanned are goods to sell. What he has taken from a past sale is none,
 * and what may have been given back already waits.
 */
export async function sellAgain({ receipt, putAside, editor, checkout }: ReturnDesk): Promise<void> {
  const isBegun = (await checkout.prepareLeaving()) === undefined;
  if (isBegun) return putAside();
  if (!returnedSaleOf(withoutFoundSale(receipt.getState()))) return editor.turn(true);
  await receipt.inTurn((operations) => operations.reset(true));
}

/**
 * Begins a return. What the open receipt holds may be what comes back, or another customer's unpaid goods. An order, and what
 * a card may have paid, waits for its sale: nothing of it comes back before that.
 */
export async function beginReturn({ receipt, putAside, editor, checkout }: ReturnDesk): Promise<void> {
  const current = receipt.getState();
  const { isDemand, positions } = current;
  if (!isDemand) return;
  // The first scan may follow at once: an empty receipt turns before it.
  if (positions.length > 0 && !orderOf(current) && (await checkout.prepareLeaving())) {
    const isPutAside = await askCashier({
      title: salePageTxt('return.receipt-open'),
      text: salePageTxt('return.receipt-open-text', { count: positions.length }),
      yes: salePageTxt('return.put-aside'),
      no: salePageTxt('return.these'),
      usual: 'yes',
    });
    if (isPutAside === undefined) return;
    if (!isPutAside) return editor.turn(false);
  }
  await putAside((operations) => operations.reset(false));
}
