import type { MarkType } from '../../goods.ts';

export type TrackingCountry = 'RU' | 'UZ';

/** How the full text of a code is put together. */
type FullCodeForm = 'keyPair' | 'shortKey' | 'eitherKey' | 'tobacco' | 'beer' | 'empty';

interface TrackingTypeFacts {
  /** The product group's name at the service. */
  apiValue: MarkType | 'UNKNOWN';
  form: FullCodeForm;
}

/** The product groups of the marking systems. Those of Uzbekistan begin with "UZ_". */
export const TRACKING_TYPES = {
  NOT_TRACKED: { apiValue: 'NOT_TRACKED', form: 'empty' },
  TOBACCO: { apiValue: 'TOBACCO', form: 'tobacco' },
  SHOES: { apiValue: 'SHOES', form: 'keyPair' },
  LP_CLOTHES: { apiValue: 'LP_CLOTHES', form: 'keyPair' },
  LP_LINENS: { apiValue: 'LP_LINENS', form: 'keyPair' },
  ELECTRONICS: { apiValue: 'ELECTRONICS', form: 'keyPair' },
  PERFUMERY: { apiValue: 'PERFUMERY', form: 'keyPair' },
  TIRES: { apiValue: 'TIRES', form: 'keyPair' },
  OTP: { apiValue: 'OTP', form: 'tobacco' },
  MILK: { apiValue: 'MILK', form: 'shortKey' },
  NICOTINE_CONTAINING: { apiValue: 'NCP', form: 'tobacco' },
  WATER: { apiValue: 'WATER', form: 'shortKey' },
  SANITIZER: { apiValue: 'SANITIZER', form: 'eitherKey' },
  FOOD_SUPPLEMENT: { apiValue: 'FOOD_SUPPLEMENT', form: 'eitherKey' },
  BEER_ALCOHOL: { apiValue: 'BEER_ALCOHOL', form: 'beer' },
  MEDICAL_DEVICES: { apiValue: 'MEDICAL_DEVICES', form: 'keyPair' },
  UZ_TOBACCO: { apiValue: 'TOBACCO', form: 'tobacco' },
  UZ_WATER: { apiValue: 'WATER', form: 'shortKey' },
  UZ_HOME_APPLIANCE: { apiValue: 'HOME_APPLIANCE', form: 'keyPair' },
  UZ_ALCOHOL: { apiValue: 'ALCOHOL', form: 'shortKey' },
  UZ_BEER: { apiValue: 'BEER', form: 'shortKey' },
  SOFT_DRINKS: { apiValue: 'SOFT_DRINKS', form: 'shortKey' },
  BEER_NON_ALCOHOL: { apiValue: 'NABEER', form: 'beer' },
  VETPHARMA: { apiValue: 'VETPHARMA', form: 'keyPair' },
  BICYCLE: { apiValue: 'BICYCLE', form: 'keyPair' },
  SEAFOOD: { apiValue: 'SEAFOOD', form: 'eitherKey' },
  PET_FOOD: { apiValue: 'PET_FOOD', form: 'eitherKey' },
  VEGETABLE_OIL: { apiValue: 'VEGETABLE_OIL', form: 'eitherKey' },
  AUTO_FLUIDS: { apiValue: 'AUTO_FLUIDS', form: 'eitherKey' },
  CHEMISTRY: { apiValue: 'CHEMISTRY', form: 'eitherKey' },
  FURSLP: { apiValue: 'FURSLP', form: 'keyPair' },
  GROCERY: { apiValue: 'GROCERY', form: 'eitherKey' },
  TOYS: { apiValue: 'TOYS', form: 'eitherKey' },
  CONSERVE: { apiValue: 'CONSERVE', form: 'eitherKey' },
  UNKNOWN: { apiValue: 'UNKNOWN', form: 'empty' },
} as const satisfies Record<string, TrackingTypeFacts>;
export type TrackingType = keyof typeof TRACKING_TYPES;

