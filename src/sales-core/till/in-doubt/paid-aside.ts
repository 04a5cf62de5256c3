import type { TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { DoubtedMove } from '../../journal/notices.ts';
import { dueOf } from '../payment-order.ts';

/** The terminal's own word: nobody else has to say whose money it is. */
export const isCertain = (slip: TerminalSlip | undefined): boolean => slip !== undefined && !slip.isCopy;

/** What cash pays of a receipt that was put aside, beside the card. */
export const cashBeside = ({ request, draft }: DoubtedMove): Kopecks =>
  kopecks(dueOf(readReceipt(draft!)) - request.sum);

/**
 * Card and the cash that lies there were to pay the whole of a receipt that was put aside, or a card a debt, which has no
 * receipt: once the card has, nobody has to do anything more for it.
 */
export function isForWholeAside(move: DoubtedMove): boolean {
  const { asideAt, asideCash = 0, draft, isLeft, paidBy } = move;
  if (draft === undefined) return isLeft === true && paidBy === undefined;
  if (asideAt === undefined) return false;
  const cash = cashBeside(move);
  return cash >= 0 && cash <= asideCash;
}

/** That receipt is sold as soon as no other customer is served. */
export const isPaidAside = (move: DoubtedMove): boolean => isCertain(move.slip) && isForWholeAside(move);
