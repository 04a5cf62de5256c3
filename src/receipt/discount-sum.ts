import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, NegativeDiscountValueException } from '#shared/domain/discount.ts';

const ZERO = new Decimal(0);
const HUNDREDTH = new Decimal('0.01');

/**
 * What a discount takes from a sum. An amount of money is neither rounded nor capped: whoever changes a receipt keeps
 * it within the sum.
 */
export function discountSum(sum: Decimal, { type, value }: Discount): Decimal {
  if (type === 'ZERO') return ZERO;
  if (value.lt(0)) throw new NegativeDiscountValueException();
  if (type === 'ABSOLUTE') return value;
  if (value.gt(100)) throw new Error('Значение процента выше 100');
  return sum.times(value).times(HUNDREDTH).round(2);
}
