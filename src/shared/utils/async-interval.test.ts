/*
 * Runs the repeating timer on fake time, and checks the reading of whole numbers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setAsyncInterval } from './async-interval.ts';
import { toIntOrUndefined } from './numbers.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('pauses between runs, and a stop during a run is the end', async () => {
  const starts: number[] = [];
  const start = Date.now();
  const stop = setAsyncInterval(async () => {
    starts.push(Date.now() - start);
    await new Promise((done) => setTimeout(done, 30));
  }, 10);
  await vi.advanceTimersByTimeAsync(95);
  stop();
  await vi.advanceTimersByTimeAsync(500);
  // The pause of 10 counts from the end of a run of 30, hence 10, 50 and 90. The stop at 95 falls
  // into the third run, whose end then arms nothing.
  expect(starts).toEqual([10, 50, 90]);
});

it('reads whole numbers', () => {
  expect(['  7 ', '0x10', '1.5', '4a', ' ', undefined].map(toIntOrUndefined)).toEqual([
    ...[7, 16],
    ...[undefined, undefined, undefined, undefined],
  ]);
});
