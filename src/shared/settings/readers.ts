import { flag, having, oneOf, type Reader, text } from '#shared/utils/json.ts';
import { DEFAULT_RETAIL_SETTINGS, NUMBER_SETTINGS, type RetailSettings } from './defaults.ts';

type Readers = { [Key in keyof RetailSettings]-?: Reader<RetailSettings[Key]> };
type WithoutDefault = {
  [Key in keyof Readers]: undefined extends RetailSettings[Key] ? Key : never;
}[keyof Readers];

/** What is more than "like its default", and each setting that has none. */
const READERS: Partial<Readers> & Pick<Readers, WithoutDefault> = {
  country: oneOf('ru', 'kz', 'uz'),
  region: text,
  language: oneOf('ru', 'uz'),
  customValidationStatus: (value, name) => (value === null ? null : text(value, name)),
  updateFeedUrl: text,
  tokenEPOS: text,
  markingHostListUrl: text,
  markingHostListDevUrl: text,
  piotSdkId: text,
  piritPassword: text,
  testRegisterPaper: text,
  testPrinterFolder: text,
  sampleSignIn: having({ username: text, password: text }),
  sampleDevices: having({}),
  isTutorialSeen: flag,
  errorReportUrl: text,
  chatHost: text,
  chatAuthToken: text,
};

const withinLimits: Reader<number> = (value, name) => {
  const { least, most } = NUMBER_SETTINGS[name as keyof typeof NUMBER_SETTINGS];
  if (typeof value === 'number' && value >= least && value <= most) return value;
  throw new Error(`${name}: ${JSON.stringify(value)}, а можно от ${least} до ${most}`);
};

/** Fails for a value that the setting can't have. */
export function checkSetting(key: string, value: unknown) {
  const byDefault = typeof DEFAULT_RETAIL_SETTINGS[key as keyof RetailSettings];
  const read = READERS[key as keyof RetailSettings] ?? { number: withinLimits, string: text }[byDefault as 'number'];
  (read as Reader<unknown> | undefined)?.(value, key);
}

/** The settings of a file that hold what they should; `refuse` hears of each other one, which takes its default. */
export function usableSettings(
  file: Partial<RetailSettings>,
  refuse: (key: string, reason: string) => void,
): Partial<RetailSettings> {
  const usable = Object.entries(file).filter(([key, value]) => {
    try {
      checkSetting(key, value);
      return true;
    } catch (failure) {
      refuse(key, (failure as Error).message);
      return false;
    }
  });
  return Object.fromEntries(usable);
}
