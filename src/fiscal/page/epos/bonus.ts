import { Decimal } from '#shared/domain/decimal.ts';
import { Allocate, fromKopecks, toKopecks } from '#shared/domain/money.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import type { ReceiptPosition } from '../../records.ts';

const spentOn = ({ positionDetails }: ReceiptPosition) => toNumber(positionDetails?.other);

const withSpent = <Item extends ReceiptPosition>(item: Item, other: number): Item => ({
  ...item,
  positionDetails: { ...item.positionDetails, other },
});

const lineSum = ({ price, quantity }: ReceiptPosition) => new Decimal(price).times(quantity).toNumber();

const knowsOwn = ({ positionDetails }: ReceiptPosition) => positionDetails?.ownOther !== undefined;

/** What is known to pay for a position is shared by its pieces. */
export function shareOwnPoints<Item extends ReceiptPosition>(pieces: readonly Item[]): readonly Item[] {
  if (!pieces.every(knowsOwn)) return pieces;
  const shares = Allocate(
    toKopecks(pieces[0]!.positionDetails!.ownOther!),
    // Those of a free one are alike, too.
    pieces.map((piece) => toKopecks(lineSum(piece)) || 1),
  );
  return pieces.map((piece, index) => ({
    ...piece,
    positionDetails: { ...piece.positionDetails, ownOther: fromKopecks(shares[index]!).toFixed() },
  }));
}

/**
 * Spreads the points that were paid for the whole receipt over its items, in whole units as far as it goes, and no item
 * gets more than it costs. Where something is left over the items come in the order in which they took it.
 * What the sender has spread himself stays: a return gives back what each item has cost.
 */
export function calcBonusPoint<Item extends ReceiptPosition>(items: readonly Item[]): readonly Item[] {
  const [first] = items;
  if (!first) return items;
  if (items.every(knowsOwn)) return items.map((item) => withSpent(item, toNumber(item.positionDetails!.ownOther)));
  const total = items.reduce((sum, { price }) => sum.plus(price), new Decimal(0));
  const spread = items.map((item) => {
    if (!item.positionDetails) return item;
    const price = new Decimal(item.price);
    const percent = price.gt(0) ? price.div(total).times(100) : new Decimal(100);
    const share = percent.times(spentOn(item)).div(100).round(0, 0).toNumber();
    return withSpent(item, Math.min(share, lineSum(item)));
  });
  // An item that costs less than its share leaves a part of a unit.
  let left = spread.reduce((rest, item) => rest.minus(spentOn(item)), new Decimal(spentOn(first)));
  if (left.eq(0)) return spread;
  const key = (item: Item) => spentOn(item) - toNumber(item.price);
  return spread
    .sort((one, other) => key(one) - key(other))
    .map((item) => {
      if (!item.positionDetails) return item;
      const other = Math.min(left.plus(spentOn(item)).toNumber(), lineSum(item));
      left = left.plus(spentOn(item)).minus(other);
      return withSpent(item, other);
    });
}
