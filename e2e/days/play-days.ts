import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { type DayOptions, playDay } from './play-day.ts';

// What a day logs of its faults would hide the one line that matters.
for (const level of ['info', 'warn', 'error', 'debug'] as const) console[level] = () => {};

/**
 * What is waited for by seconds passes at once, and always after the same turns: by the machine's own timers a seed would
 * play another day each time.
 */
const { setTimeout: sleep, clearTimeout: wake } = globalThis;
const turns = new WeakSet<object>();
function hurry(work: () => void, time = 0, ...rest: unknown[]) {
  // Node's web client has a clock of its own, which ticks every 499 ms, and hands its timers what they are for.
  const isOfNode = time % 100 > 0 || rest.length > 0;
  if (time > 10_000 || isOfNode) return sleep(work, time, ...rest);
  const turn = setImmediate(work);
  turns.add(turn);
  return turn;
}
globalThis.setTimeout = Object.assign(hurry, sleep) as unknown as typeof sleep;
globalThis.clearTimeout = (timer) =>
  turns.has(timer as object) ? clearImmediate(timer as unknown as NodeJS.Immediate) : wake(timer);

/**
 * A clock of the days' own: no two moments are the same, so what has happened later stands later, however fast the machine
 * is.
 */
let moment = Date.now();
Date.now = () => (moment += 1);

export type Days = { days: number } | ({ seed: number } & Awaited<ReturnType<typeof playDay>>);

/** The day that is being played. A program with nothing left to wait for ends without a word, also in the middle of one. */
let playing: number | undefined;
process.once('beforeExit', () => {
  if (playing === undefined) return;
  console.log(`Day ${playing} never ends.`);
  process.exitCode = 1;
});

/** Plays one day after another until so many milliseconds are over or the books disagree. */
export async function playDays(first: number, time: number, options?: DayOptions): Promise<Days> {
  const end = performance.now() + time;
  let seed = first;
  do {
    using database = openTestDatabase();
    playing = seed;
    const day = await playDay(seed, database, options);
    playing = undefined;
    if (day.differences.length > 0) return { seed, ...day };
    seed += 1;
  } while (performance.now() < end);
  return { days: seed - first };
}
