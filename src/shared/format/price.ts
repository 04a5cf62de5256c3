import type { Kopecks } from '../domain/money.ts';
import { formatPercent, groupDigits, parseDecimal } from './number.ts';

/** 99 999 999 999,99: the upper bound of price inputs. */
export const MAX_PRICE_IN_KOPECKS = 9999999999999;

/**
 * A number of kopecks as currency units with two decimals; the sign is that of the rounded sum. For fields, devices and
 * files: what a person reads on the screen is `priceInText`.
 */
export function formatPrice(rawPenny: number): string {
  const units = (Number.isFinite(rawPenny) ? rawPenny / 100 : 0).toFixed(2);
  const [whole = '', fraction] = units.replace(/^-(?=0\.00$)/, '').split('.');
  return `${groupDigits(whole)},${fraction}`;
}

/** A sum on the screen. It never breaks across lines: of one cut in two the first half is read. */
export const priceInText = (kopecks: number) => formatPrice(kopecks).replaceAll(' ', '\u00a0');

/** The value of a discount: kopecks of an absolute one, a percent of the other. */
export function formatDiscount(discount: { type: string; value: number }): string {
  if (discount.type === 'ABSOLUTE') return formatPrice(discount.value);
  if (discount.type === 'PERCENT') return `${formatPercent(discount.value)}%`;
  return '0';
}

/** Currency units to whole kopecks, rounded from the binary value. */
export function toPenny(roubles: number): Kopecks {
  return Number((roubles * 100).toFixed(0)) as Kopecks;
}

/** A typed price in currency units to whole kopecks. */
export function parsePrice(roubles: string): Kopecks {
  return toPenny(parseDecimal(roubles));
}
