import { format } from 'date-fns';
import { numberOf, type TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { logger } from '#shared/logger/logger.ts';

/**
 * When the cashier is asked about money, and what for: whoever has only the log reads here why somebody was asked, and why
 * once more.
 */
const RULES = {
  'money-moved': 'терминал не сказал, прошла ли операция',
  'given-by-hand': 'касса не может вернуть эту оплату через терминал',
  'card-approved': 'карту провели на отдельном терминале, и его ответ видит только кассир',
  'return-refused': 'терминал не вернул деньги, но прежний возврат мог пройти',
  'receipt-printed': 'ККТ не сказала, зарегистрирован ли чек',
  'app-moved': 'фискальный модуль не сказал, прошла ли оплата приложением',
  'module-silent': 'фискальный модуль ещё не ответил, а кассир мог уже увидеть чек',
  'module-refused': 'фискальный модуль отказал в возврате, который мог зарегистрировать раньше',
  'late-move': 'терминал позже ответил или показал новый слип, а кассир сказал, что операция не прошла',
  'card-whose': 'терминал ещё ждал прошлую карту, и при следующем покупателе её сумму кто-то оплатил',
  'denied-move': 'кассир сказал, что операция не прошла, терминал ничего не знает, а деньги нужны снова',
  'maybe-paid': 'за чек снова берут деньги, а модуль мог его уже зарегистрировать',
  'maybe-paid-whose': 'товары те же, что в чеке, который модуль мог зарегистрировать',
  'maybe-paid-leaves': 'из чека убирают товар, а чек мог быть уже оплачен',
  'code-paid': 'QR-код оплачен, а чек его не взял',
  'code-open': 'QR-код не отменён, а за чек берут другие деньги',
  'code-whose': 'товары те же, что в чеке, который ждёт подтверждения QR-кода',
  'card-unpaid': 'чек ждал терминала, и тот ответил, что карта не оплатила',
  'notice-waits': 'о деньгах записано в журнале, и на это ещё не ответили',
  'in-totals': 'итоги терминала не те, что в кассе, а об этой операции сказал только кассир',
  'way-back': 'кассир отдал деньги: наличные меняют ящик',
  'not-booked': 'выданные наличные не записаны',
} as const;

/** Why the cashier is asked, and about which payments, receipts or codes, by the ids that they have in the journal. */
export interface Why {
  readonly rule: keyof typeof RULES;
  readonly ids: readonly string[];
}

export const tellAsked = (title: string, why?: Why): void =>
  logger.info(`Вопрос кассиру: ${title}`, ...(why ? [{ ...why, reason: RULES[why.rule] }] : []));

/** `answer`: the words of the button, since they tell later what the cashier went by. */
export const tellAnswered = (title: string, answer: string | undefined, why?: Why): void =>
  logger.info(`Ответ кассира: ${answer}`, title, ...(why ? [why] : []));

/** What the journal keeps of a payment, a receipt or a code in doubt, or of money that is owed. */
type Kept = { readonly id: string; readonly [field: string]: unknown };

/** Not the long texts: neither the receipt nor a whole slip. */
const LONG = ['draft', 'sale', 'goods', 'rowIds', 'qrData', 'giftCard', 'giftCards', 'slipThen', 'totals', 'request'];

function factsOf(record: Kept): object {
  const { request, slip, totals, sum, amount, at } = record as Kept & {
    at?: number;
    request?: { direction: string; sum: Kopecks };
    slip?: TerminalSlip;
    sum?: Kopecks;
    amount?: number;
  };
  const money = request?.sum ?? sum ?? amount;
  return {
    ...Object.fromEntries(Object.entries(record).filter(([name]) => !LONG.includes(name))),
    at: at && format(at, 'dd.MM HH:mm:ss'),
    direction: request?.direction,
    sum: money === undefined ? undefined : formatPrice(kopecks(money)),
    slip: slip && (slip.isCopy ? 'последний в терминале, возможно чужой' : (numberOf(slip) ?? 'без номера')),
    isInTotals: totals !== undefined || undefined,
  };
}

/** Writes each change of what is in doubt to the log; the answered function gets all that is open each time. */
export function createDoubtLog() {
  let known = new Map<string, string>();
  return (records: readonly Kept[]): void => {
    const now = new Map(records.map((record) => [record.id, JSON.stringify(factsOf(record))]));
    for (const [id, facts] of now) {
      const before = known.get(id);
      if (before === facts) continue;
      logger.info(before ? 'Деньги под вопросом, новое' : 'Деньги под вопросом', JSON.parse(facts));
    }
    for (const id of known.keys()) if (!now.has(id)) logger.info('Деньги больше не под вопросом', { id });
    known = now;
  };
}
