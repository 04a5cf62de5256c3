/*
 * A percentage field from 0 to 100, plus the keyboard settings and prop type that the price field
 * shares with it.
 */
import { formatPercent, parsePercent } from '#shared/format/number.ts';
import { NumberInput, type NumberInputProps } from './NumberInput.tsx';

/**
 * Both "12,5" and "12.5" match. Spread before the caller's props, so a caller may override it.
 */
export const DECIMAL_KEYBOARD = { inputMode: 'decimal', pattern: '[0-9]*([,.][0-9]+)?' } as const;

type Fixed = 'min' | 'max' | 'minPossible' | 'maxPossible' | 'emptyZero' | 'format' | 'parse' | 'validate';
/** Of a field whose unit and bounds are settled. */
export type UnitInputProps = Omit<NumberInputProps, Fixed>;

export const PercentInput = (props: UnitInputProps) => (
  <NumberInput
    {...DECIMAL_KEYBOARD}
    {...props}
    minPossible={0}
    maxPossible={100}
    format={formatPercent}
    parse={parsePercent}
    emptyZero
  />
);
