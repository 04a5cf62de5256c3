/*
 * Checks both layout conversions against fixed pairs, then one against the other.
 */
import { expect, test } from 'vitest';
import { cyrillicToLatin, latinToCyrillic } from './layout.ts';

test('a text typed in the wrong layout is the same text', () => {
  // Without a Latin letter or one of [ ] ; ' , . a text stays as it is: '{}' is kept, but the
  // letter in '{a}' turns its braces too.
  const toRussian = { vjkjrj: 'молоко', '1.5': '1ю5', '123': '123', '{}': '{}', '{a}': 'ХфЪ', '[': 'х', '|z': '/я' };
  const toLatin = { молоко: 'vjkjrj', '2,5 кг': '2?5 ru', 'abc;': 'abc;', 'Ё"№;:?': '~@#$^&' };
  expect(Object.keys(toRussian).map(latinToCyrillic)).toEqual(Object.values(toRussian));
  expect(Object.keys(toLatin).map(cyrillicToLatin)).toEqual(Object.values(toLatin));
  const latinKeys = '`qwertyuiop[]asdfghjkl;\'zxcvbnm,./~@#$^&QWERTYUIOP{}ASDFGHJKL:"ZXCVBNM<>?|0123456789-=\\!%*()_+ ';
  expect(cyrillicToLatin(latinToCyrillic(latinKeys))).toBe(latinKeys);
});
