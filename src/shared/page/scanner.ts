import { GS, withoutFunctionSign } from '../domain/marks/code-text.ts';
import { cyrillicToLatin } from '../keyboard/layout.ts';
import { runInBackground } from '../logger/logger.ts';
import { testEnv } from '../run/test-env.ts';

/** Milliseconds between two keys: slow scanners take up to 50, hands at least 80. */
const LONGEST_PAUSE = 65;
/** So fast come the noughts of a keypad's "00" or "000". Where all keys do, Enter too, they are a scanner's. */
const AT_ONCE = 25;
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
const LONG_RUN = 7;
/** Some hands are as fast for a moment, but not for all the digits that a product's code begins with. */
const SLOWEST_SCANNER = 100;
const isLongCode = (code: string) => /^\d{12}/.test(code);
/** After keys that no hand can have pressed, the next may hang: its Enter must not give out money. */
const LONGEST_HITCH = testEnv.IS_UI_TEST ? LONGEST_PAUSE : 300;
/** Within that a window has opened that was asked for, also on a slow machine, and whoever types on has seen it. */
export const LONGEST_OPENING = 1500;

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

function characterOf({ code, key, shiftKey }: KeyboardEvent): string | undefined {
  const [, kind, sign = ''] = /^(Key|Digit|Numpad)(\w)$/.exec(code) ?? [];
  if (kind === 'Key') return shiftKey ? sign : sign.toLowerCase();
  if (kind === 'Digit' && shiftKey) return SHIFTED_DIGITS.charAt(Number(sign));
  if (kind) return sign;
  return SIGNS[code]?.charAt(Number(shiftKey)) ?? (key.length === 1 ? cyrillicToLatin(key) : undefined);
}

/** How scanners type the separator between the parts of a marking code. */
const isSeparator = ({ code, ctrlKey }: KeyboardEvent) => code === 'F8' || (ctrlKey && code === 'BracketRight');
/** Enter or Tab, as the scanner is set, or the line feed that some send after it. */
const isEnd = ({ key, code, ctrlKey, shiftKey }: KeyboardEvent) =>
  ctrlKey ? code === 'KeyJ' : key === 'Enter' || (key === 'Tab' && !shiftKey);
const isModifier = ({ key }: KeyboardEvent) => ['Shift', 'Control', 'Alt', 'CapsLock'].includes(key);

type Receiver = (code: string) => void;
type GoodsReceiver = {
  readonly isOfGoods: (code: string) => Promise<boolean>;
  /** Whether it is a product's own code in the shop, and no customer's card. */
  readonly isLabel: (code: string) => Promise<boolean>;
  readonly take: Receiver;
};

/** The screens that take codes; the last one that came is on top. */
const receivers: Receiver[] = [];
let goodsReceiver: GoodsReceiver | undefined;
type Field = HTMLInputElement | HTMLTextAreaElement;
/** What the keys of the last moments make: as a code, and as the text that a person would have typed. */
type Burst = {
  code: string;
  text: string;
  longestPause: number;
  /** At its end, those that the key of the nought before may have sent as well. */
  noughts: number;
};

const NO_KEYS: Burst = { code: '', text: '', longestPause: 0, noughts: 0 };
let burst = { ...NO_KEYS };
let lastKey = Number.NEGATIVE_INFINITY;
/** How long the next key may take and still belong to the same code. */
let patience = LONGEST_PAUSE;
let hasJustRead = false;
let timer: ReturnType<typeof setTimeout> | undefined;
/**
 * Characters that went to no field. Their Enter presses no button: a window has come while they were typed. So many are a code
 * whose keys came too late.
 */
let lost = 0;
/** All that came at the pace of the slowest scanner, released or not, and the way back to what stood in its field before. */
type Row = { readonly code: string; readonly field?: Field; readonly restore?: () => void };
let row: Row = { code: '' };
/** Takes back what was released last and the text that was written for it. */
let takeBack: (() => Burst) | undefined;
/** What a hand has typed for a window that is on its way. */
let early: string | undefined;
let stopWaiting = () => {};

