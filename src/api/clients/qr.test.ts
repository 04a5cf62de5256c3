/*
 * Checks the limits that QrClient gives its requests, with a fetch that uses up each limit and
 * fails.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { QrClient } from './qr.ts';

afterEach(() => void vi.useRealTimers());

it('lets only one customer a minute wait long for a bank that is silent', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const waited: number[] = [];
  const client = new QrClient({
    fetch: async (_: object, { limit = 0 } = {}) => {
      waited.push(limit);
      vi.advanceTimersByTime(limit);
      throw new Error('нет связи');
    },
  });
  for (let customer = 0; customer < 3; customer += 1) await client.requestQr({ amount: 1 }).catch(() => {});
  // Counted from the start, the silence lasts until 70000 ms; three customers end at 16000, and
  // this step reaches 76000.
  vi.advanceTimersByTime(60_000);
  await client.requestQr({ amount: 1 }).catch(() => {});
  expect(waited).toEqual([10_000, 3000, 3000, 10_000]);
});
