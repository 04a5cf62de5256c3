import { flag, list, oneOf, type Reader, text } from '#shared/utils/json.ts';
import { DEFAULT_RETAIL_SETTINGS, type RetailSettings } from './defaults.ts';

/** What is more than "like its default". */
const READERS: { [Key in keyof RetailSettings]?: Reader<RetailSettings[Key]> } = {
  country: oneOf('ru', 'kz', 'uz'),
  region: text,
  language: oneOf('ru', 'uz'),
  customValidationStatus: (value, name) => (value === null ? null : text(value, name)),
  tokenEPOS: text,
  markingHostListUrl: text,
  markingHostListDevUrl: text,
  piotSdkId: text,
  piritPassword: text,
  testRegisterPaper: text,
  isTutorialSeen: flag,
  errorReportUrl: text,
  chatHost: text,
  chatAuthToken: text,
  trustedCertificates: list(text),
};

/** Numbers are times, sizes and counts: with none, or one below, nothing would work. */
const positive: Reader<number> = (value, name) => {
  if (typeof value === 'number' && value > 0) return value;
  throw new Error(`${name}: not a number above zero`);
};

/** The settings of a file that hold what they should; `tell` hears of each other one, which takes its default. */
export function usableSettings(file: Partial<RetailSettings>, tell: (wrong: string) => void): Partial<RetailSettings> {
  const usable = Object.entries(file).filter(([key, value]) => {
    const byDefault = typeof DEFAULT_RETAIL_SETTINGS[key as keyof RetailSettings];
    const read = READERS[key as keyof RetailSettings] ?? { number: positive, string: text }[byDefault as 'number'];
    try {
      (read as Reader<unknown> | undefined)?.(value, key);
      return true;
    } catch (failure) {
      tell((failure as Error).message);
      return false;
    }
  });
  return Object.fromEntries(usable);
}
