import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import { type OrderedGoods, type Receipt, soldOtherwise } from '#receipt/receipts.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import type { AskCashier, Question } from '../ask-cashier.ts';
import type { orderNow } from '../desk/service-orders.ts';
import { shorten } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { orderedGoods, type orderRows } from './ordered-goods.ts';

/** Another till has sold the order, or there is none any more: whatever is paid for it here goes back. */
export class OrderSold extends Error {}

const toQuestion = (name: string): Question => ({
  title: saleTxt('sale.order-gone', { name }),
  text: saleTxt('sale.order-gone-text'),
  yes: saleTxt('sale.order-gone-yes'),
  no: saleTxt('sale.order-gone-no'),
  usual: 'no',
  mustBeAnswered: true,
});

/** So many goods are named at most: below them the ways of paying must still fit into the window. */
const MOST_NAMED = 3;
const LONGEST_NAME = 40;
const listOf = (goods: readonly string[]) =>
  (goods.length > MOST_NAMED ? [...goods.slice(0, MOST_NAMED), '…'] : goods).join('; ');
const count = ({ quantity, name }: Pick<OrderedGoods, 'quantity' | 'name'>) =>
  `${formatQuantity(quantity.toFixed())} × ${shorten(name, LONGEST_NAME)}`;

/**
 * What the receipt holds more of than its order, as when goods are scanned while they are packed, and what it lacks: the
 * service closes the order all the same.
 */
export function adviceOnOrder(receipt: Receipt): string {
  const goods = soldOtherwise(receipt);
  const more = goods
    .filter(({ sold, quantity }) => sold.gt(quantity))
    .map(({ sold, quantity, name }) =>
      saleTxt('sale.more-goods', {
        goods: count({ name, quantity: sold }),
        ordered: formatQuantity(quantity.toFixed()),
      }),
    );
  const unsold = goods
    .filter(({ sold, quantity }) => sold.lt(quantity))
    .map(({ sold, quantity, name }) => count({ name, quantity: quantity.minus(sold) }));
  const advice = [];
  if (more.length > 0) advice.push(saleTxt('sale.order-exceeded', { goods: listOf(more) }));
  if (unsold.length > 0) advice.push(saleTxt('sale.order-unsold', { goods: listOf(unsold) }));
  return advice.join(' ');
}

/** The goods that are ordered otherwise by now, in number or price. */
function changedGoods(before: readonly OrderedGoods[], now: readonly OrderedGoods[]): OrderedGoods[] {
  const gone = before.filter(({ id }) => !now.some((goods) => goods.id === id));
  const changed = now.filter(({ id, quantity, sum }) => {
    const was = before.find((goods) => goods.id === id);
    return !was?.quantity.eq(quantity) || (was.sum ?? sum) !== sum;
  });
  return [...changed, ...gone.map((goods) => ({ ...goods, quantity: new Decimal(0), sum: kopecks(0) }))];
}

type Edges = { orderNow: typeof orderNow; orderRows: typeof orderRows; askCashier: AskCashier };

/** The receipt's order as the service knows it by now, and what was paid for it in advance: then, and now. */
async function findOrder(receipt: Receipt, { orderNow, askCashier }: Omit<Edges, 'orderRows'>) {
  if (receipt.kind !== 'OfflineReceipt' || !receipt.customerOrderId || !receipt.orderName) return undefined;
  const { orderName: name } = receipt;
  const order = await orderNow({ id: parseId(receipt.customerOrderId).uuid, name });
  if (order?.isSold) throw new OrderSold(saleTxt('sale.order-sold', { name }));
  if (order === null && !(await askCashier(toQuestion(name))))
    throw new OrderSold(saleTxt('sale.order-left', { name }));
  const before = toKopecks(receipt.prepaidSum.total);
  return { receipt, order, before, now: order ? kopecks(order.prepaid) : before };
}

const tellPrepaid = (before: Kopecks, now: Kopecks) =>
  saleTxt('sale.prepaid-changed', { before: priceInText(before), now: priceInText(now) });

/**
 * Brings the prepayment and the goods of a customer's order up to date before the rest is paid, and answers what the
 * cashier reads of that: the receipt's rows are the cashier's own. Fails when the order was sold at another till: what was
 * paid for it in advance is spent. Whether an order that the service doesn't find was deleted, the cashier finds out.
 */
export async function followOrder(
  current: Receipt,
  { loadDeferredReceipt }: Pick<ReceiptOperations, 'loadDeferredReceipt'>,
  edges: Edges,
): Promise<string | undefined> {
  const found = await findOrder(current, edges);
  if (!found) return undefined;
  const { receipt, order, before, now } = found;
  if (!order) return order === undefined && before > 0 ? saleTxt('sale.order-outdated') : undefined;
  const advice = now === before ? [] : [tellPrepaid(before, now)];
  const ordered = orderedGoods(await edges.orderRows(order));
  const changed = changedGoods(receipt.ordered ?? ordered, ordered);
  if (changed.length > 0) {
    const goods = changed.map((one) =>
      saleTxt('sale.ordered-goods', { goods: count(one), sum: priceInText(one.sum!) }),
    );
    advice.push(saleTxt('sale.order-changed', { goods: listOf(goods) }));
  }
  if (advice.length === 0) return undefined;
  await loadDeferredReceipt(withFields(receipt, { ordered, prepaidSum: new Cash(fromKopecks(now)) }));
  return advice.join(' ');
}

/**
 * Asks about the order once more before any money moves, or when a receipt that has waited for its money is sold. Answers why
 * what was paid in advance can't pay its part any more, and fails like `followOrder`.
 */
export async function orderObstacle(receipt: Receipt, edges: Omit<Edges, 'orderRows'>): Promise<string | undefined> {
  const found = await findOrder(receipt, edges);
  return found && found.now < found.before ? tellPrepaid(found.before, found.now) : undefined;
}
