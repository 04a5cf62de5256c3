/*
 * Checks the plural forms of the bonus word in both languages.
 */
import { afterEach, expect, test } from 'vitest';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { uikitTxt } from './uikit-txt.ts';

// The language is shared by the whole module, so a test that switches it must not leave Uzbek
// behind.
afterEach(() => updateAppLanguage('ru'));

test('words agree with their number', () => {
  // 1.5 takes the `other` form.
  const words = () => [1, 21, 2, 22, 5, 12, 0, 1.5].map((count) => uikitTxt('bonus-view.bonus-word-form', { count }));
  expect(words()).toEqual(['балл', 'балл', 'балла', 'балла', 'баллов', 'баллов', 'баллов', 'балла']);
  updateAppLanguage('uz');
  expect(new Set(words())).toEqual(new Set(['ball']));
});
