import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { IntlMessageFormat } from 'intl-messageformat';
import { expect, test, vi } from 'vitest';
import type { Message } from './texts.ts';

type Dictionary = Record<string, Message>;
type Part = { type: number; value?: string; options?: Record<string, { value: Part[] }> };

const found: { ru: Dictionary; uz: Dictionary }[] = [];
vi.mock('./texts.ts', async (original) => ({
  ...(await original<typeof import('./texts.ts')>()),
  createTxt: (translations: (typeof found)[number]) => {
    found.push(translations);
    return (key: string) => key;
  },
}));

const source = resolve(import.meta.dirname, '../..');
const files = readdirSync(source, { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file))
  .filter((file) => readFileSync(resolve(source, file), 'utf8').includes('= createTxt('));

const LITERAL = 0;
function placeholders(parts: Part[]): string[] {
  return parts.flatMap(({ type, value, options }) => [
    ...(type === LITERAL || value === undefined ? [] : [value]),
    ...Object.values(options ?? {}).flatMap((option) => placeholders(option.value)),
  ]);
}

function placeholdersByKey(dictionary: Dictionary) {
  return Object.fromEntries(
    Object.entries(dictionary).map(([key, message]) => {
      const parts = new IntlMessageFormat(message, 'ru', undefined, { ignoreTag: true }).getAst() as Part[];
      return [key, [...new Set(placeholders(parts))].sort()];
    }),
  );
}

/** A longer text isn't read by anybody with a queue in front of the till. */
const MOST_WORDS = 15;
/** Texts that others rely on as they are. */
const KEPT = ['update-app-checker.default-download-update-error-message'];

function longTexts(dictionary: Dictionary) {
  const names = placeholdersByKey(dictionary);
  return Object.entries(dictionary).flatMap(([key, message]) => {
    const values = Object.fromEntries(names[key]!.map((name) => [name, 5]));
    const text = String(new IntlMessageFormat(message, 'ru', undefined, { ignoreTag: true }).format(values));
    const words = text.split(/\s+/).filter((word) => /[\p{L}\d]/u.test(word));
    return words.length > MOST_WORDS && !KEPT.includes(key) ? text : [];
  });
}

// A file that can't be loaded here has its dictionaries among views: they belong in a file of their own.
test.each(files)('%s says the same in both languages, and briefly', async (file) => {
  vi.resetModules();
  found.length = 0;
  await import(resolve(source, file));
  expect(found).not.toHaveLength(0);
  for (const { ru, uz } of found) {
    expect(placeholdersByKey(uz)).toEqual(placeholdersByKey(ru));
    expect([...longTexts(ru), ...longTexts(uz)]).toEqual([]);
  }
});
