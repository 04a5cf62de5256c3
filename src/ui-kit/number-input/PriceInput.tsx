import { formatPrice, parsePrice } from '#shared/format/price.ts';
import { useMaxPrice } from '../config/index.ts';
import { NumberField, type NumberFieldProps } from './NumberField.tsx';
import { refuseKeys } from './refuse-keys.ts';

type Props = Omit<NumberFieldProps, 'onlyPositive' | 'format' | 'parse'> & { disallowSpaces?: boolean };

/** A price; the value is in whole kopecks. */
export function PriceInput({ min = 0, max, disallowSpaces = false, onKeyDown, ...props }: Props) {
  const maxPrice = useMaxPrice();
  return (
    <NumberField
      inputMode="decimal"
      {...props}
      onlyPositive
      min={min}
      max={max ?? maxPrice}
      format={formatPrice}
      parse={parsePrice}
      onKeyDown={refuseKeys(disallowSpaces ? ['-', ' '] : ['-'], onKeyDown)}
    />
  );
}
