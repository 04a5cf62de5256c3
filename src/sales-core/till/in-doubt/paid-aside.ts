import type { TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import type { DoubtedMove } from '../../journal/notices.ts';
import { dueOf } from '../payment-order.ts';

/** The terminal's own word: nobody else has to say whose money it is. */
export const isCertain = (slip: TerminalSlip | undefined): boolean => slip !== undefined && !slip.isCopy;

/** A card was to pay the whole of a receipt that was put aside: once it has, nobody has to do anything more for the sale. */
export const isForWholeAside = ({ request, asideAt, draft }: DoubtedMove): boolean =>
  request.direction === 'take' &&
  asideAt !== undefined &&
  draft !== undefined &&
  dueOf(readReceipt(draft)) === request.sum;

/** That receipt is sold as soon as no other customer is served. */
export const isPaidAside = (move: DoubtedMove): boolean => isCertain(move.slip) && isForWholeAside(move);
