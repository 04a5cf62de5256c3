import type { RetailSettings } from '../settings/defaults.ts';
import type { AppLanguage } from '../texts/texts.ts';
import type { RuleCountry } from './marks/parser.ts';
import { hasKazakhCheckDigit, hasLength, hasRussianCheckDigits } from './tax-number.ts';

/** The countries whose rules the register knows. */
export type Country = 'ru' | 'kz' | 'uz' | 'kg';

export type RegisterMaker = 'viki' | 'atol10' | 'atol' | 'pirit';
/** A rate in percent that Russian receipts call by its name. */
type VatRate = 0 | 5 | 7 | 10 | 18 | 20 | 22;

/** What a country asks of the register. Whoever needs to know asks a rule, never which country it is. */
export interface CountryRules {
  /** Receipts go to the country's fiscal module: no register is connected, and nothing else is printed on it. */
  readonly hasFiscalModule: boolean;
  /** The makers whose registers print the country's receipts. */
  readonly registers: readonly RegisterMaker[];
  /** The rates that a receipt may name; any: it carries the percent as the product has it. */
  readonly vatRates: readonly VatRate[] | 'any';
  /** The tax service finds a receipt by the QR code on it. */
  readonly hasReceiptCode: boolean;

  /** Marked goods are sold by their codes, whatever the store's settings say. */
  readonly isMarkingCompulsory: boolean;
  /** Codes are checked with the marking system, where the store's rules send them there. */
  readonly isMarkingChecked: boolean;
  /** Beer on tap may be sold without a check of its codes. */
  readonly mayDispenseUnchecked: boolean;
  /** By whose rules codes are read, and whether one of tobacco is valid. */
  readonly codes: RuleCountry;
  readonly tobaccoCodes: RuleCountry;
  /** The marking system's own service answers on the workstation. */
  readonly hasPiot: boolean;
  /** The state names a price below which no pack of tobacco is sold. */
  readonly hasLowestTobaccoPrice: boolean;

  /** The makers of payment terminals that work there. Each has its record in `payments/terminals/page/vendors.ts`. */
  readonly terminals: readonly string[];
  /** The customer pays by the code that his application shows; elsewhere by one that the register shows. */
  readonly paysByApplication: boolean;
  /** A display for the customer can show a code to pay by. */
  readonly showsPaymentCode: boolean;
  /** The largest price that can be typed, in kopecks. */
  readonly maxPrice: number;
  /** The largest banknote, in kopecks: no customer needs as much back, unless he pays by the bundle. */
  readonly largestBanknote: number;
  /** The smallest coin that people still have, in kopecks: nobody can pay less than that in cash. */
  readonly smallestCoin: number;

  readonly taxNumber: {
    readonly name: 'inn' | 'iin';
    isValid(digits: readonly number[]): boolean;
  };
  /** How a telephone number begins, and how many digits follow. */
  readonly phone: { readonly prefixes: readonly string[]; readonly digits: number };
  readonly language: AppLanguage;
  /** Where the service's terms for its shops lie; absent: those of Russia hold. */
  readonly offer: { readonly site: 'siteRu' | 'siteKz' | 'siteUz'; readonly path: string } | undefined;
  /** A new shop agrees to the use of its data by a tick of its own. */
  readonly needsConsent: boolean;
}

