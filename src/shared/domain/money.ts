import { Decimal, type DecimalSource } from './decimal.ts';

/** A sum in whole kopecks. */
export type Kopecks = number & { readonly __unit: 'kopecks' };

/** Takes a whole number as kopecks; a fraction here is a programming fault. */
export function kopecks(value: number): Kopecks {
  if (!Number.isSafeInteger(value)) throw new Error(`Not a whole number of kopecks: ${value}`);
  return value as Kopecks;
}

/** Currency units to whole kopecks, half up. */
export function toKopecks(units: DecimalSource): Kopecks {
  return kopecks(new Decimal(units).times(100).round(0).toNumber());
}

/** Whole kopecks to currency units. */
export function fromKopecks(value: Kopecks): Decimal {
  return new Decimal(value).div(100);
}

/** The same for peers that take a plain number. */
export const toUnits = (value: Kopecks): number => fromKopecks(value).toNumber();

/** Whole kopecks as currency units with two decimals and a point, as peers read them: 5 is "0.05". */
export function toUnitsText(value: Kopecks): string {
  const digits = String(Math.abs(value)).padStart(3, '0');
  return `${value < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** Cuts an amount into parts by ratios; what the cutting leaves goes out one kopeck each, from the first part on. */
export function Allocate(amount: Kopecks, ratios: readonly number[]): Kopecks[] {
  const total = BigInt(ratios.reduce((sum, ratio) => sum + ratio, 0));
  // The product of two sums passes what a number holds exactly.
  const shares = ratios.map((ratio) => Number((BigInt(amount) * BigInt(ratio)) / total));
  const leftover = amount - shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share, index) => kopecks(index < Math.abs(leftover) ? share + Math.sign(leftover) : share));
}
