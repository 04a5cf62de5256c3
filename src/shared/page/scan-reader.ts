import { asPrinted, GS } from '../domain/marks/code-text.ts';
import {
  focusedField,
  isPressedAgain,
  isTypedAhead,
  keepKey,
  keepText,
  LONGEST_OPENING,
  suppress,
  takeInOrder,
  type,
} from './keys-ahead.ts';
import {
  AT_ONCE,
  type Burst,
  characterOf,
  isEnd,
  isLongCode,
  isModifier,
  isOfScanner,
  isSeparator,
  LONG_RUN,
  LONGEST_HITCH,
  LONGEST_PAUSE,
  meanDigit,
  SLOWEST_SCANNER,
  textOf,
} from './scan-keys.ts';

const NO_KEYS: Burst = { code: '', text: '', longestPause: 0, noughts: 0 };

type Field = ReturnType<typeof focusedField>;
/** All that came at the pace of the slowest scanner, and the way back to what stood in its field before. */
type SlowRun = { readonly code: string; readonly field?: Field; readonly restore?: () => void };

const NO_RUN: SlowRun = { code: '' };

/** The way back to what stands in a field now. */
function keep(field: NonNullable<Field>): () => void {
  const { value, selectionStart, selectionEnd } = field;
  return () => {
    field.select();
    type(value);
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
  };
}

/**
 * Tells a scanner from a hand. The browser knows both as a keyboard; only the pace of the keys differs.
 *
 * 1. A character is held: no field and no button hears it yet.
 * 2. Enter at a scanner's pace makes a scan of the held ones.
 * 3. A pause or another key shows a hand: what is held is released, which writes it where the focus is.
 * 4. Keys can reach the page late. Where the next one was pressed at a scanner's pace after all, what was released is taken
 *    back and held again.
 *
 * A scanner may also be as slow as a hand. Then the digits of a product's long code tell it, and Enter takes all of them back.
 */
export class ScanReader {
  readonly #onScan: (code: string) => void;
  #held = NO_KEYS;
  #release: ReturnType<typeof setTimeout> | undefined;
  #takeBack: (() => Burst) | undefined;
  #slowRun = NO_RUN;
  #lastKeyAt = Number.NEGATIVE_INFINITY;
  /** How long the next key may take and still belong to the held ones. */
  #patience = LONGEST_PAUSE;
  /** Some scanners end a code with two keys. */
  #hasJustScanned = false;
  /**
   * Characters that were released where no field was. Their Enter presses no button: a window has come while they were typed.
   * So many are a code whose keys came too late.
   */
  #lost = 0;

  constructor(onScan: (code: string) => void) {
    this.#onScan = onScan;
  }

  /** Whether something was typed that no field has yet. */
  hasText(): boolean {
    return this.#held.text !== '';
  }

  readonly hear = (event: KeyboardEvent): void => {
    if (event.isComposing || isModifier(event) || isPressedAgain(event)) return;
    meanDigit(event);
    const pause = event.timeStamp - this.#lastKeyAt;
    this.#joinOrRelease(event, pause);
    this.#lastKeyAt = event.timeStamp;
    const slowRun = event.repeat || pause > SLOWEST_SCANNER ? NO_RUN : this.#slowRun;
    this.#slowRun = NO_RUN;

    // Number fields refuse a blank by the key, an accent waits for its letter, and no code begins with either.
    const isNoStart = !this.#held.code && /^(\s|Dead)$/.test(event.key);
    const character = event.repeat || isNoStart ? undefined : characterOf(event);
    if (isEnd(event)) this.#end(event, slowRun);
    else if ((this.#held.code || isLongCode(slowRun.code)) && isSeparator(event)) {
      suppress(event);
      this.#held = { ...this.#held, code: this.#held.code + GS };
      this.#slowRun = { ...slowRun, code: slowRun.code + GS };
    } else if (character !== undefined) this.#hold(event, character, pause, slowRun);
    else {
      this.release();
      this.#lost = 0;
      keepKey(event);
    }
  };

  /** Decides by the pause before a key whether it goes on with those before. */
  #joinOrRelease({ repeat }: KeyboardEvent, pause: number) {
    if (repeat || pause > this.#patience) {
      this.release();
      this.#hasJustScanned = false;
      if (pause > LONGEST_OPENING) this.#lost = 0;
    } else if (this.#takeBack) this.#held = this.#takeBack();
    this.#takeBack = undefined;
    if (this.#held.code && this.#patience === LONGEST_PAUSE) {
      this.#held = { ...this.#held, longestPause: Math.max(this.#held.longestPause, pause) };
    }
    this.#patience = LONGEST_PAUSE;
  }

  #hold(event: KeyboardEvent, character: string, pause: number, slowRun: SlowRun) {
    // Also without a field: the screen may give the focus to one at the first key.
    event.preventDefault();
    const field = focusedField();
    this.#slowRun = slowRun.code
      ? { ...slowRun, code: slowRun.code + character }
      : { code: character, field, restore: field && keep(field) };
    const { code, text, longestPause, noughts } = this.#held;
    const isNoughtOfBefore = character === '0' && pause <= AT_ONCE && code.endsWith('0');
    this.#held = {
      code: code + character,
      text: text + textOf(event),
      longestPause,
      noughts: character === '0' ? noughts + Number(isNoughtOfBefore) : 0,
    };
    if (isOfScanner(this.#held, false)) this.#patience = LONGEST_HITCH;
    clearTimeout(this.#release);
    this.#release = setTimeout(() => this.release(), LONGEST_PAUSE);
  }

  /** Enter, or what a scanner sends in its place. */
  #end(event: KeyboardEvent, slowRun: SlowRun) {
    const held = this.#held;
    // A part of the slow run may have come faster; before a whole code that did, a hand has typed.
    const isWhole = isLongCode(held.code) && held.longestPause <= AT_ONCE;
    const isLonger = !isWhole && slowRun.code.length > held.code.length && isLongCode(slowRun.code);
    const isSlowScan = isLonger && !isTypedAhead() && slowRun.field === focusedField();
    if (!isSlowScan && !isOfScanner(held, true)) return this.#endOfHand(event);
    suppress(event);
    clearTimeout(this.#release);
    this.#held = NO_KEYS;
    if (isSlowScan) slowRun.restore?.();
    this.#lost = 0;
    this.#hasJustScanned = true;
    const code = asPrinted((isSlowScan ? slowRun : held).code);
    takeInOrder(event.timeStamp, () => this.#onScan(code));
  }

  #endOfHand(event: KeyboardEvent) {
    if (this.#hasJustScanned) return suppress(event);
    this.release();
    // The key has used what was typed: the next one begins anew, however soon.
    this.#takeBack = undefined;
    if (keepKey(event)) return;
    const isOnButton = event.key === 'Enter' && document.activeElement?.matches('button:not([role])');
    if (this.#lost >= (isOnButton ? 1 : LONG_RUN - 1) && !focusedField()) suppress(event);
    this.#lost = 0;
  }

  /** Lets the held characters go: a hand has typed them. */
  release(): void {
    clearTimeout(this.#release);
    const released = this.#held;
    this.#held = NO_KEYS;
    if (released.text && isTypedAhead()) {
      const forget = keepText(released.text, this.#lastKeyAt);
      this.#takeBack = () => (forget() ? released : NO_KEYS);
      return;
    }
    const field = released.text ? focusedField() : undefined;
    const undo = field ? keep(field) : () => (this.#lost -= released.text.length);
    if (field) type(released.text);
    else this.#lost += released.text.length;
    this.#takeBack = () => {
      undo();
      return released;
    };
  }
}
