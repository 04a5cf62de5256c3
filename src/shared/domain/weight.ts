import { Decimal } from './decimal.ts';

/** How many of each unit make a kilogram. */
const IN_KILOGRAM: Readonly<Record<string, number>> = { г: 1000, кг: 1, т: 0.001 };

export const isWeightUnit = (uom: string | null | undefined): uom is string =>
  uom != null && Object.hasOwn(IN_KILOGRAM, uom);

/** A weight in the unit that a product is priced by; nothing for a unit that is no weight. */
export function fromKilograms(kilograms: number, uom: string | null | undefined): Decimal | undefined {
  return isWeightUnit(uom) ? new Decimal(kilograms).times(IN_KILOGRAM[uom]!).round(3) : undefined;
}