const focusedField = () =>
  document.activeElement?.matches(':is(input, textarea):read-write') ? (document.activeElement as Field) : undefined;

// Unlike a change of the field's value, this counts as typing: for the screen's handlers and for the field's own limits.
const type = (text: string) => document.execCommand(text ? 'insertText' : 'delete', false, text);

/** Whether no hand can have pressed these keys, and Enter after them where that `isEnded`. */
function isOfScanner({ code, longestPause, noughts }: Burst, isEnded: boolean): boolean {
  const keys = code.length + Number(isEnded);
  const presses = isEnded && longestPause <= AT_ONCE ? keys : keys - noughts;
  return keys >= LONG_RUN || QUICK_RUNS.some((run) => presses >= run.presses && longestPause <= run.pause);
}

/** The way back to what stands in a field now. */
function keep(field: Field): () => void {
  const { value, selectionStart, selectionEnd } = field;
  return () => {
    field.select();
    type(value);
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
  };
}

/** Lets the keys go: a hand has pressed them. */
function release() {
  clearTimeout(timer);
  const released = burst;
  burst = { ...NO_KEYS };
  if (early !== undefined) {
    const before = early;
    early += released.text;
    takeBack = () => {
      early = before;
      return released;
    };
    return;
  }
  const field = released.text ? focusedField() : undefined;
  if (!field) {
    lost += released.text.length;
    takeBack = () => {
      lost -= released.text.length;
      return released;
    };
    return;
  }
  const restore = keep(field);
  takeBack = () => {
    restore();
    return released;
  };
  type(released.text);
}

/** What was typed for a window belongs to the field that has the focus: the window is there, or none comes after all. */
export function writeEarly(): void {
  if (early === undefined) return;
  stopWaiting();
  const text = early;
  early = undefined;
  takeBack = undefined;
  if (text && focusedField()) type(text);
}

/** A window is on its way: what a hand types from now on is written into its first field. */
export function typeIntoNextWindow(): void {
  stopWaiting();
  early ??= '';
  const onFocus = ({ target }: FocusEvent) => {
    const isInWindow = (target as Element).closest('[role="dialog"]') && focusedField();
    // The window selects what stands there only after that.
    if (isInWindow) setTimeout(writeEarly);
  };
  document.addEventListener('focusin', onFocus);
  const opening = setTimeout(writeEarly, LONGEST_OPENING);
  stopWaiting = () => {
    document.removeEventListener('focusin', onFocus);
    clearTimeout(opening);
  };
}

/** Whether something was typed that no field has yet: a window that begins with buttons gives the focus to its field. */
export const hasTypedEarly = (): boolean => Boolean(early || burst.text);

