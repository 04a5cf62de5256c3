import { formatDecimal, formatInteger } from '#shared/format/number.ts';

/** Whole numbers without decimals, fractions with exactly three. */
export function formatQuantityInput(value: number, fractional: boolean): string {
  if (!fractional || Number.isInteger(value)) return formatInteger(value);
  return formatDecimal(value, { precision: 3, formatZeros: false });
}

type Options = {
  trimFraction?: boolean;
  max?: number;
  parse: (text: string) => number;
  format: (value: number) => string;
  fromPaste?: boolean;
};

/** Cuts a fraction to three digits and holds the number at `max`. */
export function normalizeQuantityInput(input: string, options: Options): string {
  const { trimFraction, max, parse, format, fromPaste = false } = options;
  const [, whole = input, fraction = ''] = input.match(/^([^.,]*[.,])(.*)$/s) ?? [];
  const digits = fraction.replace(/\s/g, '');
  const isCut = Boolean(trimFraction) && digits.length > 3;
  const text = isCut ? whole + digits.slice(0, 3) : input;
  const number = parse(text);
  if (max !== undefined && (number > max || (isCut && number === max))) return format(max);
  if (fromPaste && trimFraction && Number.isInteger(number)) return format(number);
  return text;
}

/** One step up or down in whole thousandths, so that 0,1 and 0,2 make 0,3; never past the bounds. */
export function stepQuantity(value: number, step: number, { min = 0, max = Number.MAX_SAFE_INTEGER }) {
  const next = (Math.round(value * 1000) + Math.round(step * 1000)) / 1000;
  return Math.min(max, Math.max(min, next));
}
