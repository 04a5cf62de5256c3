import type { ServiceOrderPosition } from '#api/contract.ts';
import type { OrderDetails, OrderEntry } from '#screens/documents/orders/index.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { goodsOf } from '../../till/returns/sold-goods.ts';
import type { FoundOrder } from './find-orders.ts';

/** An order with its goods as the shop has them; one that the shop doesn't know has no item. */
export type OpenOrder = {
  readonly order: FoundOrder;
  readonly rows: readonly { readonly position: ServiceOrderPosition; readonly item?: LocalItem }[];
};

export async function openOrder(order: FoundOrder): Promise<OpenOrder> {
  const positions = order.positions.map((position) => ({ ...position, id: position.goodId }));
  const items = await goodsOf(positions);
  return { order, rows: positions.map((position) => ({ position, item: items.get(position) })) };
}

const dateOf = (moment: string) => moment.slice(0, 10).split('-').reverse().join('.');

export const toEntry = ({ id, name, moment, state, buyer, sum }: FoundOrder): OrderEntry => ({
  id,
  name,
  moment: dateOf(moment),
  state,
  counterparty: { name: buyer?.name ?? '', phone: buyer?.phone ?? undefined, email: buyer?.email ?? undefined },
  amount: priceInText(sum),
});

const rowSum = ({ price, quantity }: ServiceOrderPosition) =>
  toKopecks(fromKopecks(kopecks(price)).times(new Decimal(quantity)));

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
