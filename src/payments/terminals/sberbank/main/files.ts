import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { cp, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { unzipSync } from 'fflate';
import { getAppPath } from '#shared/run/registry.ts';
import { whenFree } from '#shell/node/files.ts';

const ARCHIVE = './resources/sbrf.zip';
/** An update brings its own beside the program; an installation has it where the register is started. */
const findArchive = () => [resolve(getAppPath(), '..', ARCHIVE), ARCHIVE].find((path) => existsSync(path));

/** Where the component's library is registered; nothing where it isn't. */
export async function getSbrfDllpath(): Promise<string | undefined> {
  const query = ['QUERY', 'HKLM\\SOFTWARE\\Classes\\TypeLib', '/f', 'sbrf.dll', '/s'];
  const told = await promisify(execFile)('REG', query, { encoding: 'buffer', windowsHide: true }).catch(
    () => undefined,
  );
  return told && dllPathIn(new TextDecoder('ibm866').decode(told.stdout));
}

/** The registry tool's answer names the library at the end of a line. */
export const dllPathIn = (text: string) => /REG_SZ\s+(.*\\sbrf\.dll)/.exec(text)?.[1];

function unpack(archive: Uint8Array, folder: string) {
  return Object.entries(unzipSync(archive))
    .filter(([name]) => !name.endsWith('/'))
    .map(([name, content]) => {
      const path = resolve(folder, name.replaceAll('\\', '/'));
      if (!path.startsWith(resolve(folder) + sep)) throw new Error(`The archive reaches out of its folder: ${name}`);
      return { path, content };
    });
}

/**
 * Puts the component's files that come with this system in the place of the installed ones, and back. The process that has
 * loaded them may still be ending.
 */
export function createSbrfFiles(findFolder: () => Promise<string | undefined>, getArchive = findArchive) {
  const getSbrfDirs = async () => {
    const folder = await findFolder();
    return folder ? { folder, backup: `${folder}_backup` } : undefined;
  };
  return {
    /** There is something to replace, and something to replace it with. */
    async isReplaceable() {
      const dirs = await getSbrfDirs();
      return dirs !== undefined && (existsSync(dirs.backup) || getArchive() !== undefined);
    },

    async hasBackup() {
      const dirs = await getSbrfDirs();
      return dirs !== undefined && existsSync(dirs.backup);
    },

    async update() {
      const dirs = await getSbrfDirs();
      if (!dirs) return;
      // Whatever is wrong with the archive shows before a file is touched.
      const files = unpack(await readFile(getArchive() ?? ARCHIVE), dirs.folder);
      const isFirst = !existsSync(dirs.backup);
      await cp(dirs.folder, dirs.backup, { recursive: true }).catch(async (failure) => {
        // Half a backup would be put back as a whole one.
        if (isFirst) await rm(dirs.backup, { recursive: true, force: true });
        throw failure;
      });
      try {
        for (const { path, content } of files) {
          await mkdir(dirname(path), { recursive: true });
          await whenFree(() => writeFile(path, content));
        }
      } catch (failure) {
        // Only with the old files back in their place may the backup go.
        await this.restore();
        throw failure;
      }
    },

    async restore() {
      const dirs = await getSbrfDirs();
      if (!dirs) return;
      await whenFree(() => cp(dirs.backup, dirs.folder, { recursive: true }));
      await rm(dirs.backup, { recursive: true, maxRetries: 5 });
    },
  };
}

export const sbrfFiles = createSbrfFiles(async () => {
  const path = await getSbrfDllpath();
  // Its separators are those of Windows, wherever this runs.
  return path?.slice(0, path.lastIndexOf('\\'));
});
