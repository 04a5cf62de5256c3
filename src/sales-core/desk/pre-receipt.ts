import type { PreReceipt } from '#fiscal/records.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { nameWithPack, toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { formatPrice } from '#shared/format/price.ts';
import type { FrDriverManager } from '../till/register/fr-driver-manager.ts';

function toPreReceipt(receipt: Receipt): PreReceipt {
  return {
    positions: toReceiptRows(receipt).map((row) => ({
      name: nameWithPack(row),
      quantity: formatQuantity(row.quantity),
      priceWithDiscount: formatPrice(row.quantity > 0 ? row.amount / row.quantity : 0),
      amount: formatPrice(row.amount),
    })),
    amount: formatPrice(toKopecks(receipt.amount())),
  };
}

/** Shows the customer on paper what he will have to pay. */
export const printPreReceipt = (receipt: Receipt, { send }: Pick<FrDriverManager, 'send'>): Promise<void> =>
  send('printPreReceipt', {
    preReceipt: toPreReceipt(receipt),
    cashier: { name: formatCashierName(receipt.cashier) },
  });
