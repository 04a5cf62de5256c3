import { $stage } from '#payments/model/payment.ts';
import { priceInText } from '#shared/format/price.ts';
import type { Journal } from '../journal/journal.ts';
import { asksTerminal } from '../journal/sale.ts';
import { coreTxt } from '../texts/core-txt.ts';

/** A payment under way belongs to this shift and to this sign-in: neither may end before it. */
export function refuseWhilePaying() {
  if ($stage.getState().kind === 'running') throw new Error(coreTxt('paying'));
}

/**
 * The terminal's totals may hold a payment of which nobody has told yet: compared with ours, it would look like money to
 * give back.
 */
export async function refuseWhileCardUnclear(journal: Pick<Journal, 'openSales'>): Promise<void> {
  const payments = (await journal.openSales()).flatMap((sale) => sale.payments);
  const unclear = payments.find(
    ({ way, state }) => asksTerminal(way) && (state.kind === 'asked' || state.kind === 'undoing'),
  );
  if (unclear) throw new Error(coreTxt('shift.card-unclear', { sum: priceInText(unclear.sum) }));
}
