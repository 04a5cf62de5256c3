import { CUSTOMER_LIMIT } from '#payments/terminals/contract.ts';
import { type ApprovedSlip, readSlip } from '#payments/terminals/read-slip.ts';
import type { MoveAnswer, MoveRequest } from '#payments/terminals/sale-terminal.ts';
import type { DoubtedMove } from '../../journal/notices.ts';
import { findSlip, type KnownSlips, REACH } from './find-slip.ts';

/** What each request can be approved as: a terminal cancels what it has taken since its last totals, and returns the rest. */
const KINDS: Readonly<Record<MoveRequest['direction'], readonly ApprovedSlip['kind'][]>> = {
  take: ['payment'],
  give: ['return', 'cancellation'],
  undo: ['cancellation', 'return'],
};

/** Whether a slip that approves this can be that of the request at all. */
export const isOfKind = ({ direction }: MoveRequest, { kind }: ApprovedSlip): boolean =>
  KINDS[direction].includes(kind);

const SECOND = 1000;
const MINUTE = 60 * SECOND;
/** Clocks are compared to the second. */
const APART = 3 * SECOND;

/**
 * Whether a slip that no known operation has brought is this request's: of its kind and sum, and made while the terminal can
 * have waited for the card. Later ones are those of another till. `ahead`: by how much the terminal's clock is ahead of ours.
 */
export function isOwnSlip(request: MoveRequest, approved: ApprovedSlip, ahead: number, now = Date.now()): boolean {
  const { sum, askedAt } = request;
  if (askedAt === undefined || approved.sum !== sum || !isOfKind(request, approved)) return false;
  const madeAt = approved.at - ahead;
  // What comes from the future was dated by a clock that was set since.
  const latest = Math.min(now, askedAt + CUSTOMER_LIMIT) + MINUTE;
  return madeAt >= askedAt - SECOND && madeAt <= latest;
}

/** By the newest slip that has come with an answer; nothing as long as there is none to compare the clocks by. */
async function howFarAhead(journal: KnownSlips): Promise<number | undefined> {
  for (const { payments } of await journal.recentCardPayments(REACH)) {
    for (const { state } of payments) {
      const { at, receiptData = '' } = (state.kind === 'moved' && state.slip) || {};
      const printed = at === undefined ? undefined : readSlip(receiptData);
      if (printed) return printed.at - at!;
    }
  }
  return undefined;
}

/**
 * A terminal ends one operation before the next, and only who is paying stands there: this slip, of the request or of a later
 * one, isn't that of what has begun clearly before the request, or before a payment whose slip is older.
 */
async function endedBefore(journal: KnownSlips, approved: ApprovedSlip, { askedAt: own = 0 }: MoveRequest) {
  const begun = (await journal.recentCardPayments(REACH)).flatMap(({ payments }) =>
    payments.flatMap(({ askedAt, state }) => {
      const printed = state.kind === 'moved' ? readSlip(state.slip?.receiptData ?? '') : undefined;
      return printed && askedAt !== undefined && printed.at < approved.at ? askedAt : [];
    }),
  );
  const last = Math.max(own - APART, ...begun);
  return ({ askedAt }: MoveRequest) => askedAt !== undefined && askedAt < last;
}

/** What the terminal has told of a request, or of any, where its last slip can only be that request's. */
export async function answerBySlip(journal: KnownSlips, request: MoveRequest, answer: MoveAnswer): Promise<MoveAnswer> {
  if (answer.kind !== 'unknown' || !answer.approved) return answer;
  // Of a terminal that has just waited for this card the slip is the one of then, unless its clock says otherwise.
  const ahead = (await howFarAhead(journal)) ?? (answer.awaitedAt && -new Date().getTimezoneOffset() * MINUTE);
  if (ahead === undefined || !isOwnSlip(request, answer.approved, ahead)) return answer;
  // What has begun at once, or later, may have the same sum: whose slip it is only the cashier can tell.
  const hasEnded = await endedBefore(journal, answer.approved, request);
  const isMaybeOf = ({ slip, slipThen, request: other }: DoubtedMove) =>
    !slip && !slipThen && other.id !== request.id && !hasEnded(other) && isOwnSlip(other, answer.approved!, ahead);
  if ((await journal.recentDoubts()).some(isMaybeOf)) return answer;
  const receiptData = answer.lastSlip?.receiptData ?? '';
  if ((await findSlip(journal, receiptData)) !== undefined) return answer;
  const { referenceNumber, at } = answer.approved;
  return { kind: 'moved', slip: { receiptData, referenceNumber, at: at - ahead } };
}
