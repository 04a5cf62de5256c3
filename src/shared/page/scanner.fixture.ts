import { GS } from '../domain/marks/code-text.ts';
import { latinToCyrillic } from '../keyboard/layout.ts';

/** A key as the browser's debugging protocol presses it. */
export type Key = { key: string; code: string; text?: string; modifiers?: number };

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

type Send = (method: 'Input.dispatchKeyEvent', event: Key & { type: string; timestamp: number }) => Promise<unknown>;

/** Presses them `pace` ms apart; each event carries its own time, however busy this machine is. */
export async function pressKeys(send: Send, keys: readonly Key[], pace = 5) {
  let clock = Date.now() / 1000;
  for (const key of keys) {
    clock += pace / 1000;
    await send('Input.dispatchKeyEvent', { type: key.text ? 'keyDown' : 'rawKeyDown', timestamp: clock, ...key });
    await send('Input.dispatchKeyEvent', { type: 'keyUp', timestamp: clock, ...key, text: undefined });
  }
  // The next key, pressed by hand, must not lie before the last of these, or too close to it.
  await new Promise((resolve) => setTimeout(resolve, clock * 1000 - Date.now() + 80));
}
