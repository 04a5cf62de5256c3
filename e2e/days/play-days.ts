import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { type DayOptions, playDay } from './play-day.ts';

// What a day logs of its faults would hide the one line that matters.
for (const level of ['info', 'warn', 'error', 'debug'] as const) console[level] = () => {};

// What is waited for by the second passes at once.
const { setTimeout: sleep } = globalThis;
const hurry = (work: () => void, time = 0, ...rest: []) =>
  sleep(work, time >= 1000 && time <= 5000 ? 0 : time, ...rest);
globalThis.setTimeout = Object.assign(hurry, sleep) as typeof sleep;

export type Days = { days: number } | { seed: number; differences: string[] };

/** Plays one day after another until the time is over or the books disagree. */
export async function playDays(first: number, end: number, options?: DayOptions): Promise<Days> {
  let seed = first;
  do {
    using database = openTestDatabase();
    const differences = await playDay(seed, database, options);
    if (differences.length > 0) return { seed, differences };
    seed += 1;
  } while (Date.now() < end);
  return { days: seed - first };
}
