import { $stage } from '#payments/model/payment.ts';
import { priceInText } from '#shared/format/price.ts';
import type { Journal } from '../journal/journal.ts';
import { asksTerminal, type Payment } from '../journal/sale.ts';
import { coreTxt } from '../texts/core-txt.ts';

/** A payment under way belongs to this shift and to this sign-in: neither may end before it. */
export function refuseWhilePaying() {
  if ($stage.getState().kind === 'running') throw new Error(coreTxt('paying'));
}

const UNCLEAR = ['asked', 'undoing'] as const satisfies Payment['state']['kind'][];
/** Until a sale has its end, what a card has paid for it may go back. */
export const UNFINISHED = [...UNCLEAR, 'moved'] as const;

async function findOpenCard(journal: Pick<Journal, 'openSales'>, kinds: readonly Payment['state']['kind'][]) {
  const payments = (await journal.openSales()).flatMap((sale) => sale.payments);
  return payments.find(({ way, state }) => asksTerminal(way) && kinds.includes(state.kind));
}

/** After the end of the shift nobody would look for this money. */
export async function refuseWhileCardOpen(
  journal: Pick<Journal, 'openSales'>,
  kinds: typeof UNCLEAR | typeof UNFINISHED = UNCLEAR,
): Promise<void> {
  const open = await findOpenCard(journal, kinds);
  if (open) throw new Error(coreTxt('shift.card-unclear', { sum: priceInText(open.sum) }));
}

/** The terminal's totals are compared between two sales, so that a payment and its way back stand in the same ones. */
export async function untilCardsEnd(journal: Pick<Journal, 'openSales' | 'onCommit'>): Promise<void> {
  for (;;) {
    const changed = new Promise<void>((resolve) => {
      const stop = journal.onCommit(() => {
        stop();
        resolve();
      });
    });
    if (!(await findOpenCard(journal, UNFINISHED))) return;
    await changed;
  }
}
