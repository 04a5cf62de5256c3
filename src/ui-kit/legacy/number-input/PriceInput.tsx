import { formatPrice, MAX_PRICE_IN_KOPECKS, parsePrice } from '#shared/format/price.ts';
import { NumberInput } from './NumberInput.tsx';
import { DECIMAL_KEYBOARD, type UnitInputProps } from './PercentInput.tsx';

/** Its value and `maxPrice` are kopecks. */
export const PriceInput = ({ maxPrice, ...props }: UnitInputProps & { maxPrice?: number }) => (
  <NumberInput
    {...DECIMAL_KEYBOARD}
    {...props}
    max={maxPrice}
    minPossible={0}
    maxPossible={MAX_PRICE_IN_KOPECKS}
    format={formatPrice}
    parse={parsePrice}
    emptyZero
  />
);
