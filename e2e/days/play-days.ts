import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { type DayOptions, playDay } from './play-day.ts';

// What a day logs of its faults would hide the one line that matters.
for (const level of ['info', 'warn', 'error', 'debug'] as const) console[level] = () => {};

// What is waited for by the second passes at once.
const { setTimeout: sleep } = globalThis;
const hurry = (work: () => void, time = 0, ...rest: []) =>
  sleep(work, time >= 1000 && time <= 10_000 ? 0 : time, ...rest);
globalThis.setTimeout = Object.assign(hurry, sleep) as typeof sleep;

/**
 * A clock of the days' own: no two moments are the same, so what has happened later stands later, however fast the machine
 * is.
 */
let moment = Date.now();
Date.now = () => (moment += 1);

export type Days = { days: number } | ({ seed: number } & Awaited<ReturnType<typeof playDay>>);

/** Plays one day after another until so many milliseconds are over or the books disagree. */
export async function playDays(first: number, time: number, options?: DayOptions): Promise<Days> {
  const end = performance.now() + time;
  let seed = first;
  do {
    using database = openTestDatabase();
    const day = await playDay(seed, database, options);
    if (day.differences.length > 0) return { seed, ...day };
    seed += 1;
  } while (performance.now() < end);
  return { days: seed - first };
}
