import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import type { Spoil } from './outside.ts';
import { playDays } from './play-days.ts';
import { openRealDevices } from './real-devices.ts';

/** A developer's run plays days that nobody has seen yet, the shared one always the same. */
const first = process.env.CI ? 1 : Date.now() % 1_000_000;

// "npm run soak SEED" plays the day of a failed seed again.
test('after days of faults and restarts all books agree', async () => {
  expect(await playDays(first, 10_000)).toEqual({ days: expect.any(Number) });
});

test('so they do on a register whose document number never changes', async () => {
  expect(await playDays(first, 6_000, { isUncounted: true })).toEqual({ days: expect.any(Number) });
});

test('so they do in Uzbekistan, where the fiscal module remembers nothing', async () => {
  expect(await playDays(first, 6_000, { isInUzbekistan: true })).toEqual({ days: expect.any(Number) });
});

test('they run without a browser, whose parts no till may need', async () => {
  const { stdout } = await promisify(execFile)(process.execPath, ['--import', 'tsx', 'e2e/soak.ts', '1']);
  expect(stdout).toBe('1 day: all books agree\n');
});

test('a sale that is not written down before the terminal is asked is found out', async () => {
  const isAsking: Spoil = ({ params }) => params.some((value) => String(value).includes('"kind":"asked"'));
  // However few days this machine plays in a while.
  expect(await playDays(1, Number.POSITIVE_INFINITY, { spoil: isAsking })).toHaveProperty('differences');
});

// "npm run soak SEED devices" does the same.
test('so they do with cards and QR codes over the real drivers', async () => {
  const devices = await openRealDevices();
  expect(await playDays(first, 8_000, { devices })).toEqual({ days: expect.any(Number) });
  await devices.close();
});
