import { GS } from '../domain/marks/code-text.ts';
import { latinToCyrillic } from '../keyboard/layout.ts';

/** A key as the browser's debugging protocol presses it. */
export type Key = {
  key: string;
  code: string;
  text?: string;
  modifiers?: number;
  autoRepeat?: boolean;
  /** Milliseconds before it, where it comes later than the pace. */
  pause?: number;
};

const CONTROL = 2;
const SHIFT = 8;
const SIGNS: Record<string, Key> = {
  '+': { key: '+', code: 'Equal', text: '+', modifiers: SHIFT },
  [GS]: { key: 'F8', code: 'F8' },
};

export const ENTER: Key = { key: 'Enter', code: 'Enter', text: '\r' };
export const TAB: Key = { key: 'Tab', code: 'Tab' };
export const LINE_FEED: Key = { key: 'j', code: 'KeyJ', modifiers: CONTROL };

type Options = { isRussian?: boolean; end?: readonly Key[] };

/** The keys that a scanner presses for a code; the register's keyboard may have been left in Russian. */
export function scannerKeys(code: string, { isRussian = false, end = [ENTER] }: Options = {}): Key[] {
  const keys = Array.from(code, (character): Key => {
    if (SIGNS[character]) return SIGNS[character];
    const key = isRussian ? latinToCyrillic(character) : character;
    const name = /\d/.test(character) ? `Digit${character}` : `Key${character.toUpperCase()}`;
    return { key, code: name, text: key, modifiers: /[A-Z]/.test(character) ? SHIFT : 0 };
  });
  return [...keys, ...end];
}

/** What the protocol's "Input.dispatchKeyEvent" takes. */
export type KeyEvent = Omit<Key, 'pause'> & { type: 'keyDown' | 'rawKeyDown' | 'keyUp'; timestamp: number };

/**
 * Presses them `pace` ms apart. `send` sends all events in their order without waiting for what becomes of each, as a
 * scanner does; each carries its own time, however busy this machine is.
 */
export async function pressKeys(send: (events: KeyEvent[]) => Promise<unknown>, keys: readonly Key[], pace = 5) {
  const start = Date.now();
  let moment = start;
  const events = keys.flatMap(({ pause = pace, ...key }): KeyEvent[] => {
    moment += pause;
    const timestamp = moment / 1000;
    return [
      { type: key.text ? 'keyDown' : 'rawKeyDown', timestamp, ...key },
      { type: 'keyUp', timestamp, ...key, text: undefined },
    ];
  });
  await send(events);
  // The next key, pressed by hand, must not lie before the last of these, or too close to it.
  await new Promise((resolve) => setTimeout(resolve, moment - Date.now() + 80));
}