function suppress(event: KeyboardEvent) {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function handleKey(event: KeyboardEvent) {
  if (event.isComposing || isModifier(event)) return;
  const pause = event.timeStamp - lastKey;
  if (event.repeat || pause > patience) {
    release();
    hasJustRead = false;
    if (pause > LONGEST_OPENING) lost = 0;
  } else if (takeBack) {
    // Pressed at a scanner's pace, and late only on its way here.
    burst = takeBack();
  }
  takeBack = undefined;
  lastKey = event.timeStamp;
  if (burst.code && patience === LONGEST_PAUSE) burst.longestPause = Math.max(burst.longestPause, pause);
  patience = LONGEST_PAUSE;
  const before: Row = event.repeat || pause > SLOWEST_SCANNER ? { code: '' } : row;
  row = { code: '' };

  if (isEnd(event)) {
    // A part of it may have come faster; before a whole one that did, a hand has typed.
    const isWhole = isLongCode(burst.code) && burst.longestPause <= AT_ONCE;
    const isLonger = !isWhole && before.code.length > burst.code.length && isLongCode(before.code);
    const isSlow = isLonger && early === undefined && before.field === focusedField();
    const { code } = isSlow ? before : burst;
    if (!isSlow && !isOfScanner(burst, true)) {
      if (hasJustRead) return suppress(event);
      release();
      // The key has used what was typed: the next one begins anew, however soon.
      takeBack = undefined;
      const isOnButton = event.key === 'Enter' && document.activeElement?.matches('button:not([role])');
      if (lost >= (isOnButton ? 1 : LONG_RUN - 1) && !focusedField()) suppress(event);
      lost = 0;
      return;
    }
    suppress(event);
    clearTimeout(timer);
    burst = { ...NO_KEYS };
    if (isSlow) before.restore?.();
    lost = 0;
    hasJustRead = true;
    receivers.at(-1)?.(withoutFunctionSign(code));
    return;
  }

  if ((burst.code || isLongCode(before.code)) && isSeparator(event)) {
    burst.code += GS;
    row = { ...before, code: before.code + GS };
    return suppress(event);
  }
  const character = event.ctrlKey || event.altKey || event.metaKey ? undefined : characterOf(event);
  // Number fields refuse a blank by the key, and no code begins with one.
  if (event.repeat || character === undefined || (!burst.code && /\s/.test(character))) {
    release();
    lost = 0;
    return;
  }

  // Also without a field: the screen may give the focus to one at the first key.
  event.preventDefault();
  const field = focusedField();
  row = before.code
    ? { ...before, code: before.code + character }
    : { code: character, field, restore: field && keep(field) };
  if (character !== '0') burst.noughts = 0;
  else if (pause <= AT_ONCE && burst.code.endsWith('0')) burst.noughts += 1;
  burst.code += character;
  burst.text += event.key;
  if (isOfScanner(burst, false)) patience = LONGEST_HITCH;
  clearTimeout(timer);
  timer = setTimeout(release, LONGEST_PAUSE);
}

/**
 * Hands over each code that a scanner types, until the answered function is called. No key of a code reaches the field or
 * the button that has the focus. While several receive, the newest does alone: a window over a screen.
 */
export function receiveScans(receiver: Receiver): () => void {
  if (receivers.length === 0) window.addEventListener('keydown', handleKey, true);
  receivers.push(receiver);
  return () => {
    receivers.splice(receivers.lastIndexOf(receiver), 1);
    if (receivers.length > 0) return;
    release();
    window.removeEventListener('keydown', handleKey, true);
  };
}

/** Like `receiveScans`, for a page that knows some codes itself: what `take` doesn't want goes to the screen that sells. */
export function receiveOwn(take: (code: string) => Promise<boolean>): () => void {
  const receive = async (code: string) => {
    if (!(await take(code))) goodsReceiver?.take(code);
  };
  return receiveScans((code) => runInBackground(receive(code), 'Отсканированный код не обработан'));
}

/** Like `receiveScans`, for the screen that sells: it has the goods also from below a window that waits for a card. */
export function receiveGoods(receiver: GoodsReceiver): () => void {
  const stop = receiveScans(receiver.take);
  goodsReceiver = receiver;
  return () => {
    if (goodsReceiver === receiver) goodsReceiver = undefined;
    stop();
  };
}

/**
 * Like `receiveScans`, for a window that waits for somebody's card: the next product isn't one. Where the customer `isKnown`,
 * a label that the shop prints itself isn't either.
 */
export function receiveCards(receiver: Receiver, isKnown = false): () => void {
  let isOpen = true;
  const take = async (code: string) => {
    const goods = goodsReceiver;
    if ((await goods?.isOfGoods(code)) || (isKnown && (await goods?.isLabel(code)))) goods?.take(code);
    else if (isOpen) receiver(code);
  };
  const stop = receiveScans((code) => runInBackground(take(code), 'Отсканированный код не обработан'));
  return () => {
    isOpen = false;
    stop();
  };
}
