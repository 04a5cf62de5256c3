import { Allocate, type Kopecks, kopecks, toUnitsText } from '#shared/domain/money.ts';
import {
  buildCheckResult,
  type DiscountCheck,
  type DiscountCheckResult,
  type DiscountPosition,
  dicount100Percent,
  positionSum,
  positionsSum,
} from './lines.ts';

/**
 * Adds to each open position its share of a discount that their sum can bear. No share passes its position's sum:
 * where cutting to whole kopecks leaves any over, each share was cut to at least one below.
 */
function splitDiscount(
  positions: readonly DiscountPosition[],
  open: readonly DiscountPosition[],
  discount: Kopecks,
): DiscountPosition[] {
  const shares = Allocate(discount, open.map(positionSum));
  const shareOf = new Map(open.map((position, index) => [position, shares[index]!]));
  return positions.map((position) => ({
    ...position,
    Discount: kopecks(position.Discount + (shareOf.get(position) ?? 0)),
  }));
}

/** Spreads the check's discount over the positions that allow one, in whole kopecks. */
export function calculateCheck(check: DiscountCheck): DiscountCheckResult {
  const { Positions, Discount } = check;
  if (Positions.length === 0) throw new Error("positions count can't be zero");
  const negative = [Discount, ...Positions.map((position) => position.Discount)].find((discount) => discount < 0);
  if (negative !== undefined) throw new Error(`Discount=${toUnitsText(negative)} can't be negative`);

  const total = positionsSum(Positions);
  if (Discount === 0) return buildCheckResult(Positions, total);
  const open = Positions.filter((position) => !position.IsDiscountProhibited && positionSum(position) > 0);
  const openSum = positionsSum(open);
  if (openSum < Discount) {
    throw new Error(`Discount=${toUnitsText(Discount)} can't be greater when total sum=${toUnitsText(openSum)}`);
  }
  if (Discount === total && !Positions.some((position) => position.IsDiscountProhibited)) {
    return dicount100Percent(check);
  }
  return buildCheckResult(splitDiscount(Positions, open, Discount), total);
}
