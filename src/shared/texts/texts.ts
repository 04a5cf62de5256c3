import { IntlMessageFormat, type PrimitiveType } from 'intl-messageformat';

export type AppLanguage = 'ru' | 'uz';

/** The languages offered to the user. */
export const APP_LANGUAGES: readonly { value: AppLanguage; view: string }[] = [
  { value: 'ru', view: 'RU' },
  { value: 'uz', view: 'UZ' },
];

/** Dispatched on the page after each change of the language. */
export const APP_LANGUAGE_CHANGE_EVENT = 'app-language-change';

// Spelt as in the profiles that exist.
const STORAGE_KEY = 'app-langauge';

// Only a page has these two; every other process speaks Russian.
const page = globalThis as {
  localStorage?: { getItem(key: string): string | null; setItem(key: string, value: string): void };
  dispatchEvent?(event: Event): boolean;
};

let current: AppLanguage | undefined;

export function getCurrentAppLanguage(): AppLanguage {
  current ??= (page.localStorage?.getItem(STORAGE_KEY) ?? 'ru') as AppLanguage;
  return current;
}

export function updateAppLanguage(lang: AppLanguage): void {
  current = lang;
  page.localStorage?.setItem(STORAGE_KEY, lang);
  page.dispatchEvent?.(new Event(APP_LANGUAGE_CHANGE_EVENT));
}

/** An ICU message, or the same already parsed. */
export type Message = ConstructorParameters<typeof IntlMessageFormat>[0];

/** The text of a key, in the language of the moment if no other is named; `values` fill the message's placeholders. */
export type Txt<Key extends string> = (
  key: Key,
  values?: Record<string, PrimitiveType>,
  language?: AppLanguage,
) => string;

/** Makes the text function of an area from its two dictionaries. */
export function createTxt<const Key extends string>(translations: {
  ru: Readonly<Record<Key, Message>>;
  uz: Readonly<Record<NoInfer<Key>, Message>>;
}): Txt<Key> {
  return (key, values, language = getCurrentAppLanguage()) => {
    const message = translations[language === 'uz' ? 'uz' : 'ru'][key];
    if (message === undefined) return key;
    // Most texts have nothing to fill in, and a start can't wait for the parser.
    if (typeof message === 'string' && !/[{}']/.test(message)) return message;
    try {
      return String(parse(message, language).format(values));
    } catch (error) {
      // A missing value must not take the screen down.
      console.error(error);
      return typeof message === 'string' ? message : key;
    }
  };
}

const parsedMessages = new Map<string, Map<Message, IntlMessageFormat>>();

function parse(message: Message, language: string): IntlMessageFormat {
  const parsed = parsedMessages.get(language) ?? new Map<Message, IntlMessageFormat>();
  parsedMessages.set(language, parsed);
  const format =
    parsed.get(message) ?? new IntlMessageFormat(message, locale(language), undefined, { ignoreTag: true });
  parsed.set(message, format);
  return format;
}

/** What an old profile stored may be no language tag at all. */
function locale(language: string): string {
  try {
    return Intl.getCanonicalLocales(language)[0] ?? 'ru';
  } catch {
    return 'ru';
  }
}
