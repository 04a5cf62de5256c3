/*
 * Turns a deferred receipt into what its page shows: `toEntry` makes the line in the list,
 * `toReceiptView` the opened receipt. Both parse the stored receipt text themselves and return
 * ready strings, so the view does no reckoning of its own.
 */
import { format } from 'date-fns';
import { dueOf } from '#receipt/receipts.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import type { DeferredReceiptState } from '#screens/documents/deferred-receipts/index.ts';
import { nameWithPack, toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { formatDiscount, priceInText } from '#shared/format/price.ts';
import type { DeferredReceipt } from '../../desk/deferred-receipt-manager.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';

/**
 * Taken from the `ready` state of the page, so a change of the view's contract shows up here as a
 * type error.
 */
type ReceiptView = Extract<DeferredReceiptState, { status: 'ready' }>['receipt'];

/** What the cashier has noted tells one table from another: it comes first. */
export const toEntry = ({ id, at, title, sum, cash, atTerminal, receipt }: DeferredReceipt) => ({
  id,
  time: format(at, 'HH:mm'),
  title: [readReceipt(receipt).description, title].filter(Boolean).join(' · '),
  amount: priceInText(sum),
  taken: cash ? priceInText(cash) : undefined,
  atTerminal,
});

/** The stored receipt as the page shows it. */
export function toReceiptView({ id, receipt: text }: DeferredReceipt): ReceiptView {
  const receipt = readReceipt(text);
  const due = dueOf(receipt);
  // What isn't due any more counts as prepaid: a total of 100000 kopecks with 70000 due gives
  // 30000.
  const prepaid = toKopecks(receipt.amount()) - due;
  // The difference between the amounts before and after discounts; a zero is shown as no text, as
  // with the prepaid part.
  const discount = toKopecks(receipt.subAmount.minus(receipt.amount()));
  return {
    id,
    positions: toReceiptRows(receipt).map((row) => ({
      image: row.assortment.image?.miniature,
      name: nameWithPack(row),
      quantity: formatQuantity(row.quantity),
      price: priceInText(row.price),
      discount: row.discount ? formatDiscount(row.discount) : '',
      amount: priceInText(row.amount),
    })),
    discount: discount === 0 ? '' : priceInText(discount),
    prepaid: prepaid === 0 ? '' : priceInText(prepaid),
    amount: priceInText(due),
    note: receipt.kind === 'OnlineReceipt' ? salePageTxt('next.discount-later') : undefined,
  };
}
