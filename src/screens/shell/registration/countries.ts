/*
 * Knows what the registration needs about countries: their list with names and flags, whether an
 * explicit consent is required, and the addresses of the legal documents. The rules come from the
 * shared country table, the names from a JSON file for each language, and the sites from the
 * settings.
 */
import { COUNTRIES, type CountryRules, findCountry } from '#shared/domain/country.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { AppLanguage } from '#shared/texts/texts.ts';
import countryNames from './country-names.json';

// All codes are ISO 3166-1 alpha-2; `scripts/countries.mjs` writes their names.

export const POPULAR_COUNTRIES: readonly string[] = ['RU', 'KZ', 'BY', 'UZ', 'KG'];
export const DEFAULT_COUNTRY = 'RU';

/**
 * These win over the names in the JSON file; a code missing from both is shown as the bare code.
 */
const OWN_NAMES: Record<AppLanguage, Record<string, string>> = { ru: { RU: 'Россия', KG: 'Кыргызстан' }, uz: {} };

/**
 * A path with a leading slash replaces any path in the site's setting; a relative one is resolved
 * against it.
 */
const documentOf = (site: NonNullable<CountryRules['offer']>['site'], path: string) =>
  new URL(path, Settings.get.settingsObject[site]).href;

export const hasRegionalSettings = (country: string) => findCountry(country)?.offer !== undefined;
/**
 * Countries outside the popular ones are registered under the default: 'BY' stays 'BY', 'DE'
 * becomes 'RU'.
 */
export const getRegistrationRegion = (country: string) =>
  POPULAR_COUNTRIES.includes(country) ? country : DEFAULT_COUNTRY;
export const requiresExplicitConsent = (country: string) => findCountry(country)?.needsConsent === true;

/** Addresses of documents; the sites are settings. */
export function getOfferUrl(country: string): string {
  // A country that is unknown or has no offer of its own gets the Russian one, so there is always
  // a link to show.
  const { site, path } = findCountry(country)?.offer ?? COUNTRIES.ru.offer!;
  return documentOf(site, path);
}
export const PERSONAL_DATA_CONSENT_URL = () => documentOf('siteRu', '/upload/files/agreement152.pdf');
export const THIRD_PARTY_DATA_SHARING_CONSENT_URL = () =>
  documentOf('siteRu', '/upload/files/transfer-agreement-ru.pdf');

const REGIONAL_INDICATOR_A = 0x1f1e6;
/**
 * Shifts each Latin letter to its regional indicator; a pair of them is drawn as a flag. For 'RU',
 * R is 17 past A and gives U+1F1F7, U is 20 past A and gives U+1F1FA. Only the letters A to Z make
 * sense here.
 */
export const getFlagEmoji = (code: string) =>
  Array.from(code.toUpperCase(), (letter) =>
    String.fromCodePoint(letter.charCodeAt(0) - 0x41 + REGIONAL_INDICATOR_A),
  ).join('');

/** Those of most shops first, then the others by their alphabet. */
export function getCountries(language: AppLanguage = 'ru') {
  const names: Record<string, string> = countryNames[language];
  // Popular codes are taken out, as they are put in front below and would otherwise appear twice.
  // The rest keep the order of the JSON file; nothing is sorted here.
  const others = Object.keys(names).filter((code) => !POPULAR_COUNTRIES.includes(code));
  return [...POPULAR_COUNTRIES, ...others].map((code) => ({
    code,
    displayedName: `${getFlagEmoji(code)} ${OWN_NAMES[language][code] ?? names[code] ?? code}`,
  }));
}
