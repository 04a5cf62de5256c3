/*
 * Turns an order and its goods into what the order screens show. openOrder pairs a found order
 * with its goods rows, and toDetails builds on toEntry, so the list and the opened order word the
 * same fields alike. All sums become text here.
 */
import type { OrderDetails, OrderEntry } from '#screens/documents/orders/index.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { type OrderRow, orderRows, rowSum } from '../../till/ordered-goods.ts';
import type { FoundOrder } from './find-orders.ts';

/** An order with its goods as the shop has them. */
export type OpenOrder = {
  readonly order: FoundOrder;
  readonly rows: readonly OrderRow[];
};

export async function openOrder(order: FoundOrder): Promise<OpenOrder> {
  return { order, rows: await orderRows(order) };
}

/**
 * Only the first ten characters count, so '2024-03-05 14:20:00' gives '05.03.2024'. The time is
 * dropped and no time zone is applied.
 */
const dateOf = (moment: string) => moment.slice(0, 10).split('-').reverse().join('.');

export const toEntry = ({ id, name, moment, state, buyer, sum }: FoundOrder): OrderEntry => ({
  id,
  name,
  moment: dateOf(moment),
  state,
  counterparty: { name: buyer?.name ?? '', phone: buyer?.phone ?? undefined, email: buyer?.email ?? undefined },
  amount: priceInText(sum),
});

/**
 * A row whose goods weren't found stays in the list under the name in unknownGoods, with its
 * quantity and price.
 */
export function toDetails({ order, rows }: OpenOrder, unknownGoods: string): OrderDetails {
  const { description, prepaid, sum } = order;
  return {
    ...toEntry(order),
    description,
    prepaid: prepaid > 0 ? priceInText(prepaid) : '',
    toPay: priceInText(sum - prepaid),
    positions: rows.map(({ position, item }) => ({
      image: item?.imprint.image?.miniature,
      name: item?.name ?? unknownGoods,
      code: item?.code,
      article: item?.article,
      quantity: formatQuantity(position.quantity),
      price: priceInText(position.price),
      amount: priceInText(rowSum(position)),
    })),
  };
}
