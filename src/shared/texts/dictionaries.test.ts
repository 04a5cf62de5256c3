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

// A file that can't be loaded here has its dictionaries among views: they belong in a file of their own.
test.each(files)('%s says the same in both languages', async (file) => {
  vi.resetModules();
  found.length = 0;
  await import(resolve(source, file));
  expect(found).not.toHaveLength(0);
  for (const { ru, uz } of found) expect(placeholdersByKey(uz)).toEqual(placeholdersByKey(ru));
});
