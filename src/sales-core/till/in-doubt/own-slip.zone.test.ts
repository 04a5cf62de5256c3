/*
 * Checks whose slip it is, first by bare numbers through `isOwnSlip`, then through `answerBySlip`
 * with dates built in the time zone of the machine. `judgeLast` holds the request at 12:00:30 and
 * the slip at 12:00:35, and varies the start of a rival doubt, the past sales and `awaitedAt`.
 */
import { expect, it } from 'vitest';
import { type ApprovedSlip, readSlip } from '#payments/terminals/read-slip.ts';
import type { MoveRequest } from '#payments/terminals/sale-terminal.ts';
import { kopecks } from '#shared/domain/money.ts';
import { answerBySlip, isOwnSlip } from './own-slip.ts';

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

const judgeLast = (second: number, { sold = [] as object[], awaitedAt = undefined as number | undefined } = {}) => {
  // Local time, as on the paper: the difference of the clocks then includes the zone's offset,
  // wherever the test runs.
  const at = (seconds: number) => new Date(2026, 0, 3, 12, 0, seconds).getTime();
  const receiptData = 'ОПЛАТА 179.00\n03.01.2026 12:00:35\nОДОБРЕНО';
  const journal = {
    recentCardPayments: async () => sold,
    recentDoubts: async () => [{ request: { ...request, id: 'c', askedAt: at(second) } }],
  } as unknown as Parameters<typeof answerBySlip>[0];
  const answer = { kind: 'unknown', advice: '', lastSlip: { receiptData }, approved: readSlip(receiptData) } as const;
  return answerBySlip(journal, { ...request, askedAt: at(30) }, { ...answer, awaitedAt });
};

// What began before 12:00:27, three seconds ahead of the request, has ended: 10 has, while 29 and
// 33 haven't, and the slip of 35 fits both.
it.each([
  ['the customer at the terminal', 10, 'moved'],
  ['either of two payments that have begun at once', 29, 'unknown'],
  ['the customer who came later', 33, 'unknown'],
])('leaves the slip to %s', async (_, second, kind) => {
  // Print and `at` name one moment, which gives the difference of the clocks. The payment has no
  // `askedAt`, so it doesn't move the limit of what has ended.
  const print = { receiptData: 'ОПЛАТА 5.00\n03.01.2026 11:00:00\nОДОБРЕНО', at: new Date(2026, 0, 3, 11).getTime() };
  const sold = [{ payments: [{ state: { kind: 'moved', slip: print } }] }];
  expect(await judgeLast(second, { sold })).toMatchObject({ kind });
});

it('knows the first slip of all by the local time, once the terminal has waited for that card', async () => {
  // With no sale to compare by and no wait known, the answer comes back as it was.
  expect(await judgeLast(10)).toMatchObject({ kind: 'unknown' });
  expect(await judgeLast(10, { awaitedAt: 1 })).toMatchObject({ kind: 'moved' });
});
