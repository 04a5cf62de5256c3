/*
 * Checks when a terminal's last slip may be taken for the answer to a request in doubt. `judge`
 * changes one field or two of a fitting pair of request and slip, so a refusal of `isOwnSlip` has
 * a single reason. The last cases go through `answerBySlip` with a journal of plain objects, which
 * holds a finished payment to compare the clocks by and a rival request of the same sum.
 */
import { expect, it } from 'vitest';
import type { ApprovedSlip } from '#payments/terminals/read-slip.ts';
import type { MoveRequest } from '#payments/terminals/sale-terminal.ts';
import { kopecks } from '#shared/domain/money.ts';
import { answerBySlip, isOwnSlip } from './own-slip.ts';

/**
 * The terminal's clock is 3 h 7 min 30 s ahead: a slip compared without taking this off would seem
 * to come from the future.
 */
const AHEAD = 11_250_000;
const theirs = (ours: number) => ours + AHEAD;

const request: MoveRequest = { id: 'a', sum: kopecks(17_900), direction: 'take', askedAt: 1_300_000 };
const slip: ApprovedSlip = { kind: 'payment', sum: kopecks(17_900), at: theirs(1_320_000) };
const judge = (of: Partial<MoveRequest>, by: Partial<ApprovedSlip>) =>
  isOwnSlip({ ...request, ...of }, { ...slip, ...by }, AHEAD, 3_000_000);

it('takes an approved slip for the answer of what was asked for before it', () => {
  expect(judge({}, {})).toBe(true);
  expect(judge({ direction: 'give' }, { kind: 'cancellation' })).toBe(true);
  expect(judge({ direction: 'undo' }, { kind: 'return' })).toBe(true);
});

// In our time the request is of 1,300,000. A slip of 1,290,000 misses the one second that is
// allowed before it, and one of 4,930,000 is past even `now` and a minute, 3,060,000.
it.each<[string, Partial<MoveRequest>, Partial<ApprovedSlip>]>([
  ['of another kind', {}, { kind: 'return' }],
  ['that pays where money was to go back', { direction: 'give' }, {}],
  ['of another sum', {}, { sum: kopecks(1790) }],
  ['that is older', {}, { at: theirs(1_290_000) }],
  ['of another till, which has used the terminal later', {}, { at: theirs(1_600_000) }],
  ['dated by a clock that was set since', {}, { at: theirs(4_930_000) }],
  ['for a request of unknown time', { askedAt: undefined }, {}],
])('asks the cashier about a slip %s', (_, of, by) => {
  expect(judge(of, by)).toBe(false);
});

it.each([
  ['another payment has come to its end between them', 15, 'moved'],
  ['nothing has been paid between them', 5, 'unknown'],
])('tells a slip from that of an earlier payment of the same sum, once %s', async (_, second, kind) => {
  const at = (seconds: number) => Date.UTC(2026, 0, 3, 12, 0, seconds);
  // Seconds aren't padded here, so only those of two digits print a proper time.
  const print = (seconds: number) => `ОПЛАТА 179.00\n03.01.2026 12:00:${seconds}\nОДОБРЕНО`;
  const other = { askedAt: at(second), state: { kind: 'moved', slip: { receiptData: print(20), at: at(20) } } };
  const journal = {
    recentCardPayments: async () => [{ id: 'b', at: 0, payments: [other] }],
    recentDoubts: async () => [{ request: { ...request, id: 'c', askedAt: at(10) } }],
  } as unknown as Parameters<typeof answerBySlip>[0];
  const approved: ApprovedSlip = { kind: 'payment', sum: request.sum, at: at(35) };
  const answer = { kind: 'unknown', advice: '', lastSlip: { receiptData: print(35) }, approved } as const;
  expect(await answerBySlip(journal, { ...request, askedAt: at(30) }, answer)).toMatchObject({ kind });
});
