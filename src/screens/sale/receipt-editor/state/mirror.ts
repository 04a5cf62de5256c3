/*
 * Turns a receipt position with decimal amounts and code objects into a record of plain numbers
 * and strings, the shape the mirror slices hold.
 */
import { countedPack } from '#receipt/base-quantity.ts';
import type { ReceiptPosition } from '#receipt/positions.ts';
import { remember } from '#receipt/remember.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { MirroredPosition } from './receipt-state.ts';

/** The plain record of a position by which codes are looked up and minimum prices checked. */
export const mirrorPosition = remember((row: ReceiptPosition): MirroredPosition => {
  const { assortment, counter, price, pack } = row;
  const counted = countedPack(row);
  // A price for a counted pack is divided by its quantity: 250 for 10 gives 25, which becomes 2500
  // in vrUnitPrice below.
  const unitPrice = counted ? price.div(counted.quantity) : price;
  return {
    assortment: { markType: assortment.markType },
    counter: { marks: counter.marks.map(({ value }) => value) },
    price: toKopecks(price),
    vrUnitPrice: unitPrice.times(100).toNumber(),
    pack: pack && { quantity: pack.quantity.toNumber() },
  };
});
