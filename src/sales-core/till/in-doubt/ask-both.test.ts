/*
 * Runs askBoth on fake timers, first from a silent terminal, then from one that already shows a
 * slip, with one `ask` mock whose call count runs on across both.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { askBoth } from './ask-both.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const silent = { kind: 'unknown', advice: '' } as const;
const shown = { ...silent, lastSlip: { receiptData: 'ОПЛАТА 100.00' } } as const;

it('asks a silent terminal until it is back, and one that prints its slip no more before the cashier answers', async () => {
  const ask = vi.fn<() => Promise<MoveAnswer>>(async () => shown).mockResolvedValueOnce(silent);
  const untilWithdrawn = (withdrawn?: AbortSignal) =>
    new Promise<undefined>((resolve) => withdrawn?.addEventListener('abort', () => resolve(undefined)));
  const back = askBoth(silent, ask, untilWithdrawn);
  // The terminal is asked every 2000 ms: silence at 2 s, the slip at 4 s, which withdraws the
  // question and ends the asking.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await back, ask.mock.calls.length]).toEqual([{ moved: undefined, later: shown }, 2]);

  let answer = (_: boolean) => {};
  const answered = askBoth(shown, ask, () => new Promise((resolve) => (answer = resolve)));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ask).toHaveBeenCalledTimes(2);
  answer(false);
  // The third call is the one made after the answer.
  expect([await answered, ask.mock.calls.length]).toEqual([{ moved: false, later: shown }, 3]);
});
