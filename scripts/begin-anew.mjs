// Comes before the tests of each file that shares its thread with others: nothing that they have loaded, set or stopped is left.
import { vi } from 'vitest';

vi.useRealTimers();
vi.unstubAllGlobals();
vi.unstubAllEnvs();
vi.resetModules();

/** What was there before the first file; Vitest's own names begin so, too. */
globalThis.__firstNames ??= new Set(Object.keys(globalThis));
for (const name of Object.keys(globalThis)) {
  if (!globalThis.__firstNames.has(name) && !name.startsWith('__')) delete globalThis[name];
}
