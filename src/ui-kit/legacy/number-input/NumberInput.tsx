/*
 * Wraps `NumberField` with two pairs of bounds: the caller's and the control's own. The narrower
 * one wins on each side.
 */
import { clsx } from 'clsx';
import { NumberField, type NumberFieldProps } from '../../number-input/NumberField.tsx';

export type NumberInputProps = Omit<NumberFieldProps, 'onlyPositive' | 'normalizeInput' | 'dataTestId'> & {
  /** What the control itself can hold, whatever its caller's bounds. */
  minPossible?: number;
  maxPossible?: number;
  testId?: string;
};

export function NumberInput(props: NumberInputProps) {
  const { minPossible = Number.MIN_SAFE_INTEGER, maxPossible = Number.MAX_SAFE_INTEGER, testId, ...field } = props;
  // A bound left out becomes the control's own, so the comparison below never meets undefined. A
  // `max` of 5000 under a `maxPossible` of 100 gives 100.
  const { min = minPossible, max = maxPossible, className } = field;
  const least = Math.max(min, minPossible);
  const most = Math.min(max, maxPossible);
  return (
    <NumberField {...field} min={least} max={most} dataTestId={testId} className={clsx('form-control', className)} />
  );
}
