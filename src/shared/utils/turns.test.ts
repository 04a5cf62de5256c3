/*
 * Drives `afresh` with a load that ends by hand, so the test decides when one run stops and the
 * next begins.
 */
import { expect, it } from 'vitest';
import { afresh } from './turns.ts';

it('loads once more for all who have asked during a load: what they know of may have come too late for it', async () => {
  let price = 1;
  const ends: (() => void)[] = [];
  const load = afresh(async () => {
    const loaded = price;
    await new Promise<void>((resolve) => ends.push(resolve));
    if (loaded === 2) throw new Error('away');
    return loaded;
  });
  const endNext = async () => {
    await expect.poll(() => ends).toHaveLength(1);
    ends.pop()!();
  };
  const first = load();
  // Until the run has begun, further calls would join it instead of waiting for the next.
  await expect.poll(() => ends).toHaveLength(1);
  price = 2;
  // Both share the second run, which reads 2 and fails for both.
  const asked = [load(), load()];
  await endNext();
  expect(await first).toBe(1);
  await endNext();
  expect(await Promise.allSettled(asked)).toMatchObject([{ reason: { message: 'away' } }, { status: 'rejected' }]);
  // A failed run must not block the queue.
  price = 3;
  const last = load();
  await endNext();
  expect(await last).toBe(3);
});
