import { Decimal } from '../domain/decimal.ts';

export interface FormatterConfig {
  /** Decimal places that the value is rounded to; 2 when absent. */
  precision?: number;
  /** Drops the trailing zeros of the fraction; so when absent. */
  formatZeros?: boolean;
}

export const FR_DECIMAL_FORMATTER_CONFIG: FormatterConfig = { formatZeros: false, precision: 2 };

const PLAIN_DECIMAL = /^-?(?:\d+\.?\d*|\.\d+)(?:e([+-]?\d+))?$/i;
// Written out, 1e99999999 would be a hundred million digits.
const MAX_EXPONENT = 30;

/** Numbers are rounded from their binary value and texts as exact decimals: 1.005 gives 1 and "1.005" gives 1,01. */
export function formatDecimal(rawValue: number | string, config?: FormatterConfig): string {
  const { precision = 2, formatZeros = true } = config ?? {};
  const fixed = typeof rawValue === 'number' ? fixNumber(rawValue, precision) : fixText(rawValue, precision);
  const [whole = '', fraction = ''] = fixed.split('.');
  const shown = formatZeros ? fraction.replace(/0+$/, '') : fraction;
  return groupDigits(whole) + (shown && `,${shown}`);
}

/** Rounds with the sign of the unrounded value, so that -0.001 keeps it. */
function fixNumber(value: number, precision: number): string {
  return (Number.isFinite(value) ? value : 0).toFixed(precision);
}

function fixText(text: string, precision: number): string {
  const plain = clearDecimalFormatting(text);
  const match = PLAIN_DECIMAL.exec(plain);
  if (!match || Math.abs(Number(match[1] ?? 0)) > MAX_EXPONENT) return fixNumber(0, precision);
  const value = new Decimal(plain);
  return (value.lt(0) ? '-' : '') + value.abs().toFixed(precision);
}

/** Writes a space between the groups of three digits of a whole part. */
export function groupDigits(whole: string): string {
  return whole.replace(/\B(?=(\d{3})+$)/g, ' ');
}

export function formatFrDecimal(value: number | string): string {
  return formatDecimal(value, FR_DECIMAL_FORMATTER_CONFIG);
}

/** A configuration that is given replaces the default of three places whole. */
export function formatQuantity(qty: number | string, config: FormatterConfig = { precision: 3 }): string {
  return formatDecimal(qty, config);
}

export function formatPercent(percent: number | string): string {
  return formatDecimal(percent, { precision: 6 });
}

export function formatInteger(value: number): string {
  return (value < 0 ? '-' : '') + groupDigits(Math.abs(value).toFixed(0));
}

/** Takes blanks out and turns the first comma into a point. */
export function clearDecimalFormatting(str: string): string {
  return str.replace(/\s/g, '').replace(',', '.');
}

/** Reads what the cashier typed; what can't be read is 0. */
export function parseDecimal(value: string, config?: { precision?: number }): number {
  if (Number(value) > Number.MAX_SAFE_INTEGER) return Number.MAX_SAFE_INTEGER;
  const number = Number.parseFloat(clearDecimalFormatting(value)) || 0;
  return Number(number.toFixed(config?.precision ?? 2));
}

export function parsePercent(percent: string): number {
  return parseDecimal(percent, { precision: 6 });
}
