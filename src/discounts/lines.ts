import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { arrayToMapGrouppedBy } from '#shared/utils/lists.ts';

export interface DiscountPosition {
  readonly Id: string;
  /** For a quantity of 1. */
  readonly Price: Kopecks;
  readonly Count: number;
  /** For the whole position: its own discount, after the distribution with its share of the check's. */
  readonly Discount: Kopecks;
  /** Takes no share of the check's discount. */
  readonly IsDiscountProhibited: boolean;
}

export interface DiscountCheck {
  readonly Positions: readonly DiscountPosition[];
  readonly Discount: Kopecks;
}

export interface DiscountResultLine {
  readonly Id: string;
  /** For a quantity of 1, after all discounts. */
  readonly Price: Kopecks;
  readonly Count: number;
  readonly Amount: Kopecks;
  readonly IsDiscountProhibited: boolean;
}

export interface DiscountCheckResult {
  readonly Lines: readonly DiscountResultLine[];
  readonly Sum: Kopecks;
  /** After the positions' own discounts, before the check's. */
  readonly SumBeforeDiscount: Kopecks;
  /** The share that the check's discount took, to three decimals. */
  readonly DiscountRatio: number;
}

const ZERO = kopecks(0);

/** How many units a quantity of 1 has: pieces are whole, weights are counted in thousandths. */
function countInPrice(count: number): number {
  return Number.isInteger(count) ? 1 : 1000;
}

function unitsOf(count: number): number {
  return Math.round(count * countInPrice(count));
}

/** What the register computes for a line: half a kopeck goes up. */
function priceOfUnits(price: number, units: number, inPrice: number): number {
  return Math.round((price * units) / inPrice);
}

export function positionSum({ Price, Count, Discount }: DiscountPosition): Kopecks {
  return kopecks(Math.max(0, priceOfUnits(Price, unitsOf(Count), countInPrice(Count)) - Discount));
}

export function positionsSum(positions: readonly DiscountPosition[]): Kopecks {
  return kopecks(positions.reduce((sum, position) => sum + positionSum(position), 0));
}

/** Lines whose price times count gives their amount exactly, and whose amounts add up to the position's sum. */
function positionToResultLines(position: DiscountPosition): DiscountResultLine[] {
  const { Id, IsDiscountProhibited } = position;
  const inPrice = countInPrice(position.Count);
  const units = unitsOf(position.Count);
  const sum = positionSum(position);
  const line = (price: number, lineUnits: number) => ({
    Id,
    Price: kopecks(price),
    Count: lineUnits / inPrice,
    Amount: kopecks(priceOfUnits(price, lineUnits, inPrice)),
    IsDiscountProhibited,
  });

  if (position.Discount === 0) return [line(position.Price, units)];
  if (sum === 0) return [line(0, units)];
  const price = Math.round((sum * inPrice) / units);
  if (priceOfUnits(price, units, inPrice) === sum) return [line(price, units)];

  // No single price gives the sum: some units cost a kopeck more than the rest.
  const lower = Math.floor((sum * inPrice) / units);
  const dearer = sum * inPrice - lower * units;
  const split = (count: number) => [line(lower + 1, count), line(lower, units - count)];
  const lines = split(dearer);
  // Two halves of a kopeck have both gone up: one unit less on the dearer side and only one of them does.
  return lines[0]!.Amount + lines[1]!.Amount === sum ? lines : split(dearer - 1);
}

export function buildCheckResult(
  positions: readonly DiscountPosition[],
  sumBeforeDiscount: Kopecks,
): DiscountCheckResult {
  const sum = positionsSum(positions);
  return {
    Lines: positions.flatMap(positionToResultLines),
    Sum: sum,
    SumBeforeDiscount: sumBeforeDiscount,
    DiscountRatio: sumBeforeDiscount === 0 ? 0 : Math.round((1 - sum / sumBeforeDiscount) * 1000) / 1000,
  };
}

const NO_LINE: DiscountResultLine = { Id: '', Price: ZERO, Count: 0, Amount: ZERO, IsDiscountProhibited: false };

export const uniqueIds = (ids: readonly string[]): string[] => [...new Set(ids)];

/** The lines in the order of these ids, those of one id together; the places of lines without one stay empty. */
export function orderLinesByIds(lines: readonly DiscountResultLine[], ids: readonly string[]): DiscountResultLine[] {
  const linesOf = arrayToMapGrouppedBy(lines, ({ Id }) => Id);
  const ordered = uniqueIds(ids).flatMap((id) => linesOf.get(id) ?? []);
  return lines.map((_, place) => ordered[place] ?? NO_LINE);
}

/** The answer for a discount that takes the whole sum. */
export function dicount100Percent({ Positions }: DiscountCheck): DiscountCheckResult {
  return {
    Lines: Positions.map(({ Id, Count, IsDiscountProhibited }) => ({
      Id,
      Price: ZERO,
      Count,
      Amount: ZERO,
      IsDiscountProhibited,
    })),
    Sum: ZERO,
    SumBeforeDiscount: positionsSum(Positions),
    DiscountRatio: 1,
  };
}

/** The check as it stands, without a discount of its own. */
export function mapToCheck({ Positions }: DiscountCheck): DiscountCheckResult {
  const sum = positionsSum(Positions);
  return {
    Lines: Positions.map((position) => ({
      Id: position.Id,
      Price: position.Price,
      Count: position.Count,
      Amount: positionSum(position),
      IsDiscountProhibited: position.IsDiscountProhibited,
    })),
    Sum: sum,
    SumBeforeDiscount: sum,
    DiscountRatio: 0,
  };
}
