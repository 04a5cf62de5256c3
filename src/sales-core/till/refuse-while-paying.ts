import { $stage } from '#payments/model/payment.ts';
import { priceInText } from '#shared/format/price.ts';
import type { Journal } from '../journal/journal.ts';
import { asksTerminal, type Payment } from '../journal/sale.ts';
import { coreTxt } from '../texts/core-txt.ts';

/** A payment under way belongs to this shift and to this sign-in: neither may end before it. */
export function refuseWhilePaying() {
  if ($stage.getState().kind === 'running') throw new Error(coreTxt('paying'));
}

/** What the terminal was asked for, for sales that have no end yet. */
async function openCards(journal: Pick<Journal, 'openSales'>): Promise<readonly Payment[]> {
  const payments = (await journal.openSales()).flatMap((sale) => sale.payments);
  return payments.filter(({ way, state }) => asksTerminal(way) && state.kind !== 'planned');
}

function refuse(open?: Payment) {
  if (open) throw new Error(coreTxt('shift.card-unclear', { sum: priceInText(open.sum) }));
}

/** After the end of the shift nobody would look for this money. */
export const refuseWhileCardUnclear = async (journal: Pick<Journal, 'openSales'>) =>
  refuse((await openCards(journal)).find(({ state: { kind } }) => kind === 'asked' || kind === 'undoing'));

export const refuseWhileCardOpen = async (journal: Pick<Journal, 'openSales'>) => refuse((await openCards(journal))[0]);

/** The terminal's totals are compared between two sales, so that a payment and its way back stand in the same ones. */
export async function untilCardsEnd(journal: Pick<Journal, 'openSales' | 'onCommit'>): Promise<void> {
  for (;;) {
    const changed = new Promise<void>((resolve) => {
      const stop = journal.onCommit(() => {
        stop();
        resolve();
      });
    });
    if ((await openCards(journal)).length === 0) return;
    await changed;
  }
}
