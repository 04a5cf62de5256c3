import { clsx } from 'clsx';
import { parseDecimal } from '#shared/format/number.ts';
import { NumberField, type NumberFieldProps } from '../../number-input/NumberField.tsx';

export type NumberInputProps = Omit<NumberFieldProps, 'onlyPositive' | 'normalizeInput' | 'dataTestId'> & {
  /** What the control itself can hold, whatever its caller's bounds. */
  minPossible?: number;
  maxPossible?: number;
  testId?: string;
};

/** A number beyond the bounds may be typed: it is reported, and shown once the field is left, as the nearest bound. */
export function NumberInput(props: NumberInputProps) {
  const { minPossible = Number.MIN_SAFE_INTEGER, maxPossible = Number.MAX_SAFE_INTEGER, testId, ...field } = props;
  const { min = minPossible, max = maxPossible, parse = parseDecimal, className } = field;
  const least = Math.max(min, minPossible);
  const most = Math.min(max, maxPossible);
  return (
    <NumberField
      {...field}
      min={least}
      max={most}
      parse={(text) => Math.min(most, Math.max(least, parse(text)))}
      dataTestId={testId}
      className={clsx('form-control', className)}
    />
  );
}
