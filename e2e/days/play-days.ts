import { openDayDatabase } from './database.ts';
import type { Spoil } from './outside.ts';
import { playDay } from './play-day.ts';

export type Days = { days: number } | { seed: number; differences: string[] };

/** Plays one day after another until the time is over or the books disagree. */
export async function playDays(first: number, end: number, spoil?: Spoil): Promise<Days> {
  let seed = first;
  do {
    using database = openDayDatabase();
    const differences = await playDay(seed, database, spoil);
    if (differences.length > 0) return { seed, differences };
    seed += 1;
  } while (Date.now() < end);
  return { days: seed - first };
}
