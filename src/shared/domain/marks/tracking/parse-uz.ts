/*
 * Reads a code under the Uzbek rules. Text with identifiers is split into tags and its groups are
 * looked up by the lengths of its parts; other text is tried as a tobacco pack. Both ways return
 * null when GTIN or serial is missing.
 */
import { CHARACTER_SET_82, hasIdentifiers, parseTagToValue, SupportedAIs, withoutFNC1 } from './tags.ts';
import {
  type FullTrackingCode,
  type TrackingCode,
  type TrackingType,
  tobaccoSinglePackType1,
  tobaccoSinglePackType2,
} from './types.ts';

export function fromDataMatrixStringUz(text: string): TrackingCode | null {
  const code = withoutFNC1(text);
  return hasIdentifiers(code) ? parseDMUz(code) : parseTobaccoUz(code);
}

interface Layout {
  /**
   * Lengths are exact counts of characters, not minimums.
   */
  serial: number;
  /**
   * When left out, a key identifier in the code is not looked at.
   */
  keyId?: number;
  key: number;
  types: TrackingType[];
  format?: FullTrackingCode['markingCodeFormat'];
}

/** The lengths of a code's parts tell its possible groups. */
const LAYOUTS: readonly Layout[] = [
  { serial: 7, key: 8, types: ['UZ_TOBACCO'], format: tobaccoSinglePackType2 },
  { serial: 7, key: 4, types: ['UZ_ALCOHOL', 'UZ_BEER'] },
  { serial: 20, keyId: 4, key: 44, types: ['UZ_HOME_APPLIANCE'] },
  { serial: 13, key: 4, types: ['UZ_WATER', 'UZ_ALCOHOL', 'UZ_BEER'] },
];

function parseDMUz(code: string): TrackingCode | null {
  const tags = parseTagToValue(code)?.tags;
  const gtin = tags?.get(SupportedAIs.GTIN);
  const serial = tags?.get(SupportedAIs.SERIAL);
  if (!tags || !gtin || !serial) return null;
  const validationKeyId = tags.get(SupportedAIs.VALIDATION_KEY_ID);
  const validationKey = tags.get(SupportedAIs.VALIDATION_KEY) ?? tags.get(SupportedAIs.VALIDATION_KEY_ALTERNATIVE);
  if (!validationKeyId && !validationKey) return { gtin, serial };
  // A serial of 13 with a key of 4 gives water, alcohol and beer; a serial of 7 with the same key
  // gives only the last two. Without a match the group is UNKNOWN.
  const layout = LAYOUTS.find(
    ({ serial: length, keyId, key }) =>
      serial.length === length && validationKey?.length === key && (!keyId || validationKeyId?.length === keyId),
  );
  return {
    gtin,
    serial,
    possibleTrackingTypes: new Set(layout?.types ?? ['UNKNOWN']),
    validationKeyId,
    validationKey,
    markingCodeFormat: layout?.format,
  };
}

/**
 * The pattern has no end, so text behind the pack is passed over here and only the comparison with
 * the restored text refuses it. A full pack has 14 + 7 + 8 = 29 characters; with fewer than 8
 * after the serial the key stays undefined.
 */
const TOBACCO = new RegExp(`^(?<gtin>\\d{14})(?<serial>${CHARACTER_SET_82}{7})(?<key>${CHARACTER_SET_82}{8})?`);

function parseTobaccoUz(code: string): FullTrackingCode | null {
  const { gtin, serial, key } = TOBACCO.exec(code)?.groups ?? {};
  if (!gtin || !serial) return null;
  return {
    gtin,
    serial,
    possibleTrackingTypes: new Set(['UZ_TOBACCO']),
    validationKey: key,
    markingCodeFormat: tobaccoSinglePackType1,
  };
}
