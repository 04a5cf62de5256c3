import { useLayoutEffect, useRef, useState } from 'react';
import { formatDecimal, parseDecimal } from '#shared/format/number.ts';
import { validateDecimal } from './validators.ts';
import { type NumberRules, whyRefused } from './why-refused.ts';

export type NumberInputOptions = NumberRules & {
  value: number;
  /** 0 is shown as an empty field. */
  emptyZero?: boolean;
  /** Rewrites an accepted text before it is read and kept. */
  normalizeInput?: (text: string, source: { fromPaste: boolean }) => string;
  onChange: (value: number) => void;
  /** What is reported while a text is refused, in place of the number that was there before the cashier came to the field. */
  whileRefused?: number;
};

/** What stands in the field and was not taken, as long as the caller's number stays what it was. */
type Refusal = { text: string; reason: string; value: number };

/**
 * The text of a number field: it keeps what the cashier types as long as the caller keeps the number reported for it. What
 * can't be taken stays readable with its reason.
 */
export function useNumberInputProps(options: NumberInputOptions) {
  const { value, emptyZero, format = formatDecimal, parse = parseDecimal, validate = validateDecimal } = options;
  const { normalizeInput, onChange, whileRefused } = options;
  const min = Math.max(options.min ?? Number.MIN_SAFE_INTEGER, Number.MIN_SAFE_INTEGER);
  const max = Math.min(options.max ?? Number.MAX_SAFE_INTEGER, Number.MAX_SAFE_INTEGER);
  const formatted = emptyZero && value === 0 ? '' : format(value);
  const [raw, setRaw] = useState(formatted);
  const isPaste = useRef(false);
  const [lastRefusal, setRefusal] = useState<Refusal>();
  const refusal = lastRefusal?.value === value ? lastRefusal : undefined;

  const shownNumber = Math.min(max, Math.max(min, parse(raw)));
  /** What a refused text leaves in force: of "150" neither its bound nor the "15" that it began with. */
  const before = useRef(value);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new value or text is a reason to look again
  useLayoutEffect(() => {
    if (value === shownNumber) return;
    before.current = value;
    setRaw(formatted);
  }, [value, raw]);

  return {
    raw: refusal?.text ?? raw,
    setRaw,
    formatted,
    refusal: refusal?.reason,
    handleChange: (typed: string) => {
      const fromPaste = isPaste.current;
      isPaste.current = false;
      const reason = whyRefused(typed, { min, max, format, parse, validate });
      if (reason) {
        const reported = whileRefused ?? before.current;
        setRefusal({ text: typed, reason, value: reported });
        if (reported !== value) onChange(reported);
        return;
      }
      setRefusal(undefined);
      const text = normalizeInput ? normalizeInput(typed, { fromPaste }) : typed;
      setRaw(text);
      onChange(parse(text));
    },
    handleBlur: () => {
      setRaw(formatted);
      if (!refusal) before.current = value;
      // An emptied field has nothing to be put right.
      if (!refusal?.text.trim()) setRefusal(undefined);
    },
    markPaste: () => {
      isPaste.current = true;
    },
  };
}
