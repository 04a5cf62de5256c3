// Writes the names of all countries in both languages, in their alphabets: browsers know no Uzbek ones.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Codes with a name that are no countries of ISO 3166-1. */
const OTHERS = ['AC', 'CP', 'CQ', 'DG', 'EA', 'EU', 'EZ', 'IC', 'QO', 'TA', 'UN', 'XA', 'XB', 'XK', 'ZZ'];
const LETTERS = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ');

const english = new Intl.DisplayNames('en', { type: 'region', fallback: 'none' });
const codes = LETTERS.flatMap((first) => LETTERS.map((second) => first + second)).filter(
  (code) =>
    english.of(code) &&
    !OTHERS.includes(code) &&
    // A code of a country that is no more leads to its successor.
    new Intl.Locale(`und-${code}`).region === code,
);

function namesIn(language) {
  const names = new Intl.DisplayNames(language, { type: 'region' });
  const { compare } = new Intl.Collator(language);
  return Object.fromEntries(
    codes.map((code) => [code, names.of(code)]).sort(([, one], [, other]) => compare(one, other)),
  );
}

const file = join(import.meta.dirname, '../src/screens/shell/registration/country-names.json');
writeFileSync(file, `${JSON.stringify({ ru: namesIn('ru'), uz: namesIn('uz') }, null, 2)}\n`);
console.log(`${codes.length} countries`);
