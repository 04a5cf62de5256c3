import { type ChangeEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { formatDecimal, parseDecimal } from '#shared/format/number.ts';

type Options = {
  value: number;
  /** Shown as an empty field. */
  defaultValue?: number;
  fractional?: boolean;
  onChange: (value: number) => void;
  parseValue?: (text: string) => number;
  formatValue?: (value: number) => string;
  max?: number;
};

/** The typed number with a point, or nothing when the text has a character that doesn't belong. */
function cleanNumber(text: string, fractional: boolean): string | undefined {
  if (!(fractional ? /^[\d., ]*$/ : /^[\d ]*$/).test(text)) return;
  const [whole, ...rest] = text.replaceAll(' ', '').split(/[.,]/);
  return rest.length ? `${whole}.${rest.join('')}` : whole;
}

/** The text of a number field: as typed while its caller keeps the reported number, else the caller's number. */
export function useNumericFilter(options: Options) {
  const { value, defaultValue, fractional = false, onChange, max } = options;
  const { parseValue = parseDecimal, formatValue = formatDecimal } = options;
  const [inputValue, setInputValue] = useState(() => formatValue(value));
  const [parsed, setParsed] = useState(value);

  const rebuild = () => {
    const shown = max === undefined ? value : Math.min(value, max);
    setInputValue(shown === defaultValue ? '' : formatValue(shown));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new number or text is a reason to look again
  useLayoutEffect(() => {
    if (value === parsed) return;
    setParsed(value);
    rebuild();
  }, [value, parsed]);

  const wasFractional = useRef(fractional);
  // biome-ignore lint/correctness/useExhaustiveDependencies: happens at the change alone
  useEffect(() => {
    if (wasFractional.current && !fractional) onChange(Math.floor(value));
    wasFractional.current = fractional;
  }, [fractional]);

  return {
    inputValue,
    handleInputChange: ({ target }: ChangeEvent<HTMLInputElement>) => {
      const cleaned = cleanNumber(target.value, fractional);
      if (cleaned === undefined) return;
      setInputValue(target.value);
      const number = parseValue(cleaned);
      setParsed(number);
      onChange(number);
    },
    handleInputBlur: rebuild,
  };
}
