import { useLayoutEffect, useRef, useState } from 'react';
import { formatDecimal, parseDecimal } from '#shared/format/number.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import { type NumberValidator, validateDecimal } from './validators.ts';

export type NumberInputOptions = {
  value: number;
  min?: number;
  max?: number;
  /** 0 is shown as an empty field. */
  emptyZero?: boolean;
  format?: (value: number) => string;
  parse?: (text: string) => number;
  validate?: NumberValidator;
  /** Rewrites an accepted text before it is read and kept. */
  normalizeInput?: (text: string, source: { fromPaste: boolean }) => string;
  onChange: (value: number) => void;
};

/** The text of a number field: it keeps what the cashier types as long as the caller keeps the number reported for it. */
export function useNumberInputProps(options: NumberInputOptions) {
  const { value, emptyZero, format = formatDecimal, parse = parseDecimal, validate = validateDecimal } = options;
  const { normalizeInput, onChange } = options;
  const min = Math.max(options.min ?? Number.MIN_SAFE_INTEGER, Number.MIN_SAFE_INTEGER);
  const max = Math.min(options.max ?? Number.MAX_SAFE_INTEGER, Number.MAX_SAFE_INTEGER);
  const formatted = emptyZero && value === 0 ? '' : format(value);
  const [raw, setRaw] = useState(formatted);
  const isPaste = useRef(false);
  /** Why the last edit was refused or shortened. */
  const [limit, setLimit] = useState<string>();

  const shownNumber = Math.min(max, Math.max(min, parse(raw)));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new value or text is a reason to look again
  useLayoutEffect(() => {
    if (value !== shownNumber) setRaw(formatted);
  }, [value, raw]);

  return {
    raw,
    setRaw,
    formatted,
    limit,
    handleChange: (typed: string) => {
      const fromPaste = isPaste.current;
      isPaste.current = false;
      if (typed.trim() && validate(typed) !== null) return;
      const wished = parse(typed);
      if (wished > max) setLimit(sharedUiTxt('number-input.most', { limit: format(max) }));
      else if (wished < min) setLimit(sharedUiTxt('number-input.least', { limit: format(min) }));
      else setLimit(undefined);
      const text = normalizeInput ? normalizeInput(typed, { fromPaste }) : typed;
      const number = parse(text);
      if (number > max || number < min) return;
      setRaw(text);
      onChange(number);
    },
    handleBlur: () => {
      setRaw(formatted);
      setLimit(undefined);
    },
    markPaste: () => {
      isPaste.current = true;
    },
  };
}
