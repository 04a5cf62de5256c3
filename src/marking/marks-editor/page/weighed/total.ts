import { Decimal } from '#shared/domain/decimal.ts';
import { clearDecimalFormatting, formatFrDecimal } from '#shared/format/number.ts';

const read = (text: string) => new Decimal(clearDecimalFormatting(text) || 0);

/** The sum of a line; the price is in currency units. */
export const calcTotalPrice = (price: string, weight: string): string =>
  formatFrDecimal(read(weight).times(read(price)).round(2).toFixed());
