import { kegOf } from '#receipt/counters.ts';
import type { FinalPosition, OfflinePosition, OnlinePosition, OnlineRecalcPosition } from '#receipt/positions.ts';
import { amountAfterDiscount } from '#receipt/positions.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { remember } from '#receipt/remember.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { ReceiptRow } from './Position.tsx';

type Row = OfflinePosition | OnlinePosition | OnlineRecalcPosition | FinalPosition;

function discountOf(row: Row): ReceiptRow['discount'] {
  if (row.kind === 'OnlinePosition') return undefined;
  if (row.kind === 'OnlineRecalcPosition') {
    // Points are spread over the rows: their share has no end.
    const value = row.discountRatio.times(100).round(2).toNumber();
    return value === 0 ? undefined : { type: 'PERCENT', value };
  }
  const { type, value } = row.discount;
  if (type === 'ZERO' || value.eq(0)) return undefined;
  return { type, value: type === 'ABSOLUTE' ? toKopecks(value) : value.toNumber() };
}

/** The same record for the same position: only a changed one is drawn again. */
export const toReceiptRow = remember((row: Row): ReceiptRow => {
  const { id, assortment, pack, quantity, price, counter } = row;
  const isPoured = isOnTapBeer(assortment.markType, assortment.packagingType);
  // Beer is sold in litres, and handed over in glasses.
  const glass = isPoured && pack?.quantity.gt(0) ? pack.quantity : 1;
  return {
    id,
    assortment,
    pack,
    partialDisposal: counter.kind === 'QuantityWithMark' && assortment.partialDisposal,
    quantity: quantity.div(glass).toNumber(),
    price: toKopecks(price.times(glass)),
    amount: toKopecks(amountAfterDiscount(row)),
    discount: discountOf(row),
    marks: counter.marks,
    isOnTapBeer: isPoured,
    keg: kegOf(counter)?.note,
  };
});

/** A product with what it is sold in, for a line of text. */
export const nameWithPack = ({ assortment: { name }, pack, partialDisposal }: ReceiptRow): string =>
  pack && !partialDisposal ? `${name} (${pack.name})` : name;

/** The receipt's positions as the table shows them. */
export const toReceiptRows = remember((receipt: Receipt): ReceiptRow[] => {
  if (receipt.kind === 'FinalReceipt') return [];
  const rows: readonly Row[] = receipt.kind === 'OnlineRecalcReceipt' ? receipt.recalcPositions : receipt.positions;
  return rows.map(toReceiptRow);
});
