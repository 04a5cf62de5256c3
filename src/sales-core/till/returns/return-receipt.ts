import { Mark, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { OfflinePosition } from '#receipt/positions.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { OfflineReceipt } from '#receipt/receipts.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import type { BackPart, Known } from './plan-return.ts';
import { codesByProduct, type KeptRow, keptRows, priceOf } from './take-back.ts';

export interface BackRow extends BackPart {
  readonly item: Item;
}

interface Place {
  readonly counterparty?: DemandCounterparty;
  /** The tax system for goods of which neither the sale nor the shop names one. */
  readonly taxSystem?: TaxSystem;
}

type Sold = { readonly quantity: number; readonly marks?: readonly string[] };

/** Goods whose codes stand on whole packs: the document counts their pieces. */
export const packOfCodes = ({ quantity, marks = [] }: Sold, { packs, markType, packagingType }: AssortmentImprint) =>
  quantity === marks.length || isOnTapBeer(markType, packagingType)
    ? undefined
    : packs.find((pack) => pack.quantity.times(marks.length).eq(quantity));

/** The glass that beer on tap was poured into; nothing where it isn't known, or what is left fills no whole ones. */
export function glassOf({ packId, quantity }: Pick<KeptRow, 'packId' | 'quantity'>, imprint: AssortmentImprint) {
  if (!isOnTapBeer(imprint.markType, imprint.packagingType)) return undefined;
  const glass = imprint.packs.find(({ id }) => id === packId);
  return glass?.quantity.gt(0) && new Decimal(quantity).mod(glass.quantity).eq(0) ? glass : undefined;
}

/** The code stands on a keg or an opened pack, from which others get their part. */
export const isCodeShared = (sold: Sold, imprint: AssortmentImprint) =>
  sold.marks?.length === 1 &&
  (isOnTapBeer(imprint.markType, imprint.packagingType) ||
    (imprint.partialDisposal === true && sold.quantity !== 1 && !packOfCodes(sold, imprint)));

/** Counts what comes back as it was sold: by whole packs, pieces of an opened one, or units of the goods' own. */
function countedAsSold({ row, item, quantity: part, marks: codes }: BackRow) {
  const { imprint } = item;
  const marks = codes.map(Mark.from);
  const quantity = new Decimal(part);
  const glass = glassOf({ packId: row.packId, quantity: part }, imprint);
  if (marks.length === 0) return { counter: new Quantity(quantity), pack: glass };
  const pack = packOfCodes({ quantity: part, marks: codes }, imprint);
  if (pack) return { counter: new Marks(marks), pack };
  const opened = imprint.partialDisposal ? imprint.packs[0] : undefined;
  const isByPiece = !opened && !isOnTapBeer(imprint.markType, imprint.packagingType) && quantity.eq(marks.length);
  const poured = () => new QuantityWithMark(quantity, marks, row.keg ?? undefined);
  return { counter: isByPiece ? new Marks(marks) : poured(), pack: opened ?? glass };
}

function toPosition(back: BackRow, taxSystem: TaxSystem | undefined) {
  const { row, item, quantity: part } = back;
  const { counter, pack } = countedAsSold(back);
  const { quantity } = counter;
  const sum = fromKopecks(priceOf(row, part));
  const sold = fromKopecks(kopecks(row.price)).times(part).div(quantity);
  // A price that was rounded down doesn't give the sum that was paid.
  const price = sold.times(quantity).round(2).lt(sum) ? sum.div(quantity).round(2, 3) : sold;
  const value = price.times(quantity).round(2).minus(sum);
  const discount: Discount = value.eq(0) ? ZeroDiscount : { type: 'ABSOLUTE', value };
  return new OfflinePosition({
    ...{ item, price, discount, counter, pack, isSoldPrice: true },
    taxSystem: row.taxSystem ?? item.taxSystem ?? taxSystem,
    countryFieldsUz: item.assortment.countryFieldsUz,
  });
}

/** The return of goods at what was paid for them, by the cashier who serves now. */
export const toReturnReceipt = (
  { cashier, isDefaultCashier }: Receipt,
  rows: readonly BackRow[],
  { sale, returns }: Known,
  { counterparty, taxSystem }: Place = {},
) =>
  new OfflineReceipt({
    ...{ cashier, isDefaultCashier, counterparty, isDemand: false, returnedSaleId: sale.id },
    soldCodes: codesByProduct(keptRows(sale, returns)),
    positions: rows.map((row) => toPosition(row, taxSystem)),
    discount: ZeroDiscount,
    reserved: new Map(),
    prepaidSum: new Cash(new Decimal(0)),
  });
