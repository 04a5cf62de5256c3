/*
 * Takes a price typed in roubles and reports it in kopecks, so '12,34' is 1234. Without a max of
 * its own it uses the one from the configuration.
 */
import { formatPrice, parsePrice } from '#shared/format/price.ts';
import { useMaxPrice } from '../config/index.ts';
import { NumberField, type NumberFieldProps } from './NumberField.tsx';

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
      onKeyDown={(event) => {
        // The caller's handler still runs for a blocked space and can see that it was prevented.
        if (disallowSpaces && event.key === ' ') event.preventDefault();
        onKeyDown?.(event);
      }}
    />
  );
}
