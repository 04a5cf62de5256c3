/*
 * Stores each recording as one `.har` file in a single folder, on request from the page over the
 * bus. Finding, saving and deleting all take their path from the same check of the id.
 */
import { mkdir, readFile, unlink, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { RECORDINGS_BUS_CHANNEL, RECORDINGS_FOLDER } from '#shared/run/recordings.ts';

const folder = resolve(RECORDINGS_FOLDER);

/**
 * Dots and slashes don't pass, so an id can't lead out of the folder.
 */
function pathOf(id: string) {
  if (!/^[\p{L}\d-]+$/u.test(id)) throw new Error(`Имя записи не из букв, цифр и дефисов: ${id}`);
  return join(folder, `${id}.har`);
}

async function find(id: string) {
  try {
    return await readFile(pathOf(id), 'utf8');
  } catch (error) {
    // A recording that doesn't exist is an ordinary answer, null; other failures reach the caller.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}

/** Keeps what automated runs record. Only they may open it to the page. */
export const recordingsBus = createBus(
  RECORDINGS_BUS_CHANNEL,
  {
    find: (id) => find(id),
    async save(id, archive) {
      const path = pathOf(id);
      await mkdir(folder, { recursive: true });
      await writeFile(path, archive);
    },
    delete: (id) => unlink(pathOf(id)),
  },
  createWindowTransport(),
  { serializeErrors: true },
);
