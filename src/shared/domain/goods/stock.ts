import { Decimal } from '../decimal.ts';
import { parseId } from '../entity-id.ts';
import { EntityType } from './assortment.ts';

/** By how much a receipt changes the stock that the availability check sees, by entity id. */
export type StockCorrection = ReadonlyMap<string, Decimal>;

const NOTHING: StockCorrection = new Map();
const ZERO = new Decimal(0);

/** Where the store's stock and price rules stand: the application context has them. */
export interface StoreSettings {
  readonly remoteSettings: {
    readonly stockSettings?: { readonly allowSalesFromReserve?: boolean };
    readonly moneySettings?: { readonly priceType?: string };
  };
}

/** How much may still be sold. Stock that the service didn't send is unknown, not 0. */
export abstract class Availability {
  abstract recalcWithSalesFromReserve(
    allowSalesFromReserve: boolean,
    stockCorrection?: StockCorrection,
  ): Decimal | undefined;

  recalc({ remoteSettings }: StoreSettings, stockCorrection: StockCorrection): Decimal | undefined {
    const isAllowed = remoteSettings.stockSettings?.allowSalesFromReserve ?? false;
    return this.recalcWithSalesFromReserve(isAllowed, stockCorrection);
  }

  reserved(): Decimal | undefined {
    const withReserve = this.recalcWithSalesFromReserve(true);
    const withoutReserve = this.recalcWithSalesFromReserve(false);
    return withoutReserve && withReserve?.minus(withoutReserve);
  }
}

export interface Stock {
  readonly stock?: Decimal;
  readonly reserve?: Decimal;
}

function free({ stock, reserve = ZERO }: Stock, withReserve: boolean, correction = ZERO): Decimal | undefined {
  return (withReserve ? stock : stock?.minus(reserve))?.plus(correction);
}

export class SingleItemAvailability extends Availability implements Stock {
  readonly id: string;
  readonly stock?: Decimal;
  readonly reserve?: Decimal;

  constructor(id: string, stock?: Decimal, reserve?: Decimal) {
    super();
    this.id = id;
    this.stock = stock;
    this.reserve = reserve;
  }

  recalcWithSalesFromReserve(allowSalesFromReserve: boolean, stockCorrection = NOTHING): Decimal | undefined {
    return free(this, allowSalesFromReserve, stockCorrection.get(this.id))?.round(3);
  }
}

/** As many bundles as the scarcest part allows. */
export class BundleAvailability extends Availability {
  readonly components: ReadonlyMap<string, Stock & { readonly count: Decimal }>;

  constructor(components: ReadonlyMap<string, Stock & { readonly count: Decimal }>) {
    super();
    this.components = components;
  }

  recalcWithSalesFromReserve(allowSalesFromReserve: boolean, stockCorrection = NOTHING): Decimal | undefined {
    let fewest: Decimal | undefined;
    for (const [id, part] of this.components) {
      const bundles = free(part, allowSalesFromReserve, stockCorrection.get(id))?.div(part.count);
      if (bundles && (!fewest || bundles.lt(fewest))) fewest = bundles;
    }
    return fewest?.round(0, 0);
  }
}

/** What a receipt row says to the stock: itself, or the parts of the bundle that it is. */
export interface StockItem {
  readonly id: string;
  readonly components?: ReadonlyMap<string, Decimal>;
}

/** Adds up by how much rows change the stock. */
export class QuantityCalculation {
  readonly signum: 1 | -1;
  readonly #result: Map<string, Decimal>;

  constructor(signum: 1 | -1, start = NOTHING) {
    this.signum = signum;
    this.#result = new Map(start);
  }

  get calculationResult(): StockCorrection {
    return this.#result;
  }

  recalculateStock(item: StockItem, quantity: Decimal) {
    const { entityTypeName } = parseId(item.id);
    if (entityTypeName === EntityType.Bundle) {
      for (const [id, count] of item.components ?? []) this.update(id, count.times(quantity).round(3), this.signum);
    } else if (entityTypeName === EntityType.Product || entityTypeName === EntityType.Variant) {
      this.update(item.id, quantity, this.signum);
    }
  }

  update(id: string, quantity: Decimal, signum: 1 | -1) {
    const before = this.#result.get(id) ?? ZERO;
    this.#result.set(id, signum === 1 ? before.plus(quantity) : before.minus(quantity));
  }

  /** This calculation's result and another one together. */
  concat(other: StockCorrection): StockCorrection {
    const sum = new QuantityCalculation(1, this.#result);
    for (const [id, quantity] of other) sum.update(id, quantity, 1);
    return sum.calculationResult;
  }
}
