import type { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isMilkWithWeight } from '#shared/domain/goods.ts';
import { type Counter, kegOf } from './counters.ts';
import type { OfflinePosition, OnlinePosition } from './positions.ts';

/** What is being added, as far as it decides whether a row can take it in. */
export interface Newcomer {
  readonly item: Item;
  readonly counter: Counter;
  readonly price: Decimal;
  readonly pack?: Pack;
  readonly isPaidPrice?: boolean;
  /** Present when rows with another discount don't count. */
  readonly discount?: Discount;
}

const orNone = (discount: Discount): Discount => (discount.value.eq(0) ? ZeroDiscount : discount);

/** A discount of nothing is the same as none. */
export function sameDiscount(left: Discount, right: Discount): boolean {
  const [one, other] = [orNone(left), orNone(right)];
  return one.type === other.type && one.value.eq(other.value);
}

const samePack = (left?: Pack, right?: Pack) =>
  left?.id === right?.id && left?.name === right?.name && left?.barcode === right?.barcode;

/** Parts of two packs, or beer of two kegs: merged, each code would be printed with the quantity of both. */
function isFromOtherCodes(row: Counter, counter: Counter): boolean {
  if (row.kind !== 'QuantityWithMark') return false;
  if (row.keg?.id !== kegOf(counter)?.id) return true;
  const codes = new Set(row.marks.map(({ value }) => value));
  return codes.size !== counter.marks.length || counter.marks.some(({ value }) => !codes.has(value));
}

type Goods = Pick<Newcomer, 'counter' | 'pack'> & { readonly assortment: { readonly id: string } };

/** Whether both rows hold the same goods, also by the codes where these belong to the whole quantity. */
export const haveSameGoods = (row: Goods, other: Goods): boolean =>
  row.assortment.id === other.assortment.id &&
  row.counter.kind === other.counter.kind &&
  samePack(row.pack, other.pack) &&
  !isFromOtherCodes(row.counter, other.counter);

/** The index of the row that can take the newcomer in, or -1. */
export function find(
  positions: readonly (OfflinePosition | OnlinePosition)[],
  { item, counter, price, pack, isPaidPrice = false, discount }: Newcomer,
): number {
  return positions.findIndex((row) => {
    const { assortment } = row;
    return (
      haveSameGoods(row, { assortment: item, counter, pack }) &&
      row.price.eq(price) &&
      (row.isPaidPrice ?? false) === isPaidPrice &&
      (!discount || row.kind !== 'OfflinePosition' || sameDiscount(row.discount, discount)) &&
      !isMilkWithWeight(assortment.markType, assortment.packagingType, assortment.uom)
    );
  });
}
