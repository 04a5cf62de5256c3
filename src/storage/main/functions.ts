import { tails, zeroAlphaNumeric } from '../search-text.ts';

const HOUR = 3_600_000;

/** Milliseconds to wait before the next attempt to send: doubling up to half a day, then half a day more each time. */
export function sendDelay(attempts: number | null): number {
  if (!attempts) return 0;
  return attempts <= 12 ? 2 ** attempts * 10_000 : (attempts - 12) * 12 * HOUR;
}

// The library hands over values as they are stored; the scripts name the right columns.
// biome-ignore lint/suspicious/noExplicitAny: each function names the type of its column
type SqlFunction = (value: any) => string | number;

const createExtension = (name: string, cb: SqlFunction, options: { deterministic?: boolean } = {}) => ({
  name,
  cb,
  options,
});

/** The functions that every connection has; the scripts' triggers call them. */
export const sqlExtensions = [
  createExtension('zeroAlphaNumeric', zeroAlphaNumeric, { deterministic: true }),
  createExtension('tails', tails, { deterministic: true }),
  createExtension('sendDelay', sendDelay, { deterministic: true }),
];
