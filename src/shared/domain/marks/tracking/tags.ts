import { GS } from '../code-text.ts';
import type { Tag } from './types.ts';

const WRITTEN_OUT_GS = /\\u001[Dd]/g;

/** The application identifiers that are read here; the longer first, for some begin alike. */
export const SupportedAIs = {
  MRP_SUM: '8005',
  WEIGHT_KEY: '3103',
  SHORT_SHELF_LIFE_KEY: '7003',
  VOLUME_KEY: '335',
  GTIN: '01',
  SERIAL: '21',
  VALIDATION_KEY_ID: '91',
  VALIDATION_KEY: '92',
  VALIDATION_KEY_ALTERNATIVE: '93',
  LONG_SHELF_LIFE_KEY: '17',
} as const;
type SupportedAI = (typeof SupportedAIs)[keyof typeof SupportedAIs];
const SUPPORTED_AIS = Object.values(SupportedAIs);

/** Element strings with a predefined length, identifier included, by the identifier's first two digits. */
const PREDEFINED_LENGTHS: readonly (readonly [pattern: RegExp, length: number])[] = [
  [/^00/, 20],
  [/^0[123]/, 16],
  [/^04/, 18],
  [/^1[1-9]/, 8],
  [/^20/, 4],
  [/^3[1-6]/, 10],
  [/^41/, 16],
];

/** How many digits an identifier has, where it isn't two. */
const THREE_DIGITS = /^(?:2[345]|4[012]|71)/;
const FOUR_DIGITS = /^(?:3[1-69]|43|7[02]|8[012])/;

/** The characters that a code's parts may hold. */
export const CHARACTER_SET_82 = '[!"%&\'()*+,\\-./0-9:;<=>?A-Z_a-z]';
const VALUE = new RegExp(`^${CHARACTER_SET_82}+$`);

export interface TagMap {
  readonly tags: ReadonlyMap<SupportedAI, string>;
  readonly unsupportedTags: readonly Tag[];
}

/** Splits a code into its parts; nothing when it can't be split or a part holds what it mustn't. */
export function parseTagToValue(code: string): TagMap | null {
  const tags = new Map<SupportedAI, string>();
  const unsupportedTags: Tag[] = [];
  let rest = code.replace(WRITTEN_OUT_GS, GS);
  while (rest !== '') {
    if (rest.startsWith(GS)) {
      rest = rest.slice(1);
      continue;
    }
    const supported = SUPPORTED_AIS.find((ai) => rest.startsWith(ai));
    const ai = supported ?? unsupportedAI(rest);
    if (!ai) return null;
    const predefined = PREDEFINED_LENGTHS.find(([pattern]) => pattern.test(ai))?.[1];
    const separator = rest.indexOf(GS);
    const element = rest.slice(0, predefined ?? (separator < 0 ? rest.length : separator));
    if (predefined && element.length < predefined) return null;
    const value = element.slice(ai.length);
    if (!supported) unsupportedTags.push({ ai, value });
    else if (isAllowed(supported, value)) tags.set(supported, value);
    else return null;
    rest = rest.slice(element.length);
  }
  return { tags, unsupportedTags };
}

function unsupportedAI(text: string): string | undefined {
  const length = FOUR_DIGITS.test(text) ? 4 : THREE_DIGITS.test(text) ? 3 : 2;
  const ai = text.slice(0, length);
  return ai.length === length && /^\d+$/.test(ai) ? ai : undefined;
}

function isAllowed(ai: SupportedAI, value: string): boolean {
  return ai === SupportedAIs.GTIN ? /^\d{14}$/.test(value) : VALUE.test(value);
}

/** True for the text of a code that begins with GTIN and serial under their identifiers. */
export function hasIdentifiers(code: string): boolean {
  return /^01\d{14}21/.test(code);
}

/** The code without its leading function character, which scanners give as "è" or as a group separator. */
export function withoutFNC1(code: string): string {
  return code.startsWith(GS) || code.startsWith('è') ? code.slice(1) : code;
}
