import { Decimal } from '#shared/domain/decimal.ts';

/**
 * Shares a quantity among several codes so that the rounded sums of the lines still add up to the sum of the whole:
 * halves it again and again, each time at the place nearest to the middle where the two rounded sums agree.
 */
export function shareQuantity(quantity: Decimal, price: Decimal, codes: number): Decimal[] {
  const unit = quantity.mod(1).eq(0) && quantity.gte(codes) ? 1 : 0.001;
  const kopecksOf = (units: number) => price.times(unit).times(units).times(100).round(0).toNumber();

  function share(units: number, parts: number): number[] | undefined {
    if (parts === 1) return [units];
    const left = Math.floor(parts / 2);
    const middle = Math.round((units * left) / parts);
    const sum = kopecksOf(units);
    for (const first of outwards(middle, left, units - (parts - left))) {
      if (kopecksOf(first) + kopecksOf(units - first) !== sum) continue;
      const before = share(first, left);
      const after = before && share(units - first, parts - left);
      if (after) return [...before, ...after];
    }
    return undefined;
  }

  const units = quantity.div(unit).round(0).toNumber();
  // A few grams of cheap goods may have no such place.
  const shares = share(units, codes) ?? evenly(units, codes);
  return shares.map((part) => new Decimal(part).times(unit));
}

/** The numbers around the middle, the nearest first. The sums repeat after a thousand units at the latest. */
function* outwards(middle: number, least: number, most: number) {
  for (let distance = 0; distance <= 1000; distance++) {
    for (const value of distance === 0 ? [middle] : [middle - distance, middle + distance]) {
      if (value >= least && value <= most) yield value;
    }
  }
}

function evenly(units: number, parts: number): number[] {
  return Array.from(
    { length: parts },
    (_, part) => Math.floor((units * (part + 1)) / parts) - Math.floor((units * part) / parts),
  );
}
