/*
 * Decides whether a parsed code belongs to a group, and writes parsed codes back as text. The
 * check first looks at the groups the parser found possible, then rebuilds the text in the wanted
 * group's layout and compares it with the scan. Equality shows that the parts, their order and the
 * separators are those of the full code, with nothing left over.
 */
import { GS } from '../code-text.ts';
import { withoutFNC1 } from './tags.ts';
import {
  allTobaccoGroupPackSet,
  allTobaccoSinglePack1Set,
  allTobaccoSinglePack2Set,
  type FullTrackingCode,
  TRACKING_TYPES,
  type TrackingCode,
  type TrackingType,
  tobaccoGroupPack,
  tobaccoSinglePackType1,
  tobaccoSinglePackType2,
} from './types.ts';

/** The text that a code of its group must have; empty when the group is unknown or the code lacks a part. */
export function restoreFullStringCode(code: FullTrackingCode): string {
  // Only the price falls back to an empty text, so a tobacco pack can be joined without it;
  // another missing part stays undefined and empties the result in join.
  const { gtin, serial, validationKeyId, validationKey, scannedMRP = '', volumeRaw, markingCodeFormat } = code;
  const keyPair = () => join('01', gtin, '21', serial, GS, '91', validationKeyId, GS, '92', validationKey);
  const shortKey = () => join('01', gtin, '21', serial, GS, '93', validationKey);

  const { form } = TRACKING_TYPES[code.dataSourceTrackingType ?? 'UNKNOWN'];
  switch (form) {
    case 'keyPair':
      return keyPair();
    case 'shortKey':
      return shortKey();
    case 'eitherKey':
      return validationKeyId ? keyPair() : shortKey();
    case 'tobacco':
      if (contains(markingCodeFormat, tobaccoSinglePackType1)) return join(gtin, serial, scannedMRP, validationKey);
      if (contains(markingCodeFormat, tobaccoSinglePackType2)) return shortKey();
      if (!contains(markingCodeFormat, tobaccoGroupPack)) return '';
      return join('01', gtin, '21', serial, GS, '8005', scannedMRP, GS, '93', validationKey);
    case 'beer':
      if (markingCodeFormat?.has('BEER_ALCOHOL')) return shortKey();
      // volumeRaw keeps its first digit, the number of decimals: 1000300 goes back as scanned,
      // while the volume computed from it, 30, could not restore it.
      return markingCodeFormat?.has('BEER_ALCOHOL_WITH_VOLUME') ? join(shortKey(), GS, '335', volumeRaw) : '';
    case 'empty':
      return '';
  }
}

function join(...parts: (string | undefined)[]): string {
  // One missing part empties the whole text, which no parsed code equals, so an incomplete code
  // fails the comparison.
  return parts.includes(undefined) ? '' : parts.join('');
}

function contains<T>(set: ReadonlySet<T> | undefined, members: ReadonlySet<T>): boolean {
  return set !== undefined && [...members].every((member) => set.has(member));
}

/** A short text for people: GTIN and serial, and the price of a tobacco code. */
export function toDisplayString(code: TrackingCode): string {
  const { gtin, serial, scannedMRP = '', markingCodeFormat, dataSourceTrackingType } = code;
  const form = dataSourceTrackingType && TRACKING_TYPES[dataSourceTrackingType].form;
  if (form === 'empty') return '';
  // A code without dataSourceTrackingType has no form and gets this text as well.
  if (form !== 'tobacco') return `(01)${gtin}(21)${serial}`;
  if (contains(markingCodeFormat, tobaccoSinglePackType1)) return `${gtin}${serial}${scannedMRP}`;
  if (contains(markingCodeFormat, tobaccoSinglePackType2)) return `01${gtin}21${serial}`;
  return contains(markingCodeFormat, tobaccoGroupPack) ? `01${gtin}21${serial}8005${scannedMRP}` : '';
}

/** Whether the code belongs to the group; with the scanned text also whether that is the group's full code. */
export function isTrackingCodeValidWithType(code: FullTrackingCode, type: TrackingType, rawText?: string): boolean {
  if (!fitsGroup(code.possibleTrackingTypes, type)) return false;
  // The group is set on a copy, because restoreFullStringCode picks the layout by it and the
  // parsers leave it out.
  return (
    rawText === undefined || restoreFullStringCode({ ...code, dataSourceTrackingType: type }) === withoutFNC1(rawText)
  );
}

function fitsGroup(possible: ReadonlySet<TrackingType>, type: TrackingType): boolean {
  switch (type) {
    case 'TOBACCO':
    case 'OTP':
      // The parser gives a whole set for each tobacco layout, so one of them must be contained in
      // full. Other groups may stand beside it, as when a short key after a serial of 7 also fits
      // beer.
      return [allTobaccoSinglePack1Set, allTobaccoSinglePack2Set, allTobaccoGroupPackSet].some((set) =>
        contains(possible, set),
      );
    case 'NICOTINE_CONTAINING':
      return contains(possible, allTobaccoSinglePack1Set) || contains(possible, allTobaccoGroupPackSet);
    default:
      return possible.has(type);
  }
}
