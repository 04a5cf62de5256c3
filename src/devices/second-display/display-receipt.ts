/*
 * Turns a receipt into the plain numbers and strings that the customer's display is sent. Sums
 * become kopecks, and other Decimal values become ordinary numbers.
 */
import type { Receipt } from '#receipt/receipts.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import type { DisplayPosition, DisplayReceipt } from './bus.ts';

type Position = Receipt['positions'][number];

/**
 * 12.34 becomes 1234. Nothing is rounded, so a fraction of a kopeck would remain.
 */
const inKopecks = (sum: Decimal) => sum.times(100).toNumber();

function shownDiscount(position: Position): DisplayPosition['discount'] {
  if (position.kind !== 'OfflinePosition') return undefined;
  // An absolute discount of 10 becomes 1000 kopecks, while 10 percent stays 10. A discount of
  // another type is not shown.
  const { type, value } = position.discount;
  if (type === 'ABSOLUTE') return { type, value: inKopecks(value) };
  return type === 'PERCENT' ? { type, value: value.toNumber() } : undefined;
}

/** The rows as the customer reads them, the newest first. */
export function mappedPositions(positions: readonly Position[], isDemand: boolean): DisplayPosition[] {
  // `map` builds a new array, so the `reverse` at the end leaves the receipt's own order alone.
  return positions
    .map((position) => {
      const { id, quantity, price, amount, pack, counter, assortment } = position;
      // A part of a marked pack is no pack.
      const isPackShown = pack && isDemand && counter.kind !== 'QuantityWithMark';
      return {
        id,
        name: assortment.name,
        packName: isPackShown ? `(${pack.name})` : '',
        quantity: quantity.toNumber(),
        price: inKopecks(price),
        amount: inKopecks(amount),
        discount: shownDiscount(position),
      };
    })
    .reverse();
}

export const toDisplayReceipt = (receipt: Receipt): DisplayReceipt => ({
  positions: mappedPositions(receipt.positions, receipt.isDemand),
  amount: inKopecks(receipt.amount()),
});
