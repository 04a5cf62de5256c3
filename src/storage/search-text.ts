import { cyrillicToLatin, latinToCyrillic } from '#shared/keyboard/layout.ts';

/** What separates the words of a name; "&", the dashes and "№" belong to a word. */
export const delimiters = /[\s!"#$%'()*+,\-./:;<=>?@[\\\]^_`{|}~«»‘’]+/;

export function splitWords(text: string): string[] {
  return text.toLowerCase().split(delimiters).filter(Boolean);
}

function withoutZeros(word: string): string[] {
  const [, before, rest] = /^(\D*)0+(\d*)/.exec(word) ?? [];
  return [word, before, rest].filter((part) => part !== undefined && part !== '') as string[];
}

/** The words of a text for a full-text index. A number led by zeros is also found without them: "аб007" gives "аб007 аб 7". */
export function zeroAlphaNumeric(text: string | null): string {
  return splitWords(text ?? '')
    .flatMap((word) => (word.includes('0') ? withoutZeros(word) : word))
    .join(' ');
}

/** Every ending of a code, so that an index of word beginnings finds any part of it. */
export function tails(text: string | null): string {
  const kept = (text ?? '').toLowerCase().replace(/[^a-z0-9_]+/g, '');
  let endings = kept;
  for (let start = 1; start < kept.length; start++) endings += ` ${kept.slice(start)}`;
  return endings;
}

// Quoted, for "&" or "№" would break the query; a word of such characters alone matches nothing and would empty it.
function quoteWords(text: string): string[] {
  return splitWords(text.replaceAll('ё', 'е').replaceAll('Ё', 'Е'))
    .filter((word) => /[\p{L}\p{N}]/u.test(word))
    .map((word) => `"${word}"`);
}

/** The words as typed, then as the other keyboard layout would have given them; none twice. */
function readings(text: string): string[][] {
  const seen = new Set<string>();
  return [text, latinToCyrillic(text), cyrillicToLatin(text)].map(quoteWords).filter((words) => {
    const joined = words.join(' ');
    return joined !== '' && !seen.has(joined) && seen.add(joined);
  });
}

/** A full-text query for rows that hold all words, whole or as beginnings; nothing when the text has no words. */
export function wordsQuery(text: string): string | undefined {
  if (quoteWords(text).length === 0) return undefined;
  return readings(text)
    .map((words) => `${words.join(' ')} OR ${beginnings(words)}`)
    .join(' OR ');
}

/** The same without whole words, for long lists: the beginnings hold them anyway. */
export function beginningsQuery(text: string): string | undefined {
  if (quoteWords(text).length === 0) return undefined;
  return readings(text).map(beginnings).join(' OR ');
}

const beginnings = (words: string[]) => words.map((word) => `${word}*`).join(' ');
