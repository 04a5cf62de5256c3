import { type OpenReceipt, toEditable } from '#receipt/stored-receipt.ts';
import type { StoreSettings } from '#shared/domain/goods/stock.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { fromKilograms } from '#shared/domain/weight.ts';

/** Kilograms: no customer's bag weighs as much. */
const HEAVY = 100;

/** The first row whose weight has lost its comma, most likely. What there is in the shop may be meant. */
export const findTooHeavy = (current: OpenReceipt, settings: StoreSettings) =>
  toEditable(current).positions.find(({ item, quantity, assortment: { packagingType, uom } }) => {
    const limit = hasPackaging(packagingType, PackagingType.Weight) ? fromKilograms(HEAVY, uom) : undefined;
    return limit?.lte(quantity) && !item.available(settings, current.stockCorrection())?.gte(0);
  });
