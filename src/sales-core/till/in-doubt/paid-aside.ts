import type { TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { dueOf, returnedSaleOf } from '#receipt/receipts.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import type { Journal } from '../../journal/journal.ts';
import { type DoubtedMove, paidBeside } from '../../journal/notices.ts';
import { findExcess } from '../returns/find-sale.ts';
import { RECENT } from '../show-again.ts';

/** The terminal's own word: nobody else has to say whose money it is. */
export const isCertain = (slip: TerminalSlip | undefined): boolean => slip !== undefined && !slip.isCopy;

/**
 * The card and what was given beside it were to pay the whole of a receipt that was put aside, or a card a debt, which has no
 * receipt: once the card has, nobody has to do anything more for it.
 */
export function isForWholeAside(move: DoubtedMove): boolean {
  const { asideAt, asideCash = 0, draft, isLeft, paidBy, request } = move;
  if (draft === undefined) return isLeft === true && paidBy === undefined;
  if (asideAt === undefined) return false;
  const { cash } = paidBeside(move);
  // The customer of a return gets the cash once that is done.
  return cash >= 0 && (request.direction === 'give' || cash <= asideCash);
}

/** That receipt is sold as soon as no other customer is served. */
export const isPaidAside = (move: DoubtedMove): boolean => isCertain(move.slip) && isForWholeAside(move);

/**
 * Its customer may still stand there, and the terminal can't tell whether that card has paid: it shows at most a slip that
 * may be another's.
 */
export const isAwaited = (move: DoubtedMove): boolean =>
  move.isLeft === true && isForWholeAside(move) && !isCertain(move.slip) && move.at > Date.now() - RECENT;

/** The number of the last return by which the goods of one that waits aside have come back meanwhile. */
export async function findOtherReturn(
  journal: Pick<Journal, 'saleWithReturns' | 'findDone'>,
  { draft, at }: DoubtedMove,
): Promise<string | undefined> {
  const kept = draft === undefined ? undefined : readReceipt(draft);
  const saleId = kept && returnedSaleOf(kept);
  if (!saleId || !(await findExcess(journal, kept, saleId))) return undefined;
  const { returns = [] } = (await journal.saleWithReturns(saleId)) ?? {};
  const later = returns.filter((other) => other.at >= at);
  // One that is under way may come to nothing.
  const done = (await Promise.all(later.map(({ id }) => journal.findDone(id)))).filter((other) => !!other);
  const sum = done.reduce((total, { body }) => total + body.document.sum, 0);
  return sum >= dueOf(kept) ? done.at(-1)?.body.document.name : undefined;
}
