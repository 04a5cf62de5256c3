import type { Decimal } from '#shared/domain/decimal.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { EntityType } from '#shared/domain/goods/assortment.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import {
  type Availability,
  BundleAvailability,
  SingleItemAvailability,
  type StockCorrection,
} from '#shared/domain/goods/stock.ts';
import { NoMoreStockException } from './exceptions.ts';
import type { Receipt } from './receipts.ts';

export interface StockFacts {
  readonly item: Item;
  /** What is being added, in base units. */
  readonly quantity: Decimal;
  /** What is left beside the receipt; unknown for goods whose stock the service doesn't tell. */
  readonly availability?: Decimal;
  readonly stockCorrection: StockCorrection;
  readonly isDemand: boolean;
  readonly controlShippingStock: boolean;
  readonly allowSalesFromReserve: boolean;
}

/** A bundle of services alone counts as a service. */
export function isNotService({ isBundle, components = new Map() }: Item): boolean {
  if (!isBundle) return true;
  const types = [...components.keys()].map((id) => parseId(id).entityTypeName);
  return types.includes(EntityType.Product) || !types.includes(EntityType.Service);
}

/** By how much a receipt changes the stock that the cashier is shown: what comes back takes nothing from it. */
export const shownCorrection = (receipt: Receipt): StockCorrection =>
  receipt.isDemand ? receipt.stockCorrection() : new Map();

type Verdict = readonly [decision: 'запретить' | 'разрешить', reason: string];

function stockVerdict(facts: StockFacts): Verdict {
  const { item, availability, quantity } = facts;
  if (!availability) return ['разрешить', 'доступность не определена — проверка пропущена'];
  if (!facts.controlShippingStock) return ['разрешить', 'учёт остатка выключен — проверка пропущена'];
  if (!isNotService(item)) return ['разрешить', 'услуга или комплект из услуг — проверка пропущена'];
  if (!facts.isDemand) return ['разрешить', 'чек не является продажей — проверка пропущена'];
  if (availability.gte(quantity)) return ['разрешить', 'доступно >= количество — продажа разрешена'];
  return ['запретить', 'недостаточно остатка'];
}

function availabilitySnapshot(avail: Availability): string {
  if (avail instanceof SingleItemAvailability) {
    return `availType=SingleItemAvailability stock=${avail.stock?.toFixed()} reserve=${avail.reserve?.toFixed()}`;
  }
  const isKnown = avail instanceof BundleAvailability && avail.components.size > 0;
  return `availType=${isKnown ? 'BundleAvailability' : undefined} stock=n/a reserve=n/a`;
}

/** Refuses more than there is; `log` hears the decision in either case. */
export function assertEnoughStock(facts: StockFacts, log: (message: string) => void): void {
  const { item, quantity, availability, stockCorrection } = facts;
  const [decision, reason] = stockVerdict(facts);
  // Of the whole receipt only what this item is held against: a long one would fill the log.
  const ids = [item.id, ...(item.components?.keys() ?? [])];
  const correction = Object.fromEntries(
    ids.flatMap((id) => {
      const change = stockCorrection.get(id);
      return change ? [[id, change.toFixed()]] : [];
    }),
  );
  log(
    [
      `Проверка остатка: решение=${decision} (${reason})`,
      `товар="${item.name}" id=${item.id} type=${item.entityType}`,
      availabilitySnapshot(item.avail),
      `availability=${availability?.toFixed()} quantity=${quantity.toFixed()}`,
      `сравнение: availability < quantity = ${availability?.lt(quantity) ?? 'n/a'}`,
      `stockCorrection=${JSON.stringify(correction)}`,
      `controlShippingStock=${facts.controlShippingStock}`,
      `allowSalesFromReserve=${facts.allowSalesFromReserve}`,
      `isDemand=${facts.isDemand}`,
      `isNotService=${isNotService(item)}`,
    ].join('; '),
  );
  if (decision === 'запретить') throw new NoMoreStockException();
}
