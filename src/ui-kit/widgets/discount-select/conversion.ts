export type DiscountType = 'PERCENT' | 'ABSOLUTE';

/** A percent, or an amount in kopecks, which may have a fraction: whoever saves it rounds it, once. */
export type FieldDiscount = { type: DiscountType; value: number };

/** What is taken off a sum, in kopecks. */
export const discountAmount = ({ type, value }: FieldDiscount, subAmount: number) =>
  type === 'PERCENT' ? (value * subAmount) / 100 : value;

export const discountedPrice = (discount: FieldDiscount, subAmount: number) =>
  Math.max(0, subAmount - discountAmount(discount, subAmount));

/** The same discount in the other form. */
export function convertDiscount(value: number, type: DiscountType, subAmount: number): FieldDiscount {
  if (value === 0 || subAmount === 0) return { type, value: 0 };
  return { type, value: type === 'PERCENT' ? (value * 100) / subAmount : (value / 100) * subAmount };
}
