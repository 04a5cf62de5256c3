/*
 * Offers the number fields under one name; the special ones are attached to NumberField itself.
 */
import { NumberField } from './NumberField.tsx';
import { PercentInput } from './PercentInput.tsx';
import { PriceInput } from './PriceInput.tsx';
import { QuantityInput } from './QuantityInput.tsx';

export const NumberInput = Object.assign(NumberField, {
  Price: PriceInput,
  Percent: PercentInput,
  Quantity: QuantityInput,
});
