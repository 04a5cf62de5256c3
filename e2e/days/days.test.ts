import { expect, test } from 'vitest';
import type { Sale } from '#sales-core/sale/sale.ts';
import { openDayDatabase } from './database.ts';
import { playDay } from './play-day.ts';

async function playUntil(end: number, first: number, spoil?: (sale: Sale) => boolean) {
  let seed = first;
  for (; Date.now() < end; seed += 1) {
    using database = openDayDatabase();
    const differences = await playDay(seed, database, spoil);
    if (differences.length > 0) return { seed, differences };
  }
  return { days: seed - first };
}

test('after days of faults and restarts all books agree', { timeout: 60_000 }, async () => {
  const first = Date.now() % 1_000_000;
  expect(await playUntil(Date.now() + 20_000, first)).toEqual({ days: expect.any(Number) });
});

test('a sale that is not written down before the terminal is asked is found out', { timeout: 60_000 }, async () => {
  const isAsking = (sale: Sale) => sale.payments.some(({ state }) => state.kind === 'asked');
  expect(await playUntil(Date.now() + 20_000, 1, isAsking)).toHaveProperty('differences');
});
