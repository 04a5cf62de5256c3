import { format } from 'date-fns';
import { priceInText } from '#shared/format/price.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { Question as Dialog } from '../ask-cashier.ts';
import type { StrangeSale } from '../journal/stored-sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { Question } from './play-sale.ts';

/** Another receipt than the one that is meant may be on the screen, or none. */
export const withName = (name: string | undefined, text: string) =>
  name ? `${saleTxt('sale.named', { name })} ${text}` : text;

/**
 * What the sale of this name wants to know, as the cashier is asked it. `slipAt`: when the slip was printed that he sees
 * once more.
 */
export function toDialog(question: Question, name: string, slipAt?: number): Dialog {
  if (question.kind === 'receipt-printed') {
    return {
      // The sale right before may have the same sum.
      title: saleTxt(question.isReturn ? 'receipt.was-return-printed' : 'receipt.was-printed', {
        sum: priceInText(question.total),
      }),
      text: withName(name, saleTxt(Settings.get.rules.hasFiscalModule ? 'receipt.look-module' : 'receipt.look')),
      yes: saleTxt('receipt.yes'),
      no: saleTxt('receipt.no'),
    };
  }
  if (question.kind === 'app-paid') {
    return {
      title: saleTxt('app.was-paid', { sum: priceInText(question.total) }),
      text: withName(name, saleTxt('app.look')),
      yes: saleTxt('app.yes'),
      no: saleTxt('app.no'),
    };
  }
  const { request, slip, refusal } = question;
  const { direction, sum } = request;
  const look =
    slipAt === undefined ? saleTxt('money.look') : saleTxt('money.old-slip', { time: format(slipAt, 'dd.MM HH:mm') });
  return {
    title: saleTxt(direction === 'take' ? 'money.was-taken' : 'money.was-given', {
      // Of a sum cut in two its first half is read.
      sum: priceInText(sum),
    }),
    text: withName(
      name,
      [
        refusal === undefined
          ? `${look} ${saleTxt('money.cancel-first')}`
          : saleTxt('money.refused', { advice: refusal.replace(/\.$/, '') }),
        direction === 'undo' && saleTxt('money.undo-means'),
      ]
        .filter(Boolean)
        .join(' '),
    ),
    details: slip,
    yes: saleTxt('money.yes'),
    no: saleTxt('money.no'),
  };
}

/** An open sale that another version of the register has left: only that one can finish it. */
export const tellOfStranger = ({ at, sum }: StrangeSale): Dialog => ({
  title: saleTxt('strange-sale.title', { sum: priceInText(sum), time: format(at, 'dd.MM HH:mm') }),
  text: saleTxt('strange-sale.text'),
  yes: saleTxt('strange-sale.seen'),
});
