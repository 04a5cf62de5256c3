import { type Kopecks, kopecks } from '#shared/domain/money.ts';

type SlipKind = 'payment' | 'return' | 'cancellation';

/** What a terminal's slip says of its operation. */
export interface ApprovedSlip {
  readonly kind: SlipKind;
  readonly sum: Kopecks;
  /** By the terminal's own clock, which may be wrong: only to be compared with other slips. */
  readonly at: number;
  /** By which the payment is given back; not every bank prints it. */
  readonly referenceNumber?: string;
}

/**
 * How slips say it: a guess from those that we have seen, banks word theirs as they like. What isn't here is never taken
 * for an answer; a word too many could be, so only whole words count.
 */
const WORDS: Readonly<Record<SlipKind | 'approved' | 'declined', readonly string[]>> = {
  payment: ['ОПЛАТА', 'ПОКУПКА', 'ПРОДАЖА', 'PURCHASE', 'SALE', "TO'LOV", 'XARID'],
  return: ['ВОЗВРАТ', 'REFUND', 'QAYTARISH'],
  cancellation: ['ОТМЕНА', 'АННУЛИРОВАНИЕ', 'REVERSAL', 'VOID', 'BEKOR QILISH'],
  approved: ['ОДОБРЕНО', 'ОДОБРЕНА', 'APPROVED', 'TASDIQLANDI'],
  declined: [
    'НЕ ОДОБРЕНО',
    'НЕ ОДОБРЕНА',
    'НЕ ВЫПОЛНЕНА',
    'ОТКЛОНЕНО',
    'ОТКЛОНЕНА',
    'ОТКАЗ',
    'ОТКАЗАНО',
    'ОШИБКА',
    'NOT APPROVED',
    'DECLINED',
    'REJECTED',
    'RAD ETILDI',
  ],
};

const says = (slip: string, meaning: keyof typeof WORDS) =>
  WORDS[meaning].some((word) => new RegExp(`(?<![\\p{L}'])${word.replace(' ', '\\s+')}(?![\\p{L}'])`, 'u').test(slip));

/** The one thing of its kind on the slip, however often it stands there. */
function only<T>(found: readonly T[]): T | undefined {
  const different = new Set(found);
  return different.size === 1 ? found[0] : undefined;
}

/** Beside the sum a slip may name a fee of nothing; with a second sum nobody knows which one was moved. */
function sumOn(slip: string): Kopecks | undefined {
  const sums = slip.matchAll(/(?<![\d.,:/-])(\d{1,3}(?:[ \u00a0]\d{3})+|\d+)[.,](\d\d)(?![\d.,:/-])/g);
  const found = [...sums].map(([, units = '', rest]) => Number(units.replace(/\s/g, '') + rest)).filter(Boolean);
  const sum = only(found);
  return sum === undefined ? undefined : kopecks(sum);
}

/** To the second: two payments may follow each other within a minute. */
function timeOn(slip: string): number | undefined {
  const dates = slip.matchAll(/(?<!\d)(?:(\d\d)([./-])(\d\d)\2(?:20)?(\d\d)|20(\d\d)-(\d\d)-(\d\d))(?!\d)/g);
  const days = [...dates].map(([, day, , month, year, isoYear, isoMonth, isoDay]) =>
    Date.UTC(2000 + Number(year ?? isoYear), Number(month ?? isoMonth) - 1, Number(day ?? isoDay)),
  );
  const times = slip.matchAll(/(?<![\d:])(\d?\d):(\d\d):(\d\d)(?![\d:])/g);
  const seconds = [...times].map(
    ([, hours, minutes, rest]) => (Number(hours) * 60 + Number(minutes)) * 60 + Number(rest),
  );
  const [day, time] = [only(days), only(seconds)];
  return day === undefined || time === undefined ? undefined : day + time * 1000;
}

/** Its twelve digits are the same for all banks, what stands before them isn't. */
const numberOn = (slip: string) =>
  only([...slip.matchAll(/(?:RRN|ССЫЛК\p{L}*)[^\d\n]*(\d{12})(?!\d)/gu)].map(([, number]) => number));

/** Nothing where the slip can't be read with certainty, or tells of no approval: then a person has to look. */
export function readSlip(text: string): ApprovedSlip | undefined {
  const slip = text.toUpperCase().replace(/[ʻʼ‘’`]/g, "'");
  const kind = only((['payment', 'return', 'cancellation'] as const).filter((each) => says(slip, each)));
  const [sum, at] = [sumOn(slip), timeOn(slip)];
  if (!kind || sum === undefined || at === undefined || !says(slip, 'approved') || says(slip, 'declined')) return;
  return { kind, sum, at, referenceNumber: numberOn(slip) };
}
