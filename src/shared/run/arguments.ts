/*
 * Reads switches from an argument list and values from the registry's environment, and turns such
 * texts into typed values. The switch readers get their list from the caller. The number and
 * throttle parsers answer undefined for what they can't use, while parseBool answers a boolean for
 * any input.
 */
import { registry } from './registry.ts';

/** The text of a switch, written as "flag=text" or "flag text". */
export function getArgvValue(argv: readonly string[], flag: string): string | undefined {
  // The joined form wins wherever it stands, and "flag=" gives the empty text, not undefined.
  const joined = argv.find((argument) => argument.startsWith(`${flag}=`));
  if (joined !== undefined) return joined.slice(flag.length + 1);
  const position = argv.indexOf(flag);
  // Without the check, a missing flag (position -1) would take argv[0] as its text.
  const next = position < 0 ? undefined : argv[position + 1];
  return next?.startsWith('--') ? undefined : next;
}

export const hasArgvFlag = (argv: readonly string[], flag: string) =>
  argv.some((argument) => argument === flag || argument.startsWith(`${flag}=`));

/** A value of the environment; the empty text counts as absent. */
export const readEnvValue = (name: string): string | undefined => registry.env[name] || undefined;

export function parseBool(value: unknown): boolean {
  const text = String(value ?? '').toLowerCase();
  if (['1', 'true', 't'].includes(text)) return true;
  if (['0', 'false', 'f'].includes(text)) return false;
  // Any other text counts as true unless it is empty, such as 'yes'.
  return Boolean(value);
}

export function parsePositiveNumber(value: string | undefined): number | undefined {
  const number = Number(value || Number.NaN);
  return Number.isFinite(number) && number > 0 ? number : undefined;
}

export type NetworkThrottle = 'offline' | 'slow-3g' | 'fast-3g';

const THROTTLES = new Map<string, NetworkThrottle>([
  ['offline', 'offline'],
  ['slow-3g', 'slow-3g'],
  ['slow3g', 'slow-3g'],
  ['fast-3g', 'fast-3g'],
  ['fast3g', 'fast-3g'],
]);

/**
 * 'SLOW_3G' becomes 'slow-3g' before the lookup; undefined takes the empty default and finds
 * nothing.
 */
export const parseNetworkThrottle = (value = ''): NetworkThrottle | undefined =>
  THROTTLES.get(value.toLowerCase().replaceAll('_', '-'));
