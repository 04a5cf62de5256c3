import { existsSync, mkdirSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { logger } from '#shared/logger/logger.ts';
import { build } from '#shared/run/build.ts';
import { getAppPath, getUserdataPath } from '#shared/run/registry.ts';
import {
  list,
  nullable,
  oneOf,
  type ReadBy,
  readJson,
  record,
  text,
  tryReadJson,
  valuesOf,
  whole,
} from '#shared/utils/json.ts';
import { writeWhole } from '#shell/node/files.ts';

/** Holds the sizes of a version's files by their paths. */
export const SIZES = 'sizes.json';
const sizes = valuesOf(whole);

const choice = record({
  /** The installation that these versions have updated: another one is newer than all of them. */
  installation: text,
  /** The version that runs; null: the installation itself. */
  current: nullable(text),
  /** A new version until its page has worked for the first time; `opened`: it has the workstation for itself. */
  trial: nullable(record({ version: text, sum: text, state: oneOf('next', 'starting', 'opened') })),
  /** The sums of those that could not run here. */
  failed: list(text),
});
type Choice = ReadBy<typeof choice>;

export type Versions = ReturnType<typeof openVersions>;

/** The downloaded versions of the register, each in a folder of its own, and which of them a start runs. */
export function openVersions(
  folder = join(getUserdataPath(), 'versions'),
  ownVersion = build.VERSION,
  appPath = getAppPath(),
) {
  const file = join(folder, 'current.json');
  // A program knows its place without the links that lead there.
  const place = existsSync(folder) ? realpathSync(folder) : folder;
  const [version, dist, ...rest] = relative(place, appPath).split(sep);
  /** The version of this process; null: the installation. */
  const running = version && version !== '..' && dist === 'dist' && rest.length === 0 ? version : null;

  function read(): Choice {
    let json = '';
    try {
      json = readFileSync(file, 'utf8');
    } catch {
      // Nothing was downloaded yet.
    }
    const kept = tryReadJson(choice, json);
    // Only the installation can tell that it is another one.
    const isValid = kept && (running !== null || kept.installation === ownVersion);
    return isValid ? kept : { installation: ownVersion, current: null, trial: null, failed: [] };
  }

  function write(changes: Partial<Choice>) {
    mkdirSync(folder, { recursive: true });
    // The whole file or none of it: by this one the register finds itself.
    writeWhole(file, JSON.stringify({ ...read(), ...changes }));
  }

  /** On a full disk the register still starts; the next start decides once more. */
  function tryWrite(changes: Partial<Choice>) {
    try {
      write(changes);
    } catch (failure) {
      logger.error('Выбор версии не записан', failure);
    }
  }

  return {
    folder,
    running,

    /** What a start tries, one after the other. A new version has one start to show its page. */
    candidates(): (string | null)[] {
      const { current, trial } = read();
      return [...new Set([...(trial?.state === 'next' ? [trial.version] : []), current, null])];
    },
    /** Fails when a virus scanner or the disk has taken something of the version: its page might stay empty. */
    requireWhole(candidate: string) {
      const home = join(folder, candidate);
      // An older register has unpacked it.
      if (!existsSync(join(home, SIZES))) return;
      for (const [path, size] of Object.entries(readJson(sizes, readFileSync(join(home, SIZES), 'utf8')))) {
        if (statSync(join(home, path)).size !== size) throw new Error(`Файл изменился: ${path}`);
      }
    },
    /** Before the program of a new version runs: whatever becomes of this process, it was its start. */
    beginTrial(candidate: string): boolean {
      const { trial } = read();
      if (trial?.version !== candidate) return false;
      write({ trial: { ...trial, state: 'starting' } });
      return true;
    },
    /** What became of a new version whose process ends; `hasFailed` when nobody has closed it. */
    endTrial(candidate: string, hasFailed: boolean): 'proven' | 'closed' | 'failed' {
      const { trial, failed } = read();
      if (trial?.version !== candidate) return 'proven';
      if (hasFailed) tryWrite({ trial: null, failed: [...failed, trial.sum] });
      // Another register was at work still, and this one has left at once.
      else if (trial.state === 'starting') tryWrite({ trial: { ...trial, state: 'next' } });
      return hasFailed ? 'failed' : 'closed';
    },

    /** This process has the workstation for itself. Answers the new version that has not shown its page before. */
    beginStart(): string | undefined {
      const { current, trial } = read();
      if (trial && trial.version === running) {
        tryWrite({ trial: { ...trial, state: 'opened' } });
        return undefined;
      }
      const givenUp = trial && trial.state !== 'next' ? trial.version : undefined;
      if (givenUp || current !== running) tryWrite({ current: running, trial: givenUp ? null : trial });
      return givenUp;
    },
    /** The page of this version works. Answers whether that was new. */
    confirmStart(): boolean {
      const isNew = read().current !== running;
      if (isNew) write({ current: running, trial: null });
      return isNew;
    },
    /** Takes away the versions that nothing leads back to. */
    async removeOthers() {
      const { current, trial } = read();
      const kept = [current, trial?.version];
      for (const entry of await readdir(folder, { withFileTypes: true })) {
        const isOther = entry.isDirectory() && !kept.includes(entry.name);
        if (isOther) await rm(join(folder, entry.name), { recursive: true, force: true });
      }
    },
    isOnTrial: (candidate: string) => read().trial?.version === candidate,
    isGivenUp: (sum: string) => read().failed.includes(sum),
    /** The next start tries this version. */
    tryNext: (next: string, sum: string) => write({ trial: { version: next, sum, state: 'next' } }),
  };
}
