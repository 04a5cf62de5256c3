import type { ServiceCustomerOrder } from '#api/contract.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { saleTxt } from '../texts/sale-txt.ts';

/** By another till: whatever is paid for it here goes back. */
export class OrderSold extends Error {}

/**
 * Brings the prepayment of a customer's order up to date before the rest is paid, and answers what the cashier reads of
 * that. Fails when the order was sold at another till: what was paid for it in advance is spent.
 */
export async function followOrder(
  receipt: Receipt,
  { loadDeferredReceipt }: Pick<ReceiptOperations, 'loadDeferredReceipt'>,
  orderNow: (order: { id: string; name: string }) => Promise<ServiceCustomerOrder | undefined>,
): Promise<string | undefined> {
  if (receipt.kind !== 'OfflineReceipt' || !receipt.customerOrderId || !receipt.orderName) return undefined;
  const order = await orderNow({ id: parseId(receipt.customerOrderId).uuid, name: receipt.orderName });
  if (order?.isSold) throw new OrderSold(saleTxt('sale.order-sold', { name: order.name }));
  const before = toKopecks(receipt.prepaidSum.total);
  if (!order || order.prepaid === before) return undefined;
  const now = kopecks(order.prepaid);
  await loadDeferredReceipt(withFields(receipt, { prepaidSum: new Cash(fromKopecks(now)) }));
  return saleTxt('sale.prepaid-changed', { before: priceInText(before), now: priceInText(now) });
}
