/*
 * Matches a customer order's positions with the shop's goods, then merges the resulting rows into
 * one total of quantity and money per product.
 */
import type { ServiceCustomerOrder, ServiceOrderPosition } from '#api/contract.ts';
import type { OrderedGoods } from '#receipt/receipts.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { documentTxt } from '../texts/document-txt.ts';
import { goodsOf } from './returns/sold-goods.ts';

/** A row of a customer's order; a product that the shop doesn't know has no item. */
export type OrderRow = { readonly position: ServiceOrderPosition; readonly item?: LocalItem };

export async function orderRows(order: ServiceCustomerOrder): Promise<OrderRow[]> {
  // The lookup below goes by the position object, so it needs these same copies, not the order's
  // own positions.
  const positions = order.positions.map((position) => ({ ...position, id: position.goodId }));
  const items = await goodsOf(positions);
  return positions.map((position) => ({ position, item: items.get(position) }));
}

/**
 * In kopecks: a price of 1050 and a quantity of 0.5 give 525.
 */
export const rowSum = ({ price, quantity }: ServiceOrderPosition) =>
  toKopecks(fromKopecks(kopecks(price)).times(new Decimal(quantity)));

/** All that is ordered, each product once. */
export function orderedGoods(rows: readonly OrderRow[]): OrderedGoods[] {
  const goods = new Map<string, OrderedGoods>();
  for (const { position, item } of rows) {
    // Unknown products share one name but stay apart by their ids.
    const { id, name } = item ?? { id: position.goodId, name: documentTxt('order.unknown-goods') };
    const { quantity, sum = 0 } = goods.get(id) ?? {};
    // Rows of 1 and 2 pieces at 1000 kopecks end as 3 pieces for 3000, in the first row's place.
    goods.set(id, {
      ...{ id, name, quantity: new Decimal(position.quantity).plus(quantity ?? 0) },
      sum: kopecks(rowSum(position) + sum),
    });
  }
  return [...goods.values()];
}