const TRACKING_TYPE_NAMES = Object.keys(TRACKING_TYPES) as TrackingType[];

export function isValidForCountry(country: TrackingCountry, type: TrackingType): boolean {
  return type.startsWith('UZ_') === (country === 'UZ');
}

/** The country's own group: Russia and Uzbekistan name some of theirs alike. */
export function findTrackingType(country: TrackingCountry, markType: MarkType): TrackingType | undefined {
  return TRACKING_TYPE_NAMES.find(
    (type) => TRACKING_TYPES[type].apiValue === markType && isValidForCountry(country, type),
  );
}

export function trackingTypesOfForm(country: TrackingCountry, ...forms: FullCodeForm[]): TrackingType[] {
  return TRACKING_TYPE_NAMES.filter(
    (type) => forms.includes(TRACKING_TYPES[type].form) && isValidForCountry(country, type),
  );
}

export type MarkingCodeFormat =
  | 'TOBACCO_SINGLE_PACK_TYPE_1'
  | 'TOBACCO_SINGLE_PACK_TYPE_2'
  | 'TOBACCO_GROUP_PACK'
  | 'OTP_SINGLE_PACK_TYPE_1'
  | 'OTP_SINGLE_PACK_TYPE_2'
  | 'OTP_GROUP_PACK'
  | 'NCP_SINGLE_PACK'
  | 'NCP_GROUP_PACK'
  | 'BEER_ALCOHOL'
  | 'BEER_ALCOHOL_WITH_VOLUME';

type Formats = ReadonlySet<MarkingCodeFormat>;

/** GTIN, serial, price and key run together without identifiers. */
export const tobaccoSinglePackType1: Formats = new Set([
  'TOBACCO_SINGLE_PACK_TYPE_1',
  'OTP_SINGLE_PACK_TYPE_1',
  'NCP_SINGLE_PACK',
]);
export const tobaccoSinglePackType2: Formats = new Set(['TOBACCO_SINGLE_PACK_TYPE_2', 'OTP_SINGLE_PACK_TYPE_2']);
export const tobaccoGroupPack: Formats = new Set(['TOBACCO_GROUP_PACK', 'OTP_GROUP_PACK', 'NCP_GROUP_PACK']);

type Types = ReadonlySet<TrackingType>;

export const allTobaccoSinglePack1Set: Types = new Set(['OTP', 'TOBACCO', 'NICOTINE_CONTAINING']);
export const allTobaccoSinglePack2Set: Types = new Set(['OTP', 'TOBACCO']);
export const allTobaccoGroupPackSet: Types = new Set(['OTP', 'TOBACCO', 'NICOTINE_CONTAINING']);

/** What every parsed code tells. A code with GTIN and serial alone tells no more than this. */
export interface ShortTrackingCode {
  readonly gtin: string;
  readonly serial: string;
  /** The group that the code is taken as. */
  readonly dataSourceTrackingType?: TrackingType;
  readonly markingCodeFormat?: Formats;
  /** The maximum retail price as it stands in the code. */
  readonly scannedMRP?: string;
}

export interface FullTrackingCode extends ShortTrackingCode {
  /** Every group whose codes are laid out like this one: only the product decides between them. */
  readonly possibleTrackingTypes: Types;
  readonly validationKeyId?: string;
  readonly validationKey?: string;
  /** Net weight in kilograms. */
  readonly weight?: number;
  readonly shelfLifeDateString?: string;
  /** Litres. */
  readonly volume?: number;
  /** The volume as it stands in the code: the number of decimals, then six digits. */
  readonly volumeRaw?: string;
  /** Parts under identifiers that are not read here. */
  readonly unsupportedTags?: readonly Tag[];
}

export type TrackingCode = ShortTrackingCode | FullTrackingCode;

export interface Tag {
  ai: string;
  value: string;
}

export function isFullTrackingCode(code: TrackingCode): code is FullTrackingCode {
  return 'possibleTrackingTypes' in code;
}
