import { type ApprovedSlip, readSlip } from '#payments/terminals/read-slip.ts';
import type { MoveAnswer, MoveRequest } from '#payments/terminals/sale-terminal.ts';
import { keepLastSlip, lastSlip } from '../terminal-users.ts';
import { findSlip, type KnownSlips } from './find-slip.ts';

/** What each request can be approved as: a terminal cancels what it has taken since its last totals, and returns the rest. */
const KINDS: Readonly<Record<MoveRequest['direction'], readonly ApprovedSlip['kind'][]>> = {
  take: ['payment'],
  give: ['return', 'cancellation'],
  undo: ['cancellation', 'return'],
};

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/**
 * Whether a slip that no operation has brought yet is this request's: of its kind and sum, and made since it was asked for.
 * `last` is the last slip that has come with an answer, and when: it tells how far the terminal's clock is from ours.
 */
export function isOwnSlip(
  { direction, sum, askedAt }: MoveRequest,
  { kind, at, ...approved }: ApprovedSlip,
  last: { readonly slip: string; readonly at: number } | undefined,
  now = Date.now(),
): boolean {
  const known = last && readSlip(last.slip);
  if (!known || askedAt === undefined || approved.sum !== sum || !KINDS[direction].includes(kind)) return false;
  const madeAt = last.at + at - known.at;
  // What comes from the future was dated by a clock that was set since.
  return madeAt >= askedAt - SECOND && madeAt <= now + MINUTE;
}

/** What the terminal has told of a request, or of any, where its last slip can only be that request's. */
export async function answerBySlip(journal: KnownSlips, request: MoveRequest, answer: MoveAnswer): Promise<MoveAnswer> {
  if (answer.kind !== 'unknown' || !answer.approved || !isOwnSlip(request, answer.approved, lastSlip())) return answer;
  const slip = answer.lastSlip?.receiptData ?? '';
  if ((await findSlip(journal, slip)) !== undefined) return answer;
  keepLastSlip({ id: request.id, at: Date.now(), slip });
  return { kind: 'moved', slip: { receiptData: slip } };
}
