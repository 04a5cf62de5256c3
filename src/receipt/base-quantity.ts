import type { Decimal } from '#shared/domain/decimal.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import type { Counter } from './counters.ts';

export interface Counted {
  readonly counter: Counter;
  readonly pack?: Pack;
  readonly assortment: Pick<AssortmentImprint, 'markType' | 'packagingType'>;
}

/**
 * A row counts packs, and its price is a pack's, unless its counter already holds base units: so it is with parts of a
 * pack and with poured beer.
 */
export function countedPack({ counter, pack, assortment }: Counted): Pack | undefined {
  const isInBaseUnits =
    counter.kind === 'QuantityWithMark' || isOnTapBeer(assortment.markType, assortment.packagingType);
  return isInBaseUnits ? undefined : pack;
}

/** How many base units a row takes from the stock. */
export function baseQuantity(counted: Counted): Decimal {
  const pack = countedPack(counted);
  return pack ? counted.counter.quantity.times(pack.quantity) : counted.counter.quantity;
}
