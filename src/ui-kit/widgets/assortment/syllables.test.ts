/*
 * Each sample is its own answer: the bars are taken out before the split and must come back in the
 * same places.
 */
import { expect, test } from 'vitest';
import { splitSyllables } from './syllables.ts';

test.each([
  'Сер|ве|лат «Остан|кинс|кая сло|бода» варёно-коп|чё|ный',
  'Молоко 3,2%, 930 мл',
  'Пель|мени «Семья» ШОКО|ЛАД|НЫЕ',
  'Kar|toshka, pishi|riq, goʻsht, toʻgʻ|ri|lash',
  'Кәм|пит, бауыр|сақ',
])('a long word is broken between its syllables: %s', (name) => {
  expect(splitSyllables(name.replaceAll('|', '')).join('|')).toBe(name);
});
