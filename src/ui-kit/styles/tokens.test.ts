/*
 * Reads the style sheet as text and compares the names of the custom properties declared in it
 * with TOKENS, regardless of order.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { TOKENS } from './tokens.ts';

test('the style sheet and the typed names hold the same values', () => {
  const sheet = readFileSync(new URL('./tokens.css', import.meta.url), 'utf8');
  // The pattern wants an indented name followed by a colon, so uses inside var() are not counted.
  // The Set keeps one entry for a name declared in several blocks.
  const defined = new Set(Array.from(sheet.matchAll(/^\s+--([\w-]+):/gm), ([, name]) => name));
  expect([...defined].sort()).toEqual([...TOKENS].sort());
});
