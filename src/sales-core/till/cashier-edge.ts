import { format } from 'date-fns';
import { priceInText } from '#shared/format/price.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { Question as Dialog, MoneyQuestion } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import { appOf, asksTerminal, isByApp, nameOf, type Sale } from '../journal/sale.ts';
import type { StrangeSale } from '../journal/stored-sale.ts';
import type { Why } from '../journal/tell-doubt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { canWait, type Question } from './play-sale.ts';

/** Names the sale that is meant: another receipt may be on the screen, or none. `at`: the sale may be from yesterday. */
export function withName(name: string | undefined, text: string, at?: number): string {
  const key = at === undefined ? name && 'sale.named' : name ? 'sale.named-at' : 'sale.at';
  return key ? `${saleTxt(key, { name, time: at && format(at, 'dd.MM HH:mm') })} ${text}`.trimEnd() : text;
}

/** The application as the customer knows it; without a sale any of them. */
export const appName = (sale?: Sale) => (sale && appOf(sale)) || saleTxt('app.any');

/** Where the cashier sees what has become of a sale, in the application or on the receipt: the texts about it begin so. */
export const placeOf = (sale?: Sale) => (!sale || isByApp(sale) ? 'app' : 'receipt');

/** Terminal and bank know a payment by this id, too; a receipt that stays in doubt keeps its id in the journal. */
function whyAsked(question: Exclude<Question, { kind: 'card-approved' | 'given-by-hand' }>, sale: Sale): Why {
  const isRefused = question.refusal !== undefined;
  if (question.kind === 'money-moved') {
    return { rule: isRefused ? 'return-refused' : 'money-moved', ids: [question.request.id] };
  }
  return {
    rule: isRefused ? 'module-refused' : question.isEarly ? 'module-silent' : question.kind,
    ids: [sale.id, ...sale.receipts.map(({ id }) => id)],
  };
}

/** What the sale wants to know, as the cashier is asked. `isOnScreen`: nothing has to tell which sale it is. */
export function toDialog(question: Question, sale: Sale, isOnScreen = false): MoneyQuestion {
  const about = isOnScreen ? '' : withName(nameOf(sale), '', sale.at);
  if (question.kind === 'card-approved') {
    return {
      title: saleTxt('approved.title', { sum: priceInText(question.total) }),
      text: saleTxt('approved.text'),
      details: about,
      yes: saleTxt('approved.yes'),
      no: saleTxt('approved.no'),
      mustBeAnswered: true,
      why: { rule: 'card-approved', ids: [sale.id] },
    };
  }
  if (question.kind === 'given-by-hand') {
    return {
      title: saleTxt('owed.card-title', { sum: priceInText(question.request.sum) }),
      text: `${question.advice}.`,
      details: about,
      yes: saleTxt('owed.given-back'),
      no: saleTxt('return.unsold-no'),
      mustBeAnswered: true,
      why: { rule: 'given-by-hand', ids: [question.request.id] },
    };
  }
  const advice = question.refusal?.replace(/\.$/, '');
  const isEarly = question.kind !== 'money-moved' && question.isEarly;
  const why = whyAsked(question, sale);
  if (question.kind === 'receipt-printed') {
    const { numberBefore: number, isOfFormer } = question;
    const look = number === undefined ? 'receipt.look' : isOfFormer ? 'receipt.look-former' : 'receipt.look-number';
    return {
      title: saleTxt(question.isReturn ? 'receipt.was-return-printed' : 'receipt.was-printed', {
        sum: priceInText(question.total),
      }),
      text:
        advice !== undefined
          ? saleTxt('receipt.refused', { advice })
          : // The sale right before may have the same sum.
            saleTxt(isEarly ? 'early.look' : Settings.get.rules.hasFiscalModule ? 'receipt.look-module' : look, {
              number,
            }),
      details: about,
      yes: saleTxt('receipt.yes'),
      no: saleTxt(isEarly ? 'early.wait' : 'receipt.no'),
      why,
    };
  }
  if (question.kind === 'app-moved') {
    const moved = question.isReturn ? 'returned' : 'paid';
    return {
      title: saleTxt(`app.was-${moved}`, { app: appName(sale), sum: priceInText(question.total) }),
      text:
        advice === undefined
          ? saleTxt(isEarly ? 'early.look-app' : `app.look-${moved}`)
          : saleTxt('app.refused', { advice }),
      details: about,
      yes: saleTxt(`app.yes-${moved}`),
      no: saleTxt(isEarly ? 'early.wait' : `app.not-${moved}`),
      why,
    };
  }
  const { request, slip, isSilent, isUnseen } = question;
  const { direction, sum } = request;
  const seen = slip === undefined ? 'money.old-slip' : 'money.look';
  const look = isSilent ? 'money.silent' : isUnseen ? 'money.not-shown' : seen;
  const text = [saleTxt(look), canWait(sale, request) && saleTxt('money.may-wait')].filter(Boolean).join(' ');
  return {
    title: saleTxt(direction === 'take' ? 'money.was-taken' : 'money.was-given', {
      // Of a sum that is cut in two by the window's edge only its first half is read.
      sum: priceInText(sum),
    }),
    text: advice === undefined ? text : saleTxt('money.refused', { advice }),
    details: [about, slip].filter(Boolean).join('\n\n'),
    yes: saleTxt(advice === undefined ? 'money.yes' : 'money.is-back'),
    no: saleTxt(advice === undefined ? 'money.no' : 'money.not-back'),
    why,
  };
}

/** The screen of a silent terminal may still show what the customer before has paid. */
export async function tellOfSameSum(
  journal: Pick<Journal, 'recentCardPayments'>,
  question: Question,
): Promise<string | undefined> {
  if (question.kind !== 'money-moved' || !question.isSilent) return undefined;
  const [last] = await journal.recentCardPayments(1);
  const isSame = last?.payments.some(({ way, sum }) => asksTerminal(way) && sum === question.request.sum);
  return isSame ? saleTxt('money.same-before', { time: format(last!.at, 'HH:mm') }) : undefined;
}

/** An open sale that another version of the register has left: only that one can finish it. */
export const tellOfStranger = ({ at, sum }: StrangeSale): Dialog => ({
  title: saleTxt('strange-sale.title', { sum: priceInText(sum), time: format(at, 'dd.MM HH:mm') }),
  text: saleTxt('strange-sale.text'),
  yes: saleTxt('strange-sale.seen'),
});
