import type { PreReceipt } from '#fiscal/records.ts';
import { agreedPoints } from '#receipt/operations/counterparty.ts';
import { dueOf, type Receipt } from '#receipt/receipts.ts';
import { legacyReceiptTxt } from '#receipt/texts.ts';
import { nameWithPack, toReceiptRow, toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { formatPrice } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { pricedRows } from '../till/price-obstacle.ts';
import type { FrDriverManager } from '../till/register/fr-driver-manager.ts';
import type { SaleContext } from './receipt-store.ts';

const toLine = (name: string, quantity: number, amount: number, price = quantity > 0 ? amount / quantity : 0) => ({
  name,
  quantity: formatQuantity(quantity),
  priceWithDiscount: formatPrice(price),
  amount: formatPrice(amount),
});

/** The rows as they will be sold, less what was paid in advance: together they give what is due. */
export function toPreReceipt(receipt: Receipt): PreReceipt {
  const rows = receipt.kind === 'OnlineReceipt' ? toReceiptRows(receipt) : pricedRows(receipt).map(toReceiptRow);
  const due = dueOf(receipt);
  const prepaid = due - toKopecks(receipt.amount());
  return {
    positions: [
      // A small weight's rounded sum would tell another price than the shelf.
      ...rows.map((row) => toLine(nameWithPack(row), row.quantity, row.amount, row.discount ? undefined : row.price)),
      ...(prepaid === 0 ? [] : [toLine(salePageTxt('totals.prepaid'), 1, prepaid)]),
    ],
    amount: [
      formatPrice(due),
      ...(receipt.kind === 'OnlineReceipt' ? [salePageTxt('next.discount-later')] : []),
      // On several tables lie papers like this.
      [legacyReceiptTxt('receipt-options-menu.precheck-label'), receipt.description].filter(Boolean).join(': '),
    ].join('\n'),
  };
}

/** A buyer whose discounts the service reckons will pay less: it is asked now. */
async function reckoned(receipt: Receipt, { demandManager }: Pick<SaleContext, 'demandManager'>): Promise<Receipt> {
  if (receipt.kind !== 'OnlineReceipt' || !receipt.isDemand) return receipt;
  try {
    return await demandManager.recalcOnlineReceipt(receipt, ...agreedPoints(receipt));
  } catch (failure) {
    logger.error('Предчек без скидок покупателя', failure);
    return receipt;
  }
}

/** Shows the customer on paper what he will have to pay, or that his discounts are still to come. */
export async function printPreReceipt(
  receipt: Receipt,
  context: Pick<SaleContext, 'demandManager'>,
  { send }: Pick<FrDriverManager, 'send'>,
): Promise<void> {
  const preReceipt = toPreReceipt(await reckoned(receipt, context));
  await send('printPreReceipt', { preReceipt, cashier: { name: formatCashierName(receipt.cashier) } });
}
