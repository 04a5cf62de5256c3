import { createHash, createPublicKey, verify } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, open, readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import semver from 'semver';
import { logger } from '#shared/logger/logger.ts';
import { readJson, record, text, valuesOf, whole } from '#shared/utils/json.ts';
import { moveFile } from '#shell/node/files.ts';
import { requireRoom } from './room.ts';

/** A web request of the main process. */
export type WebFetch = (
  url: string,
  options?: { headers?: Record<string, string>; signal?: AbortSignal; longest?: number },
) => Promise<{ status: number; arrayBuffer(): Promise<ArrayBuffer>; body: AsyncIterable<Uint8Array> | null }>;

/** A version of the register as the feed offers it to this system. */
export type Update = { version: string; file: string; size: number; sha512: string };

const description = record({
  version: text,
  /** By system and kind of Node, such as "win32-x64-115"; older registers made and read feeds by system alone. */
  files: valuesOf(record({ file: text, size: whole, sha512: text })),
});

const SYSTEM = `${process.platform}-${process.arch}`;
/** The database's library runs on the kind of Node that it was made for. */
const KIND = `${SYSTEM}-${process.versions.modules}`;
const DESCRIPTION = 'update.json';
const DESCRIPTION_LIMIT = 30_000;
const PLAIN_NAME = /^[\w-][\w.-]*$/;
const SUM = /^[\da-f]{128}$/;

/** "4.355" counts as 4.355.0. */
export function wholeVersion(version: string): string {
  const found = /^\d+(\.\d+){0,2}$/.test(version) && semver.coerce(version);
  if (!found) throw new Error(`Непонятная версия: ${version}`);
  return found.version;
}

/** An address that nobody on the way can answer for. */
export function feedAddress(url: string): string {
  const { protocol, hostname, href } = new URL(url);
  const isHere = ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  if (protocol !== 'https:' && !(protocol === 'http:' && isHere)) throw new Error(`Адрес обновлений не https: ${url}`);
  return href.endsWith('/') ? href : `${href}/`;
}

/** What the feed offers now. Nothing of its description is read before the signature over it has been found right. */
export async function readFeed(fetch: WebFetch, feed: string, publicKey: string): Promise<Update | undefined> {
  async function load(name: string) {
    const answer = await fetch(feed + name, {
      headers: { 'cache-control': 'no-cache' },
      signal: AbortSignal.timeout(DESCRIPTION_LIMIT),
    });
    if (answer.status !== 200) throw new Error(`${name}: ${answer.status}`);
    return Buffer.from(await answer.arrayBuffer());
  }
  const [bytes, signature] = await Promise.all([load(DESCRIPTION), load(`${DESCRIPTION}.sig`)]);
  const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' });
  if (!verify(null, bytes, key, signature)) throw new Error('Подпись обновления неверна');
  const { version, files } = readJson(description, bytes.toString());
  const isOlderFeed = !Object.keys(files).some((name) => name.startsWith(`${SYSTEM}-`));
  const file = files[isOlderFeed ? SYSTEM : KIND];
  if (!file) {
    logger.error(`Версии ${version} нет для ${KIND}: её упаковывают на такой же Node`);
    return undefined;
  }
  if (!PLAIN_NAME.test(file.file) || !SUM.test(file.sha512)) throw new Error(`Непонятное обновление: ${file.file}`);
  return { version, ...file };
}

async function sumOf(path: string): Promise<string> {
  const sum = createHash('sha512');
  for await (const part of createReadStream(path)) sum.update(part);
  return sum.digest('hex');
}

const sizeOf = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  );

export const archivePath = (folder: string, { sha512 }: Update) => join(folder, `${sha512.slice(0, 32)}.tgz`);

/** Loads the version's archive into the folder, from where an earlier download has left off. A whole one is used again. */
export async function loadArchive(
  fetch: WebFetch,
  feed: string,
  update: Update,
  folder: string,
  onProgress: (percent: number) => void,
): Promise<void> {
  const path = archivePath(folder, update);
  const part = `${path}.part`;
  await mkdir(folder, { recursive: true });
  for (const name of await readdir(folder)) {
    const isOther = /\.tgz(\.part)?$/.test(name) && !part.startsWith(join(folder, name));
    if (isOther) await rm(join(folder, name), { force: true });
  }
  if ((await sizeOf(path)) === update.size && (await sumOf(path)) === update.sha512) return;

  let received = await sizeOf(part);
  if (received < update.size) {
    await requireRoom(folder, update.size - received);
    const headers: Record<string, string> = received > 0 ? { range: `bytes=${received}-` } : {};
    // Longer than any answer, and counted below.
    const { status, body } = await fetch(feed + update.file, { headers, longest: Infinity });
    if (!body || (status !== 200 && status !== 206)) throw new Error(`${update.file}: ${status}`);
    if (status === 200) received = 0;
    const file = await open(part, received > 0 ? 'a' : 'w');
    try {
      for await (const bytes of body) {
        received += bytes.length;
        if (received > update.size) break;
        await file.write(bytes);
        onProgress((received / update.size) * 100);
      }
    } finally {
      await file.close();
    }
    if (received < update.size) throw new Error(`${update.file}: загружено ${received} из ${update.size}`);
  }
  if (received !== update.size || (await sumOf(part)) !== update.sha512) {
    await rm(part, { force: true });
    throw new Error('Контрольная сумма обновления неверна');
  }
  await moveFile(part, path);
}