const RULES = {
  ru: {
    hasFiscalModule: false,
    registers: ['viki', 'atol10', 'atol', 'pirit'],
    vatRates: [0, 5, 7, 10, 18, 20, 22],
    hasReceiptCode: true,
    isMarkingCompulsory: false,
    isMarkingChecked: true,
    mayDispenseUnchecked: false,
    codes: 'ru',
    tobaccoCodes: 'ru',
    hasPiot: true,
    hasLowestTobaccoPrice: true,
    terminals: ['unitodi', 'sberbank'],
    paysByApplication: false,
    showsPaymentCode: true,
    maxPrice: 9_999_999_999,
    largestBanknote: 500_000,
    smallestCoin: 1,
    taxNumber: { name: 'inn', isValid: hasRussianCheckDigits },
    phone: { prefixes: ['8', '+7'], digits: 10 },
    language: 'ru',
    offer: { site: 'siteRu', path: '/upload/files/oferta.pdf' },
    needsConsent: true,
  },
  kz: {
    hasFiscalModule: false,
    registers: [],
    vatRates: 'any',
    hasReceiptCode: false,
    isMarkingCompulsory: true,
    isMarkingChecked: false,
    mayDispenseUnchecked: true,
    codes: 'ru',
    tobaccoCodes: 'uz',
    hasPiot: false,
    hasLowestTobaccoPrice: false,
    terminals: ['kaspi'],
    paysByApplication: false,
    showsPaymentCode: false,
    maxPrice: 9_999_999_999,
    largestBanknote: 2_000_000,
    smallestCoin: 100,
    taxNumber: { name: 'iin', isValid: hasKazakhCheckDigit },
    phone: { prefixes: ['8', '+7'], digits: 10 },
    language: 'ru',
    offer: { site: 'siteKz', path: '/upload/files/oferta_kz.pdf' },
    needsConsent: false,
  },
  uz: {
    hasFiscalModule: true,
    registers: [],
    vatRates: 'any',
    hasReceiptCode: false,
    isMarkingCompulsory: true,
    isMarkingChecked: true,
    mayDispenseUnchecked: false,
    codes: 'uz',
    tobaccoCodes: 'uz',
    hasPiot: false,
    hasLowestTobaccoPrice: false,
    terminals: [],
    paysByApplication: true,
    showsPaymentCode: true,
    maxPrice: 9_999_999_999_999,
    largestBanknote: 20_000_000,
    smallestCoin: 100,
    taxNumber: { name: 'inn', isValid: hasLength(9, 14) },
    phone: { prefixes: ['+998'], digits: 9 },
    language: 'uz',
    offer: { site: 'siteUz', path: '/upload/files/oferta_uz.pdf' },
    needsConsent: false,
  },
  kg: {
    hasFiscalModule: false,
    registers: [],
    vatRates: 'any',
    hasReceiptCode: false,
    isMarkingCompulsory: false,
    isMarkingChecked: false,
    mayDispenseUnchecked: false,
    codes: 'ru',
    tobaccoCodes: 'ru',
    hasPiot: false,
    hasLowestTobaccoPrice: false,
    terminals: [],
    paysByApplication: false,
    showsPaymentCode: true,
    maxPrice: 9_999_999_999,
    largestBanknote: 500_000,
    smallestCoin: 1,
    taxNumber: { name: 'inn', isValid: hasLength(14) },
    phone: { prefixes: ['+996'], digits: 9 },
    language: 'ru',
    offer: undefined,
    needsConsent: false,
  },
} as const satisfies Record<Country, CountryRules>;
export const COUNTRIES: Readonly<Record<Country, CountryRules>> = RULES;

export type TerminalMaker = (typeof RULES)[Country]['terminals'][number];

/** The rules of a country by its code in any case; nothing for one that the register doesn't know. */
export const findCountry = (code: string): CountryRules | undefined =>
  Object.entries(COUNTRIES).find(([country]) => country === code.toLowerCase())?.[1];

/** Whether a company or person of the country can have this tax number. */
export const INNValidator = {
  isValid: (country: string, inn: string): boolean =>
    /^\d+$/.test(inn) && (findCountry(country)?.taxNumber.isValid([...inn].map(Number)) ?? true),
};

/** Where the shop is: the region of its account tells, unless the settings name another country than the usual one. */
export const countryOf = ({ country, region = country }: Pick<RetailSettings, 'country' | 'region'>): Country =>
  country === 'ru' && Object.hasOwn(RULES, region) ? (region as Country) : country;

/** Whether the country's receipts come from this register; elsewhere the shop has another one for them. */
export const printsReceipts = ({ hasFiscalModule, registers }: CountryRules): boolean =>
  hasFiscalModule || registers.length > 0;
