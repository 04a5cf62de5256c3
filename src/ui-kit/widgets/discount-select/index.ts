export type { FieldDiscount } from './conversion.ts';
export { DiscountInput, DiscountSelect, DiscountTypeRadio } from './DiscountSelect.tsx';
