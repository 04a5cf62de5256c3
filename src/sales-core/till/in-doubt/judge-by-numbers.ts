import type { Statement } from '../../journal/database.ts';
import type { Journal } from '../../journal/journal.ts';
import { answerNotice, markRegistered, tellOfLateRefusal } from '../../journal/notices.ts';
import { isByApp, type Sale } from '../../journal/sale.ts';
import { readSale } from '../../journal/stored-sale.ts';

/** How many deals we look back for the receipt before: some have no number here. */
const REACH = 20;

/** Whether the fiscal module may have a receipt of this sale. */
function hasReceipt({ receipts: [receipt] }: Sale): boolean {
  const isRefused = receipt?.state.kind === 'printed' && receipt.state.fiscal.isRefused;
  return receipt?.record.receiptDetails !== undefined && !isRefused;
}

/**
 * The number that the fiscal module has given to a sale's receipt; nothing where its answer was lost, or told no number.
 */
function numberOf({ receipts }: Sale) {
  const state = receipts[0]?.state;
  const { fnNumber, num } = (state?.kind === 'printed' && state.fiscal.lastdoc) || {};
  return num ? { fnNumber, num: Number(num) } : undefined;
}

/**
 * The fiscal module can't be asked about a receipt whose answer was lost, but it numbers its receipts one after another:
 * the number of the next one tells whether there is another in between, whatever the cashier has said. A payment by
 * application of which the cashier has seen nothing stays in doubt without a receipt, too.
 */
export async function judgeByNumbers(
  journal: Pick<Journal, 'notices' | 'recentDeals'>,
  sale: Sale,
): Promise<Statement[]> {
  const now = sale.receipts[0]?.record.receiptDetails && numberOf(sale);
  if (!now) return [];
  const doubts = (await journal.notices()).filter((notice) => notice.kind === 'maybe-paid');
  const printed = (await journal.recentDeals(REACH)).filter(hasReceipt);
  const unnumbered = printed.findIndex((deal) => numberOf(deal));
  const before = printed[unnumbered];
  const last = before && numberOf(before);
  if (!last || last.fnNumber !== now.fnNumber) return [];
  const between = doubts.filter(({ at }) => at > before.at);
  const missed = now.num - last.num - 1;
  if (missed === 0) {
    const isAbsent = (doubt: (typeof doubts)[number]) => {
      const doubted = readSale(doubt.sale);
      return doubted !== undefined && !isByApp(doubted);
    };
    return [
      ...between.filter(isAbsent).map(({ id }) => answerNotice(id)),
      ...printed.slice(0, unnumbered).map((deal) => tellOfLateRefusal(deal, deal.receipts[0]!.total)),
    ];
  }
  // Somebody may have made other receipts in the module's own program: then only the cashier can tell.
  return missed === between.length + unnumbered ? between.map(({ id }) => markRegistered(id)) : [];
}
