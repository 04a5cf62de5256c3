import { createHash } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { gunzip } from 'node:zlib';
import { logger } from '#shared/logger/logger.ts';
import { moveFile } from '#shell/node/files.ts';
import type { UpdateAppEvents } from '../bus.ts';
import { readArchive } from './archive.ts';
import { archivePath, feedAddress, loadArchive, readFeed, type Update, type WebFetch, wholeVersion } from './feed.ts';
import { requireRoom } from './room.ts';
import { SIZES, type Versions } from './versions.ts';

export type Emit = <Name extends keyof UpdateAppEvents>(
  event: Name,
  ...payload: Parameters<UpdateAppEvents[Name]>
) => void;

export type UpdaterEdges = {
  fetch: WebFetch;
  versions: Versions;
  emit: Emit;
  /** Of the makers, in base64. */
  publicKey: string;
  /** The one that runs. */
  version: string;
};

/** Finds, loads and unpacks new versions of the register. Nothing of an update runs before the next start. */
export function createUpdater({ fetch, versions, emit, publicKey, version: running }: UpdaterEdges) {
  const { folder } = versions;
  let feed = '';
  let found: Update | undefined;
  let loading: Promise<Update> | undefined;

  /** Tells the pages of a failure, which the caller hears as well. */
  async function telling<Answer>(work: () => Promise<Answer>): Promise<Answer> {
    try {
      return await work();
    } catch (failure) {
      const message = failure instanceof Error ? failure.message : String(failure);
      logger.error(message);
      emit('error', { message });
      throw failure;
    }
  }

  async function load(update: Update) {
    let last = -1;
    await loadArchive(fetch, feed, update, folder, (exact) => {
      const percent = Math.floor(exact);
      if (percent !== last) emit('downloadProgress', { percent });
      last = percent;
    });
    emit('updateDownloaded', { version: update.version });
    return update;
  }

  async function unpack(update: Update): Promise<string> {
    const path = archivePath(folder, update);
    const packed = await readFile(path);
    if (createHash('sha512').update(packed).digest('hex') !== update.sha512) {
      await rm(path);
      throw new Error('Скачанное обновление повреждено');
    }
    const files = readArchive(await promisify(gunzip)(packed));
    const name = wholeVersion(update.version);
    const [unfinished, finished] = [join(folder, `${name}.new`), join(folder, name)];
    for (const old of [unfinished, finished]) await rm(old, { recursive: true, force: true });
    await requireRoom(
      folder,
      [...files.values()].reduce((total, { length }) => total + length, 0),
    );
    try {
      for (const [file, bytes] of files) {
        const target = join(unfinished, file);
        await mkdir(dirname(target), { recursive: true });
        await writeFile(target, bytes, { flush: true });
      }
      const sizes = Object.fromEntries(Array.from(files, ([file, { length }]) => [file, length]));
      await writeFile(join(unfinished, SIZES), JSON.stringify(sizes), { flush: true });
      await moveFile(unfinished, finished);
    } catch (failure) {
      await rm(unfinished, { recursive: true, force: true });
      throw failure;
    }
    return name;
  }

  return {
    setFeedUrl(url: string) {
      feed = feedAddress(url);
    },

    /** Answers the version that the feed offers in place of the running one. An older one is as good as a newer. */
    check: () =>
      telling(async () => {
        emit('checkingForUpdate');
        if (!feed || !publicKey) throw new Error('Эта касса не знает, откуда брать обновления');
        const offered = await readFeed(fetch, feed, publicKey);
        const isNew = offered && wholeVersion(offered.version) !== wholeVersion(running);
        found = isNew && !versions.isGivenUp(offered.sha512) ? offered : undefined;
        if (found) emit('updateAvailable', { version: found.version, currentVersion: running });
        else emit('updateNotAvailable');
        return found?.version;
      }),

    /** Joins a download that is under way. */
    download: () =>
      telling(() => {
        if (!found) throw new Error('Обновление не найдено');
        loading ??= load(found).finally(() => {
          loading = undefined;
        });
        return loading;
      }),

    /** Makes the downloaded version ready to start; answers how to let the next start try it. */
    install: () =>
      telling(async () => {
        const update = (await loading) ?? found;
        if (!update) throw new Error('Обновление не скачано');
        const name = await unpack(update);
        return () => versions.tryNext(name, update.sha512);
      }),
  };
}
