import { cyrillicToLatin, latinToCyrillic } from '#shared/keyboard/layout.ts';
import { plainApostrophes } from '#shared/utils/texts.ts';

/** What separates the words of a name; "&", the dashes and "№" belong to a word. */
export const delimiters = /[\s!"#$%'()*+,\-./:;<=>?@[\\\]^_`{|}~«»‘’]+/;

function splitWords(text: string): string[] {
  return text.toLowerCase().split(delimiters).filter(Boolean);
}

function withoutZeros(word: string): string {
  const [, before, rest] = /^(\D*)0+(\d*)/.exec(word) ?? [];
  return [word, before, rest].filter(Boolean).join(' ');
}

/** The words of a text for a full-text index. A number led by zeros is also found without them: "аб007" gives "аб007 аб 7". */
export function zeroAlphaNumeric(text: string | null): string {
  return splitWords(text ?? '')
    .map((word) => (word.includes('0') ? withoutZeros(word) : word))
    .join(' ');
}

/** Every ending of a code, so that an index of word beginnings finds any part of it. */
export function tails(text: string | null): string {
  const kept = (text ?? '').toLowerCase().replace(/[^a-z0-9_]+/g, '');
  let endings = kept;
  for (let start = 1; start < kept.length; start++) endings += ` ${kept.slice(start)}`;
  return endings;
}

/** A word of signs alone matches nothing and would empty a query. */
const knownWords = (text: string) =>
  splitWords(text.replaceAll('ё', 'е').replaceAll('Ё', 'Е')).filter((word) => /[\p{L}\p{N}]/u.test(word));

// Quoted, for "&" or "№" would break the query.
const quoteWords = (text: string) => knownWords(text).map((word) => `"${word}"`);

/** What the blanks separate, each as it stands: "0,5" is a 5 right behind a 0. */
const quotePhrases = (text: string) =>
  text
    .split(/\s+/)
    .map((phrase) => knownWords(phrase).join(' '))
    .filter(Boolean)
    .map((phrase) => `"${phrase}"`);

/** "O'zbek" as it is typed, and "Oʻzbek" as it should be written: names have either. */
function spellings(text: string): string[] {
  const plain = plainApostrophes(text);
  return [plain, plain.replace(/(?<=[og])'/gi, 'ʻ').replaceAll("'", 'ʼ')];
}

/** The parts of a text as typed, then as the other keyboard layout would have given them; none twice. */
function readings(text: string, quote = quoteWords): string[][] {
  const seen = new Set<string>();
  const typed = [text, latinToCyrillic(text), cyrillicToLatin(text)].flatMap(spellings);
  return typed.map(quote).filter((words) => {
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
export function beginningsQuery(text: string, toTerms = beginnings): string | undefined {
  if (quoteWords(text).length === 0) return undefined;
  return readings(text).map(toTerms).join(' OR ');
}

/** A full-text query for rows whose name holds each part of the text as it stands; nothing for a single word. */
export function phrasesQuery(text: string): string | undefined {
  if (quoteWords(text).length < 2) return undefined;
  return readings(text, quotePhrases)
    .map((phrases) => `name : (${beginnings(phrases)})`)
    .join(' OR ');
}

/** A full-text query for rows whose name begins with the words of the text, the last one whole or begun. */
export const nameBeginsQuery = (text: string, last: 'whole' | 'begun') =>
  readings(text)
    .map((words) => `name : ^${words.join(' + ')}${last === 'begun' ? '*' : ''}`)
    .join(' OR ');

/** A full-text query for rows that hold the words of the text in this column, one right behind another. */
export const phraseQuery = (text: string, column: string) =>
  readings(text)
    .map((words) => `${column} : ${words.join(' + ')}`)
    .join(' OR ');

const beginnings = (words: string[]) => words.map((word) => `${word}*`).join(' ');

/** Each word as a beginning or, where the index holds "-word", as that whole word alone. */
export const beginningsOrLabels = (words: string[]) =>
  `(${words.map((word) => `(${word}* OR "-${word.slice(1)})`).join(' AND ')})`;
