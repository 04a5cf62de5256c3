import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import type { AskCashier, Question } from '../ask-cashier.ts';
import type { orderNow } from '../desk/service-orders.ts';
import { saleTxt } from '../texts/sale-txt.ts';

/** By another till, or there is none any more: whatever is paid for it here goes back. */
export class OrderSold extends Error {}

const toQuestion = (name: string): Question => ({
  title: saleTxt('sale.order-gone', { name }),
  text: saleTxt('sale.order-gone-text'),
  yes: saleTxt('sale.order-gone-yes'),
  no: saleTxt('sale.order-gone-no'),
  usual: 'no',
  mustBeAnswered: true,
});

type Edges = { orderNow: typeof orderNow; askCashier: AskCashier };

/**
 * Brings the prepayment of a customer's order up to date before the rest is paid, and answers what the cashier reads of
 * that. Fails when the order was sold at another till: what was paid for it in advance is spent. Whether one that the service
 * doesn't find was deleted, the cashier finds out.
 */
export async function followOrder(
  receipt: Receipt,
  { loadDeferredReceipt }: Pick<ReceiptOperations, 'loadDeferredReceipt'>,
  { orderNow, askCashier }: Edges,
): Promise<string | undefined> {
  if (receipt.kind !== 'OfflineReceipt' || !receipt.customerOrderId || !receipt.orderName) return undefined;
  const { orderName: name } = receipt;
  const order = await orderNow({ id: parseId(receipt.customerOrderId).uuid, name });
  if (order?.isSold) throw new OrderSold(saleTxt('sale.order-sold', { name }));
  if (order === null && !(await askCashier(toQuestion(name))))
    throw new OrderSold(saleTxt('sale.order-left', { name }));
  const before = toKopecks(receipt.prepaidSum.total);
  if (!order || order.prepaid === before) return undefined;
  const now = kopecks(order.prepaid);
  await loadDeferredReceipt(withFields(receipt, { prepaidSum: new Cash(fromKopecks(now)) }));
  return saleTxt('sale.prepaid-changed', { before: priceInText(before), now: priceInText(now) });
}
