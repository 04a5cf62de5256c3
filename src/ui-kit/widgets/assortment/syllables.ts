const VOWEL = 'aeiouаеёиоуыэюяәіөүұ';
/** Never the first of a syllable. */
const CLOSING = 'ьъʻ';

/**
 * Where a long word may be broken: before a consonant with its vowel, at least three letters from either end. That holds in
 * each language of the goods' names; a browser has dictionaries for few of them.
 */
const BREAK = new RegExp(
  [
    `(?<=[${VOWEL}]\\p{L}*)(?<=\\p{L}{3})`,
    `(?=\\p{L}{3})(?=(?:[sc]h|[^${VOWEL}${CLOSING}])ʻ?[${VOWEL}])`,
    '(?<![sc](?=h))',
  ].join(''),
  'iu',
);

export const splitSyllables = (name: string): string[] => name.split(BREAK);
