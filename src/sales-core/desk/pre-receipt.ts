import type { PreReceipt } from '#fiscal/records.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { nameWithPack, toReceiptRow, toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { formatPrice } from '#shared/format/price.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { dueOf } from '../till/payment-order.ts';
import { pricedRows } from '../till/price-obstacle.ts';
import type { FrDriverManager } from '../till/register/fr-driver-manager.ts';

const toLine = (name: string, quantity: number, amount: number) => ({
  name,
  quantity: formatQuantity(quantity),
  priceWithDiscount: formatPrice(quantity > 0 ? amount / quantity : 0),
  amount: formatPrice(amount),
});

/** The rows as they will be sold, less what was paid in advance: together they give what is due. */
export function toPreReceipt(receipt: Receipt): PreReceipt {
  const rows = receipt.kind === 'OnlineReceipt' ? toReceiptRows(receipt) : pricedRows(receipt).map(toReceiptRow);
  const due = dueOf(receipt);
  const prepaid = due - toKopecks(receipt.amount());
  return {
    positions: [
      ...rows.map((row) => toLine(nameWithPack(row), row.quantity, row.amount)),
      ...(prepaid === 0 ? [] : [toLine(salePageTxt('totals.prepaid'), 1, prepaid)]),
    ],
    amount: formatPrice(due),
  };
}

/** Shows the customer on paper what he will have to pay. */
export const printPreReceipt = (receipt: Receipt, { send }: Pick<FrDriverManager, 'send'>): Promise<void> =>
  send('printPreReceipt', { preReceipt: toPreReceipt(receipt), cashier: { name: formatCashierName(receipt.cashier) } });
