import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, resolve, sep } from 'node:path';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { PERSIST_DATA_BUS_CHANNEL } from '#shared/run/data-files.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { moveFile } from '#shell/node/files.ts';

/** Small text files in the folder `persistData` of the user-data folder, and nowhere else. */
export function createFsPersistDataStorage(userdataPath: string) {
  const root = resolve(userdataPath, 'persistData');
  const writes = new Map<string, Promise<void>>();

  function pathOf(filePath: string) {
    const target = resolve(root, filePath);
    if (!target.startsWith(root + sep)) throw new Error(`persistData: путь вне каталога кэша: ${filePath}`);
    return target;
  }

  async function replace(target: string, content: string) {
    await mkdir(dirname(target), { recursive: true });
    // A power cut leaves the old file or the new one: terminals are asked about payments by what stands there.
    await writeFile(`${target}.tmp`, content, { flush: true });
    await moveFile(`${target}.tmp`, target);
  }

  return {
    async readFile(filePath: string) {
      try {
        return await readFile(pathOf(filePath), 'utf8');
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
        throw error;
      }
    },
    /** Writes of one file go one after the other, so that the last one asked for stays. */
    async writeFile(filePath: string, content: string) {
      const target = pathOf(filePath);
      const before = writes.get(target) ?? Promise.resolve();
      const write = before.catch(() => {}).then(() => replace(target, content));
      writes.set(target, write);
      try {
        await write;
      } finally {
        if (writes.get(target) === write) writes.delete(target);
      }
    },
  };
}

const storage = createFsPersistDataStorage(getUserdataPath());

export const persistDataBus = createBus(
  PERSIST_DATA_BUS_CHANNEL,
  {
    readFile: (filePath) => storage.readFile(filePath),
    writeFile: (filePath, content) => storage.writeFile(filePath, content),
  },
  createWindowTransport(),
  { serializeErrors: true },
);
