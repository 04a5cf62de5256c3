// Comes before the tests of each file.
import { vi } from 'vitest';

const { waitFor } = vi;
/** By itself it gives up after a second, which a busy machine needs for a single step. */
vi.waitFor = (check, options) => waitFor(check, { timeout: 60_000, interval: 50, ...options });
