import { COUNTRIES, type CountryRules } from '../domain/country.ts';
import { getCurrentAppLanguage } from '../texts/texts.ts';

/** Cuts a text into pieces of these lengths and one with the rest; empty pieces are dropped. */
export function splitByIndex(str: string, countCharactersInGroup: readonly number[]): string[] {
  const pieces: string[] = [];
  let start = 0;
  for (const count of countCharactersInGroup) {
    pieces.push(str.slice(start, start + count));
    start += count;
  }
  return [...pieces, str.slice(start)].filter(Boolean);
}

/** Parts the country's prefix from the digits of a number that may still be being typed. */
export function splitPhone(phone: string) {
  const prefix = /^(?:\+?7|8|\+(?!\s))/.exec(phone)?.[0] ?? '';
  const number = phone.slice(prefix.length);
  return { prefix, digits: number.replace(/\s/g, ''), endsWithSpace: /\s$/.test(number) };
}

/** Groups the digits of a phone number after each keystroke. */
export function formatPhone(value: string | null | undefined): string {
  const typed = /^[\d\s()+-]*/.exec(value ?? '')?.[0].trimStart() ?? '';
  // Brackets and dashes are the cashier's own formatting.
  if (/[()-]/.test(typed)) return typed;
  const { prefix, digits, endsWithSpace } = splitPhone(typed);
  const groups = splitByIndex(digits, [3, 3, 2, 2, 2, 2]);
  if (!groups.length) return prefix;
  return prefix + (prefix === '' || prefix === '+' ? '' : ' ') + groups.join(' ') + (endsWithSpace ? ' ' : '');
}

const PREFIXES = Object.values(COUNTRIES).flatMap(({ phone }) =>
  phone.prefixes.map((text) => ({ text, digits: text.replace('+', ''), rest: phone.digits })),
);

/**
 * The digits of a number as neighbours dial it: without the prefix of any of our countries. A part of one has a prefix where
 * it shows: "+7 701", "8 (701".
 */
export function localDigits(typed: string): string {
  const text = typed.trim();
  const digits = text.replace(/\D/g, '');
  const prefix = PREFIXES.find((one) => {
    if (digits.length === one.digits.length + one.rest) return digits.startsWith(one.digits);
    const isShown = one.text.startsWith('+') || /[\s(-]/.test(text.charAt(one.text.length));
    return isShown && text.startsWith(one.text) && digits.length > one.digits.length;
  });
  return digits.slice(prefix?.digits.length ?? 0);
}

/** How a number begins there, for a text: "8 или +7"; abroad with a plus. */
export const phoneBeginnings = (country: CountryRules | undefined): string =>
  // The browser's own lists say "or" in Uzbek.
  (country?.phone.prefixes ?? ['+']).join(getCurrentAppLanguage() === 'uz' ? ' yoki ' : ' или ');
