import { format } from 'date-fns';
import { paymentTxt } from '#payments/texts.ts';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import type { AskCashier, Question } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import type { DoubtedMove, Notice } from '../journal/notices.ts';
import { DEALS } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { withName } from './cashier-edge.ts';

/** What the terminal has done when the register no longer waited for it, or may have done. */
function lateMoveToDialog({ request: { direction, sum }, at, name, slip, totals }: DoubtedMove): Question {
  const moved = direction === 'take' ? 'taken' : 'given';
  const told = direction === 'undo' ? 'undone' : moved;
  const isCertain = slip && !slip.isCopy;
  const time = format(at, 'dd.MM HH:mm');
  const text = totals
    ? saleTxt(`late.${told}-totals`, { time, sum: priceInText(totals.ours) })
    : `${saleTxt(isCertain ? `late.${moved}-when` : 'late.see-slip', { time })} ${saleTxt(`late.${told}-text`)}`;
  return {
    title: saleTxt(isCertain ? `late.${moved}` : `late.maybe-${moved}`, { sum: priceInText(sum) }),
    text: withName(name, text),
    details: totals?.slip ?? (isCertain ? undefined : slip?.receiptData),
    yes: saleTxt(isCertain ? `late.${moved}-back` : 'late.checked'),
    no: saleTxt('late.not-yet'),
    mustBeAnswered: true,
  };
}

function toDialog(notice: Notice): Question {
  if (notice.kind === 'doubted') return lateMoveToDialog(notice);
  const sum = priceInText(notice.sum);
  if (notice.kind === 'maybe-paid') {
    return {
      title: saleTxt('app.compare', { sum }),
      text: withName(notice.name, saleTxt('app.compare-text', { time: format(notice.at, 'dd.MM HH:mm') })),
      yes: saleTxt('app.compared'),
      no: saleTxt('late.not-yet'),
      mustBeAnswered: true,
    };
  }
  if (notice.kind === 'owed' || notice.kind === 'owed-for-return') {
    return {
      title: saleTxt('owed.title', { sum }),
      text: saleTxt(notice.kind === 'owed' ? 'owed.text' : 'owed.return-text'),
      details: notice.paymentId && saleTxt('owed.operation', { id: notice.paymentId }),
      yes: saleTxt('owed.given-back'),
      no: saleTxt('owed.not-yet'),
      mustBeAnswered: true,
    };
  }
  const { deal, at, name, cash, change, owedAt } = notice;
  const text = [
    saleTxt(`finished.${deal}-text`),
    cash && saleTxt(`finished.${DEALS[deal].money}-cash`, { sum: priceInText(cash) }),
    change && saleTxt('finished.change', { sum: priceInText(change) }),
    owedAt && `${paymentTxt(`thanks.owed-at-${owedAt}`)}.`,
  ];
  return {
    title: saleTxt(`finished.${deal}`, { sum, time: format(at, 'dd.MM HH:mm') }),
    text: withName(name, text.filter(Boolean).join(' ')),
    yes: saleTxt('finished.seen'),
    mustBeAnswered: true,
    isHarmless: true,
  };
}

/** Tells the cashier what the journal keeps for him, each thing until he has answered: also after a restart. */
export function createNotices(journal: Pick<Journal, 'notices' | 'answerNotice'>, askCashier: AskCashier) {
  const shown = new Set<string>();
  const putOff = new Set<string>();

  async function tell(notice: Notice, id: string) {
    const answer = await askCashier(toDialog(notice));
    if (answer) await journal.answerNotice(id);
    else putOff.add(id);
  }

  /** Shows what hasn't been shown yet, and answers whether there was any. Nobody waits for the cashier's answers. */
  async function show(isShiftOver = false): Promise<boolean> {
    let isNew = false;
    for (const notice of await journal.notices()) {
      // Until then whoever pays the same receipt is asked about it.
      const isOpen =
        notice.kind === 'maybe-paid' ? !isShiftOver : notice.kind === 'doubted' && !notice.slip && !notice.totals;
      if (isOpen || shown.has(notice.id)) continue;
      shown.add(notice.id);
      isNew = true;
      runInBackground(tell(notice, notice.id), 'Сообщение кассиру осталось без ответа');
    }
    return isNew;
  }
  return {
    show: () => show(),
    /** Before the shift ends: once more what the cashier has put off, and what nobody could tell. */
    async remind(): Promise<void> {
      for (const id of putOff) shown.delete(id);
      putOff.clear();
      await show(true);
    },
  };
}
