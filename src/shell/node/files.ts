// On Windows nobody can change, move or remove a file while a virus scanner, a backup or a search index holds it.
import { renameSync, unlinkSync, writeFileSync } from 'node:fs';
import { mkdtemp, rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** How long whoever holds a file is waited for, in milliseconds, and how long after each try. */
const HOLD_LIMIT = 2000;
const PAUSE = 20;
const HELD = ['EACCES', 'EBUSY', 'EPERM'];

/** Passes over the failures for which a file that is held is to blame, until that has lasted too long. */
function patience() {
  const deadline = performance.now() + HOLD_LIMIT;
  return (failure: unknown) => {
    const { code = '' } = failure as NodeJS.ErrnoException;
    if (!HELD.includes(code) || performance.now() > deadline) throw failure;
  };
}

/** Does something with files as soon as nobody else holds them. */
export async function whenFree<T>(work: () => Promise<T>): Promise<T> {
  for (const passOver = patience(); ; await pause(PAUSE)) {
    try {
      return await work();
    } catch (failure) {
      passOver(failure);
    }
  }
}

const sleeping = new Int32Array(new SharedArrayBuffer(4));

/** The same for callers that can't wait: nothing else of this thread happens meanwhile. */
export function whenFreeSync<T>(work: () => T): T {
  for (const passOver = patience(); ; Atomics.wait(sleeping, 0, 0, PAUSE)) {
    try {
      return work();
    } catch (failure) {
      passOver(failure);
    }
  }
}

/** Moves a file or a folder; a file that stands there is replaced. */
export const moveFile = (from: string, to: string) => whenFree(() => rename(from, to));
export const moveFileSync = (from: string, to: string) => whenFreeSync(() => renameSync(from, to));

/** Removes a file, if there is one. `rmSync` forgets those with Cyrillic letters in their path on some versions of Node. */
export const removeFile = (path: string) =>
  whenFreeSync(() => {
    try {
      unlinkSync(path);
    } catch (failure) {
      if ((failure as NodeJS.ErrnoException).code !== 'ENOENT') throw failure;
    }
  });

/** Writes the whole file or none of it, whenever the power fails. Only this user may read it. */
export function writeWhole(path: string, content: string | Uint8Array) {
  const unfinished = `${path}.tmp`;
  whenFreeSync(() => writeFileSync(unfinished, content, { mode: 0o600, flush: true }));
  moveFileSync(unfinished, path);
}

/** Lends the work a folder of its own. What somebody holds of it may stay: the work is done all the same. */
export async function withFolder<T>(work: (folder: string) => Promise<T>): Promise<T> {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  try {
    return await work(folder);
  } finally {
    // A browser's helpers end a moment after it.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
  }
}
