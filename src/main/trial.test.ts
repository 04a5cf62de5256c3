/*
 * Checks on a fake clock that long work on the data suspends a new version's trial, and that a
 * full limit starts once the work ends, even by failing.
 */
import { expect, it, vi } from 'vitest';
import type { Versions } from '#maintenance/update/main/versions.ts';
import { tellLongWork } from '#shared/run/main/long-work.ts';
import { killMainProcess } from './kill.ts';
import { watchTrial } from './trial.ts';

vi.mock('./kill.ts', () => ({ killMainProcess: vi.fn() }));

it('gives a new version the time that its work on the data takes, and then the usual one', async () => {
  vi.useFakeTimers();
  watchTrial({ isOnTrial: () => true, endTrial: () => 'closed' } as unknown as Versions, '4.356.0');
  await vi.advanceTimersByTimeAsync(100_000);
  // Begun at 100 s, the work fails at 3,700 s. A fresh 120 s then run out at 3,820 s: nothing yet
  // at 3,800.
  tellLongWork(new Promise((_, fail) => setTimeout(fail, 3_600_000)));
  await vi.advanceTimersByTimeAsync(3_700_000);
  expect(killMainProcess).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(killMainProcess).toHaveBeenCalledOnce();
});
