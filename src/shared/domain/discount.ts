import { Decimal } from './decimal.ts';

export type DiscountType = 'ZERO' | 'PERCENT' | 'ABSOLUTE';

/** The discount of a receipt or of one row: `value` is a percent or an amount of money. */
export interface Discount {
  readonly type: DiscountType;
  readonly value: Decimal;
}

export const ZeroDiscount: Discount = { type: 'ZERO', value: new Decimal(0) };

export class NegativeDiscountValueException extends Error {
  override name = 'NegativeDiscountValueException';

  constructor() {
    super('Работа с наценкой не поддерживается.');
  }
}
