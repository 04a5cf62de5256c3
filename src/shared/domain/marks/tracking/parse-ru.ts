/*
 * Reads a code under the Russian rules. Text that begins with GTIN and serial under their
 * identifiers is split into tags, and anything else is tried as a single tobacco pack. The lengths
 * of serial and keys, with price and volume, then tell which groups are possible; the choice among
 * them is left to the caller. Null means that GTIN or serial can't be read.
 */
import { parseSingleTobaccoPack } from '../tobacco.ts';
import { hasIdentifiers, parseTagToValue, SupportedAIs, withoutFNC1 } from './tags.ts';
import {
  allTobaccoGroupPackSet,
  allTobaccoSinglePack1Set,
  allTobaccoSinglePack2Set,
  type FullTrackingCode,
  type TrackingCode,
  tobaccoGroupPack,
  tobaccoSinglePackType1,
  tobaccoSinglePackType2,
  trackingTypesOfForm,
} from './types.ts';

export function fromDataMatrixString(text: string): TrackingCode | null {
  const code = withoutFNC1(text);
  return hasIdentifiers(code) ? parseDM(code) : parseTobaccoOrNicotineDM(code);
}

/** A single pack without identifiers. */
function parseTobaccoOrNicotineDM(code: string): TrackingCode | null {
  const { gtin, serial, mrc, key } = parseSingleTobaccoPack(code)?.groups ?? {};
  if (!gtin || !serial) return null;
  const short = { gtin, serial, scannedMRP: mrc, markingCodeFormat: tobaccoSinglePackType1 };
  // Without a key no possible groups are given, so such a pack yields its GTIN and serial but no
  // group.
  return key ? { ...short, possibleTrackingTypes: allTobaccoSinglePack1Set, validationKey: key } : short;
}

function parseDM(code: string): TrackingCode | null {
  const map = parseTagToValue(code);
  if (!map) return null;
  const { tags, unsupportedTags } = map;
  const gtin = tags.get(SupportedAIs.GTIN);
  const serial = tags.get(SupportedAIs.SERIAL);
  if (!gtin || !serial) return null;

  const scannedMRP = tags.get(SupportedAIs.MRP_SUM);
  const validationKeyId = tags.get(SupportedAIs.VALIDATION_KEY_ID);
  // The key under 92 wins when a code has both.
  const validationKey = tags.get(SupportedAIs.VALIDATION_KEY) ?? tags.get(SupportedAIs.VALIDATION_KEY_ALTERNATIVE);
  // With neither key nor price, GTIN and serial are still worth returning, but without groups; a
  // weight or date in the code is dropped.
  if (!validationKeyId && !validationKey && !scannedMRP) return { gtin, serial };

  // Both are digits with implied decimals. 3103001250 gives 001250, or 1250 / 1000 = 1.25.
  // 3351000300 gives 1000300, whose first digit means one decimal: 300 / 10 = 30.
  const weight = tags.get(SupportedAIs.WEIGHT_KEY);
  const volumeRaw = tags.get(SupportedAIs.VOLUME_KEY);
  return {
    gtin,
    serial,
    ...groupsByLayout({ serial, scannedMRP, validationKeyId, validationKey, volumeRaw }),
    scannedMRP,
    validationKeyId,
    validationKey,
    weight: weight ? Number(weight) / 1000 : undefined,
    shelfLifeDateString: tags.get(SupportedAIs.SHORT_SHELF_LIFE_KEY) ?? tags.get(SupportedAIs.LONG_SHELF_LIFE_KEY),
    volume: volumeRaw ? Number(volumeRaw.slice(1)) / 10 ** Number(volumeRaw[0]) : undefined,
    volumeRaw,
    unsupportedTags: unsupportedTags.length > 0 ? unsupportedTags : undefined,
  };
}

type Groups = Pick<FullTrackingCode, 'possibleTrackingTypes' | 'markingCodeFormat'>;
type Parts = Pick<FullTrackingCode, 'serial' | 'scannedMRP' | 'validationKeyId' | 'validationKey' | 'volumeRaw'>;

/**
 * Built once and handed out with each result that fits, so they must not be changed.
 */
const KEY_PAIR_TYPES = new Set(trackingTypesOfForm('RU', 'keyPair', 'eitherKey'));
const BEER_TYPES = new Set(trackingTypesOfForm('RU', 'beer'));
const SHORT_KEY_TYPES = new Set(trackingTypesOfForm('RU', 'shortKey', 'eitherKey', 'beer'));
const SHORT_KEY_OR_TOBACCO_TYPES = new Set([...SHORT_KEY_TYPES, ...allTobaccoSinglePack2Set]);

/** Many groups share one layout, so all that fit are given. */
function groupsByLayout({ serial, scannedMRP, validationKeyId, validationKey, volumeRaw }: Parts): Groups {
  const key = validationKey?.length;
  // This must come first: a carton with a price and a key of 4 would otherwise reach the short-key
  // cases below.
  if (serial.length === 7 && (scannedMRP || key === 8)) {
    return { possibleTrackingTypes: allTobaccoGroupPackSet, markingCodeFormat: tobaccoGroupPack };
  }
  if (validationKeyId?.length === 4 && (key === 44 || key === 88)) return { possibleTrackingTypes: KEY_PAIR_TYPES };
  // From here on there is no key identifier and the key has exactly 4 characters; a missing key
  // ends here too.
  if (validationKeyId || key !== 4) return { possibleTrackingTypes: new Set(['UNKNOWN']) };
  if (volumeRaw) {
    return { possibleTrackingTypes: BEER_TYPES, markingCodeFormat: new Set(['BEER_ALCOHOL_WITH_VOLUME']) };
  }
  // With a serial of 7 the layout alone can't tell a tobacco pack from beer or another short-key
  // group, so both kinds are given.
  if (serial.length === 7) {
    return {
      possibleTrackingTypes: SHORT_KEY_OR_TOBACCO_TYPES,
      markingCodeFormat: new Set(['BEER_ALCOHOL', ...tobaccoSinglePackType2]),
    };
  }
  return { possibleTrackingTypes: SHORT_KEY_TYPES, markingCodeFormat: new Set(['BEER_ALCOHOL']) };
}
