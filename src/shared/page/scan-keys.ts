import { cyrillicToLatin } from '../keyboard/layout.ts';
import { testEnv } from '../run/test-env.ts';

/** Milliseconds between two keys: slow scanners take up to 50, hands at least 80. */
export const LONGEST_PAUSE = 65;
/** So fast come the noughts of a keypad's "00" or "000". Where all keys do, Enter too, they are a scanner's. */
export const AT_ONCE = 25;
/**
 * How many presses in a row, Enter among them, no hand makes without one pause longer than this: a shop's own label and the
 * number of a gift card may be that short. A driver from outside types its sums that fast.
 */
const QUICK_RUNS = testEnv.IS_UI_TEST
  ? []
  : [
      { presses: 4, pause: 35 },
      { presses: 5, pause: 55 },
    ];
/** The same for any pace of a scanner; the shortest barcode of goods has 8 digits. */
export const LONG_RUN = 7;
/** Some hands are as fast for a moment, but not for all the digits that a product's code begins with. */
export const SLOWEST_SCANNER = 100;
/** After keys that no hand can have pressed, the next may hang: its Enter must not give out money. */
export const LONGEST_HITCH = testEnv.IS_UI_TEST ? LONGEST_PAUSE : 300;

/** What the keys of the last moments make: as a code, and as the text that a person would have typed. */
export type Burst = {
  code: string;
  text: string;
  longestPause: number;
  /** At its end, those that the key of the nought before may have sent as well. */
  noughts: number;
};

export const isLongCode = (code: string) => /^\d{12}/.test(code);

/** Whether no hand can have pressed these keys, and Enter after them where that `isEnded`. */
export function isOfScanner({ code, longestPause, noughts }: Burst, isEnded: boolean): boolean {
  const keys = code.length + Number(isEnded);
  const presses = isEnded && longestPause <= AT_ONCE ? keys : keys - noughts;
  return keys >= LONG_RUN || QUICK_RUNS.some((run) => presses >= run.presses && longestPause <= run.pause);
}

// What the keys of a scanner mean, plain and with Shift, whatever layout the register's keyboard is in.
const SIGNS: Readonly<Record<string, string>> = {
  Backquote: '`~',
  Minus: '-_',
  Equal: '=+',
  BracketLeft: '[{',
  BracketRight: ']}',
  Backslash: '\\|',
  Semicolon: ';:',
  Quote: '\'"',
  Comma: ',<',
  Period: '.>',
  Slash: '/?',
};
const SHIFTED_DIGITS = ')!@#$%^&*(';

/**
 * Without NumLock the keypad's keys are called arrows, Insert and Delete. Whoever types a sum there means its digits, for
 * every listener of the page; with NumLock on, Shift asks for the arrow.
 */
export function meanDigit(event: KeyboardEvent): void {
  const [, sign] = /^Numpad(\d|Decimal)$/.exec(event.code) ?? [];
  // Some scanners write each character as its number, with Alt.
  if (!sign || event.key.length === 1 || event.altKey || event.getModifierState('NumLock')) return;
  Object.defineProperty(event, 'key', { value: sign === 'Decimal' ? '.' : sign });
  // By itself the browser would go on moving the caret, or deleting.
  event.preventDefault();
}

/** What a code gets from this key; nothing from one that writes nothing. */
export function characterOf({ code, key, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent): string | undefined {
  if (ctrlKey || altKey || metaKey) return undefined;
  const [, kind, sign = ''] = /^(Key|Digit)(\w)$/.exec(code) ?? [];
  if (kind === 'Key') return shiftKey ? sign : sign.toLowerCase();
  if (kind) return shiftKey ? SHIFTED_DIGITS.charAt(Number(sign)) : sign;
  return SIGNS[code]?.charAt(Number(shiftKey)) ?? (key.length === 1 ? cyrillicToLatin(key) : undefined);
}

/** What the key writes for a hand: an accent nothing yet, for it belongs to the next letter. */
export const textOf = ({ key }: KeyboardEvent) => (key.length === 1 ? key : '');

/** How scanners type the separator between the parts of a marking code. */
export const isSeparator = ({ code, ctrlKey }: KeyboardEvent) => code === 'F8' || (ctrlKey && code === 'BracketRight');
/** Enter or Tab, as the scanner is set, or the line feed that some send after it. */
export const isEnd = ({ key, code, ctrlKey, shiftKey }: KeyboardEvent) =>
  ctrlKey ? code === 'KeyJ' : key === 'Enter' || (key === 'Tab' && !shiftKey);
export const isModifier = ({ key }: KeyboardEvent) => ['Shift', 'Control', 'Alt', 'CapsLock'].includes(key);
