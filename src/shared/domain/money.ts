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
