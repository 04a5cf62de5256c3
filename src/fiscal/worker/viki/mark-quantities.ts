import { Decimal } from '#shared/domain/decimal.ts';

/**
 * Shares a quantity among several codes so that the rounded sums of the lines still add up to the sum of the whole:
 * halves it again and again, each time at the place nearest to the middle where the two rounded sums agree.
 */
export function shareQuantity(quantity: Decimal, price: Decimal, codes: number): Decimal[] {
  const unit = quantity.mod(1).eq(0) && quantity.gte(codes) ? 1 : 0.001;
  const sumOf = (units: number) => price.times(unit).times(units).round(2);

  function share(units: number, parts: number): number[] {
    if (parts === 1) return [units];
    const left = Math.floor(parts / 2);
    const middle = Math.round((units * left) / parts);
    const first = nearest(middle, left, units - (parts - left), (part) =>
      sumOf(part)
        .plus(sumOf(units - part))
        .eq(sumOf(units)),
    );
    return [...share(first, left), ...share(units - first, parts - left)];
  }
  return share(quantity.div(unit).round(0).toNumber(), codes).map((units) => new Decimal(units).times(unit));
}

/** The number next to the middle that fits; the middle itself when none does, as with a few grams of cheap goods. */
function nearest(middle: number, least: number, most: number, fits: (value: number) => boolean): number {
  // The sums repeat after a thousand units at the latest.
  for (let distance = 0; distance <= 1000; distance++) {
    for (const value of [middle - distance, middle + distance]) {
      if (value >= least && value <= most && fits(value)) return value;
    }
  }
  return middle;
}
