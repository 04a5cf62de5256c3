import { cyrillicToLatin, latinToCyrillic } from '#shared/keyboard/layout.ts';
import { beginningsOrLabels, beginningsQuery, phraseQuery } from '#storage/search-text.ts';

const trimmed = (digits: string) => digits.replace(/^0+(?=.)/, '');
const labelled = (name: string) => (digits: string) => `"-${name}-${trimmed(digits)}"`;
const receipt = (shift: string, number: string) => `"${trimmed(shift)}-${trimmed(number)}"`;

/** A number without kopecks is any sum of so many whole units, and may be any number that stands on a receipt. */
function toSum(units: string, kopecks = ''): string {
  const digits = units.replace(/\s/g, '');
  const sum = kopecks ? `"-${Number(digits)}-${kopecks.padEnd(2, '0')}"` : `"-${Number(digits)}-"*`;
  const others = digits === units && !kopecks ? ['чек', 'фд', 'фп'].map((name) => labelled(name)(digits)) : [];
  return [sum, ...others].join(' OR ');
}

/** The year may have two digits, be only begun, or be left out. */
function toDate(day: string, month: string, year: string): string {
  const whole = /^\d\d$/.test(year) && year !== '20' ? `20${year}` : year;
  return `"-дата-${day.padStart(2, '0')}-${month}-${whole}"*`;
}

const NUMBER = String.raw`[\s№:]*(\d+)`;
const RECEIPT = `(?:чек|chek)${NUMBER}`;
const SHIFT = `(?:смена|smena)${NUMBER}`;
const TOTAL = String.raw`(?:итого?|всего|jami|(?:без)?наличными)[\s:]*`;
const CURRENCY = String.raw`\s*(?:₽|р\.?|руб\.?|₸|тг\.?|тенге|сум|сом|so.?m)`;

/** What paper and screen say in one way and the index in another; the first form that fits counts. */
const READINGS: readonly (readonly [form: string, toTerm: (...groups: string[]) => string])[] = [
  [String.raw`${RECEIPT}[\s,]*${SHIFT}`, (number, shift) => receipt(shift!, number!)],
  [String.raw`${SHIFT}[\s,]*${RECEIPT}`, receipt],
  [RECEIPT, labelled('чек')],
  [SHIFT, (shift) => `${receipt(shift!, '')}*`],
  [`(?:фд|fd|фискальный документ|fiskal hujjat)${NUMBER}`, labelled('фд')],
  [`(?:фпд?|fpd?|fiskal belgi(?:si)?)${NUMBER}`, labelled('фп')],
  [String.raw`(\d\d?)\.(\d\d)\.(\d{0,4})`, toDate],
  [String.raw`(\d{4})-(\d\d)-(\d\d)`, (year, month, day) => toDate(day!, month!, year!)],
  [String.raw`(\d\d?):(\d\d)(?::\d\d)?`, (hour, minute) => `"-время-${hour!.padStart(2, '0')}-${minute}"`],
  [String.raw`(?:${TOTAL})?[=≡−-]?(\d{1,3}(?:\s\d{3})+|\d+)(?:[.,](\d\d?))?(?:${CURRENCY})?`, toSum],
  [String.raw`№?(\d+-\d*)`, (number) => `number : "${number}"*`],
  [String.raw`\S+`, () => ''],
];
const PATTERNS = READINGS.map(([form, toTerm]) => [new RegExp(`^${form}(?!\\S)`, 'i'), toTerm] as const);

/** The text is read part by part; each may also be words, and all must be found. */
function toTerms(text: string): string[] {
  const terms: string[] = [];
  for (let rest = text.trim(); rest; ) {
    const [pattern, toTerm] = PATTERNS.find(([pattern]) => pattern.test(rest))!;
    const [part, ...groups] = pattern.exec(rest)!;
    const meanings = [beginningsQuery(part, beginningsOrLabels), toTerm(...groups)].filter(Boolean);
    if (meanings.length > 0) terms.push(`(${meanings.join(' OR ')})`);
    rest = rest.slice(part.length).trimStart();
  }
  return terms;
}

/** How a marking code begins that is typed as a pack or the screen shows it: "(01)04600000000017(21)5JgXJ5.T". */
export function codeBeginning(text: string): string | undefined {
  const code = text.replace(/\s/g, '').replace(/^\(01\)(\d{14})\(21\)/, '01$121');
  return /^\d{14}/.test(code) ? cyrillicToLatin(code) : undefined;
}

/** The fiscal sign in the QR code of a printed receipt: "t=20270101T1615&s=2651.00&fn=…&i=7&fp=1401181143&n=1". */
export const fiscalSignOf = (code: string): string | undefined =>
  /^t=\d{8}T\d{4,6}&s=[\d.]+&fn=\d+&i=\d+&fp=(\d+)&n=\d$/i.exec(code.trim())?.[1];

/** A full-text query for the operations that a text means, as the history shows them or as their paper says it. */
export function historyQuery(text: string): string | undefined {
  const sign = fiscalSignOf(text);
  if (sign) return labelled('фп')(sign);
  // A receipt's number is the shift's with its own: "3-117". Among other words it may belong to a product: "1-3 леденцы".
  const [, number] = /^\s*(?:№\s*)?(\d+-\d*)\s*$/.exec(text) ?? [];
  if (number) return `number : "${number}"*`;
  // Single words are also found in the other layout, but "xtr 2" is a number on paper.
  const retyped = latinToCyrillic(text);
  const isOnPaper = /^\s*(?:чек|смена)[\s№:]*\d/i.test(retyped);
  return toTerms(isOnPaper ? retyped : text).join(' AND ') || undefined;
}

/** A full-text query for what is called by a number: "Стол 1" isn't receipt 1-7 of another table. */
export const numberedQuery = (text: string): string | undefined =>
  /\p{L}[\s№]+\d+\s*$/u.test(text) ? phraseQuery(text, 'goods') : undefined;

/** Whether a text asks for the returns whose money is still owed, as their rows say it. */
export const isAboutOwed = (text: string): boolean =>
  /^\s*(?:(?:деньги\s+)?(?:ещ[её]\s+)?не\s+возв|(?:pul\s+)?(?:hali\s+)?qaytarilm)\S*\s*$/i.test(text);

/** Whether a text asks for the operations whose document the service hasn't taken. */
export const isAboutRefused = (text: string): boolean =>
  /^\s*(?:(?:сервис\s+)?не\s+прин|(?:xizmat\s+)?qabul\s+qilm)\S*\s*$/i.test(text);
