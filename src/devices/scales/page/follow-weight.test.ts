/*
 * Feeds `followWeight` a scripted series of readings under fake timers and compares the weights it
 * reports.
 */
import { expect, test, vi } from 'vitest';
import { scalesBusClient } from './client.ts';
import { followWeight } from './follow-weight.ts';

vi.mock('./client.ts', () => ({ scalesBusClient: { checkScales: async () => true, getWeight: vi.fn() } }));

test('keeps a weight that has stood still while a hand lifts the goods, until another one does or they stay empty', async () => {
  vi.useFakeTimers();
  const readings = [0, 0.4, 0.8, 0.8, 0.8, 0.212, 0.212, 0, 0, 0, 0.5, 0.9, 0.9, 0.9, 0, 0, 0, 0, 0.6];
  vi.mocked(scalesBusClient.getWeight).mockImplementation(async () => String(readings.shift()));
  const shown: number[] = [];
  const stop = followWeight((weight) => void shown.push(weight), vi.fn());
  // The first reading comes at once and each further one after 300 ms, so 18 periods use up all 19
  // readings and leave the list empty.
  await vi.advanceTimersByTimeAsync(300 * 18);
  stop();
  vi.useRealTimers();
  expect([shown, readings]).toEqual([[0, 0.4, 0.8, 0.9, 0, 0.6], []]);
});
