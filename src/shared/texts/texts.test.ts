/*
 * Checks which language a text comes in, how its values are filled and what remains when one is
 * missing. The tested module remembers its language after the first read, so every case loads a
 * new copy of it over a fake storage and a fake event target.
 */
import { afterEach, expect, test, vi } from 'vitest';

async function load(stored: string | null) {
  const storage = new Map(stored === null ? [] : [['app-langauge', stored]]);
  const dispatchEvent = vi.fn();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
  vi.stubGlobal('dispatchEvent', dispatchEvent);
  // Without this the import would answer with the copy of an earlier case, whose language is
  // already chosen, and the stored one would go unread.
  vi.resetModules();
  return { ...(await import('./texts.ts')), storage, dispatchEvent };
}

afterEach(() => vi.unstubAllGlobals());

const dictionaries = {
  ru: { title: 'Касса {version}', rows: '{count, plural, one {# строка} few {# строки} other {# строк}}' },
  uz: { title: '<b>Kassa</b> {version}', rows: '{count} ta qator' },
};

// Any language but "uz" takes the Russian dictionary, yet the plural follows the stored tag: for
// 3, "en" knows only "other" and gives "строк", while an invalid tag falls back to "ru" and gives
// "строки". The <b> stays, as tags are not parsed.
test.each([
  [null, 'Касса 4.355', '3 строки'],
  ['uz', '<b>Kassa</b> 4.355', '3 ta qator'],
  ['en', 'Касса 4.355', '3 строк'],
  ['no language!', 'Касса 4.355', '3 строки'],
])('texts follow the stored language %s', async (stored, title, rows) => {
  const { createTxt } = await load(stored);
  const txt = createTxt(dictionaries);
  expect([txt('title', { version: 4.355 }), txt('rows', { count: 3 })]).toEqual([title, rows]);
});

test('a change of the language is stored, announced and heard by every area', async () => {
  const { createTxt, updateAppLanguage, storage, dispatchEvent } = await load(null);
  const txt = createTxt(dictionaries);
  expect(txt('rows', { count: 1 })).toBe('1 строка');
  updateAppLanguage('uz');
  // The same function, made before the change, answers in Uzbek: the language is looked up at each
  // call.
  expect(txt('rows', { count: 1 })).toBe('1 ta qator');
  expect(storage.get('app-langauge')).toBe('uz');
  expect(dispatchEvent.mock.calls.map(([event]) => event.type)).toEqual(['app-language-change']);
});

test('a text without its value stands as it is written', async () => {
  const { createTxt } = await load(null);
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(createTxt(dictionaries)('title')).toBe('Касса {version}');
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
});
