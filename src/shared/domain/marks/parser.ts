/*
 * Parses a marking code under one of two sets of rules and answers from the result: whether it
 * fits a mark type, and which GTIN, serial, short text or weight it holds. The functions take the
 * raw text and go through getTrackingCodeForCountry, so they share no state and need no order of
 * calls. A text that can't be read gives null or false.
 */
import type { MarkType } from '../goods.ts';
import { validateGroupTobaccoPack, validateSingleTobaccoPack } from './tobacco.ts';
import { isTrackingCodeValidWithType, toDisplayString } from './tracking/code.ts';
import { fromDataMatrixString } from './tracking/parse-ru.ts';
import { fromDataMatrixStringUz } from './tracking/parse-uz.ts';
import { findTrackingType, isFullTrackingCode, type TrackingCode, tobaccoSinglePackType1 } from './tracking/types.ts';

/** The two sets of rules; every country's codes go by one of them. */
export type RuleCountry = 'ru' | 'uz';

export function getTrackingCodeForCountry(code: string, country: RuleCountry): TrackingCode | null {
  const text = code.replaceAll('è', '');
  return country === 'uz' ? fromDataMatrixStringUz(text) : fromDataMatrixString(text);
}

const RU_TOBACCO_TYPES: readonly MarkType[] = ['TOBACCO', 'OTP', 'NCP'];

export function validateCodeByType(code: string, markType: MarkType, country: RuleCountry): boolean {
  if (country === 'ru' && RU_TOBACCO_TYPES.includes(markType)) {
    // A match settles it without the comparison with the full text below; a code that fits neither
    // pattern still gets that second check.
    if (validateSingleTobaccoPack(code) || validateGroupTobaccoPack(code)) return true;
  }
  const type = findTrackingType(country === 'uz' ? 'UZ' : 'RU', markType);
  const parsed = getTrackingCodeForCountry(code, country);
  if (!type || !parsed || !isFullTrackingCode(parsed)) return false;
  // These parts aren't restored, so a weighed milk code never equals its full text.
  const hasMore = parsed.weight !== undefined || parsed.shelfLifeDateString || parsed.unsupportedTags;
  // With undefined only the group is checked. Otherwise the restored text must equal the scanned
  // one, so even a trailing separator fails.
  return isTrackingCodeValidWithType(parsed, type, hasMore ? undefined : code.replaceAll('è', ''));
}

export function getGtinByCountry(code: string, country: RuleCountry): string | null {
  return getTrackingCodeForCountry(code, country)?.gtin ?? null;
}

export function getSerialByCountry(code: string, country: RuleCountry): string | null {
  return getTrackingCodeForCountry(code, country)?.serial ?? null;
}

/** The short text that stands for a code on the screen. */
export function getGtinWithSerialByCountry(code: string, country: RuleCountry): string | null {
  const parsed = getTrackingCodeForCountry(code, country);
  if (!parsed) return null;
  // Both parsers put this very set on a pack without identifiers, so comparing by reference is
  // enough. They set no dataSourceTrackingType, so toDisplayString would write (01) and (21) into
  // a text that has neither.
  if (parsed.markingCodeFormat === tobaccoSinglePackType1) return `${parsed.gtin}${parsed.serial}`;
  return toDisplayString(parsed);
}

/** Net weight in kilograms. */
export function getWeightByCountry(code: string, country: RuleCountry): number | null {
  const parsed = getTrackingCodeForCountry(code, country);
  // A weight of 0 comes out as null too, and the Uzbek parser gives no weight.
  return (parsed && isFullTrackingCode(parsed) && parsed.weight) || null;
}
