/*
 * Compares and adds amounts as Decimals: the sources are converted first, so 0.1 and 0.2 sum to
 * exactly 0.3. The sign checks take a ready Decimal.
 */
import { Decimal, type DecimalSource } from '../domain/decimal.ts';

export function minBig(firstSource: DecimalSource = 0, secondSource: DecimalSource = 0): Decimal {
  // An argument left out counts as 0, so minBig(5) gives 0.
  const [first, second] = [new Decimal(firstSource), new Decimal(secondSource)];
  return first.lt(second) ? first : second;
}

export function maxBig(firstSource: DecimalSource = 0, secondSource: DecimalSource = 0): Decimal {
  const [first, second] = [new Decimal(firstSource), new Decimal(secondSource)];
  return first.gt(second) ? first : second;
}

export const isZero = (value: Decimal): boolean => value.eq(0);
export const isNotZero = (value: Decimal): boolean => !value.eq(0);
export const aboveZero = (value: Decimal): boolean => value.gt(0);
export const lessZero = (value: Decimal): boolean => value.lt(0);

export function sumBy<T>(items: readonly T[], grouper: (item: T) => DecimalSource): Decimal {
  // Starting from zero lets an empty list give 0 instead of throwing.
  return items.reduce((sum, item) => sum.plus(grouper(item)), new Decimal(0));
}
