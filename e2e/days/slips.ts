import { formatPrice } from '#shared/format/price.ts';

export type SlipKind = 'payment' | 'return' | 'cancellation';

/** What a bank's slip tells of one operation. */
export interface SlipFacts {
  readonly kind: SlipKind;
  /** In kopecks, like those of the totals. */
  readonly sum: number;
  /** By the terminal's own clock. */
  readonly at: Date;
  readonly number: string;
  readonly isApproved: boolean;
}

/** What has moved since the comparison before. */
export interface TotalsFacts {
  readonly at: Date;
  readonly count: number;
  readonly payments: number;
  /** Above zero. */
  readonly returns: number;
}

/** How one bank words what its terminals print. A last slip that is shown once more has lines of its own at some. */
export interface Bank {
  slip(facts: SlipFacts): string;
  copy(slip: string, at: Date): string;
  totals(facts: TotalsFacts): string;
}

const WIDTH = 32;
const row = (left: string, right: string) => left.padEnd(WIDTH - right.length) + right;
const plain = (sum: number) => (sum / 100).toFixed(2);
const two = (value: number) => String(value).padStart(2, '0');
const dayOf = (at: Date) => `${two(at.getDate())}.${two(at.getMonth() + 1)}.${at.getFullYear()}`;
const timeOf = (at: Date) => `${two(at.getHours())}:${two(at.getMinutes())}`;

export const BANKS = {
  plain: {
    slip: ({ kind, sum, at, number, isApproved }) =>
      [
        `${dayOf(at)}, ${timeOf(at)}:${two(at.getSeconds())}`,
        { payment: 'ОПЛАТА', return: 'ВОЗВРАТ', cancellation: 'ОТМЕНА' }[kind],
        row('Сумма (руб):', plain(sum)),
        row('RRN:', number),
        isApproved ? 'ОДОБРЕНО' : 'ОТКАЗАНО',
      ].join('\n'),
    copy: (slip) => slip,
    totals: ({ at, count, payments, returns }) =>
      [
        `СВЕРКА ИТОГОВ ${dayOf(at)} ${timeOf(at)}`,
        row('Операций:', String(count)),
        row('Оплаты:', plain(payments)),
        row('Возвраты:', plain(-returns)),
        row('Итого (руб):', plain(payments - returns)),
      ].join('\n'),
  },
  /** 0,00 stands on each slip, a word for both ways back is one within the other, and only minutes are told. */
  wordy: {
    slip: ({ kind, sum, at, number, isApproved }) =>
      [
        `Чек № ${number.slice(-4)}   ${dayOf(at)} ${timeOf(at)}`,
        { payment: 'Покупка', return: 'Возврат покупки', cancellation: 'Отмена покупки' }[kind],
        `Итого: ${formatPrice(sum)} ₽`,
        'Комиссия: 0,00 ₽',
        `Номер ссылки ${number}`,
        isApproved ? 'Операция одобрена' : 'Операция отклонена, код 116',
      ].join('\n'),
    copy: (slip, at) => `КОПИЯ ЧЕКА от ${dayOf(at)} ${timeOf(at)}\n${slip}`,
    // Payments and returns stand apart.
    totals: ({ at, payments, returns }) =>
      [
        `Итоги дня ${dayOf(at)} ${timeOf(at)}`,
        `Покупки: ${formatPrice(payments)} ₽`,
        `Возвраты и отмены: ${formatPrice(returns)} ₽`,
        'Итоги совпали',
      ].join('\n'),
  },
  english: {
    slip: ({ kind, sum, at, number, isApproved }) =>
      [
        { payment: 'SALE', return: 'REFUND', cancellation: 'VOID SALE' }[kind],
        `DATE ${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())} TIME ${timeOf(at)}`,
        `AMOUNT ${plain(sum)}`,
        `RRN ${number}`,
        isApproved ? 'APPROVED' : 'NOT APPROVED',
      ].join('\n'),
    copy: (slip) => `*** DUPLICATE ***\n${slip}`,
    totals: ({ at, count, payments, returns }) =>
      [`SETTLEMENT ${timeOf(at)}`, `COUNT ${count}`, `TOTAL ${plain(payments - returns)}`].join('\n'),
  },
  uzbek: {
    slip: ({ kind, sum, at, number, isApproved }) =>
      [
        { payment: 'TOʻLOV', return: 'QAYTARISH', cancellation: 'BEKOR QILISH' }[kind],
        `${dayOf(at)} ${timeOf(at)}`,
        `SUMMA ${formatPrice(sum)}`,
        `RRN ${number}`,
        isApproved ? 'TASDIQLANDI' : 'RAD ETILDI',
      ].join('\n'),
    copy: (slip) => `NUSXA\n${slip}`,
    totals: ({ at, payments, returns }) =>
      [`YAKUN ${dayOf(at)} ${timeOf(at)}`, `JAMI ${formatPrice(payments - returns)}`].join('\n'),
  },
} satisfies Record<string, Bank>;
export type BankName = keyof typeof BANKS;
