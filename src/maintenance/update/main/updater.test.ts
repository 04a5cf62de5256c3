import { createHash, generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { afterAll, expect, it, vi } from 'vitest';
import { registry } from '#shared/run/registry.ts';
import { createUpdater } from './updater.ts';
import { openVersions } from './versions.ts';

vi.mock('node:fs/promises', async (load) => {
  const real = await load<typeof import('node:fs/promises')>();
  return { ...real, statfs: vi.fn(real.statfs) };
});

const folder = mkdtempSync(join(tmpdir(), 'updater-'));
afterAll(() => rmSync(folder, { recursive: true }));

const { privateKey, publicKey } = generateKeyPairSync('ed25519');
const stranger = generateKeyPairSync('ed25519').privateKey;
const URL = 'https://updates.example/';

type Entry = { path: string; kind?: string; text?: string };

/** An archive as `tar --format=ustar` writes it, also what that would refuse. */
function archiveOf(entries: Entry[]) {
  const blocks = entries.flatMap(({ path, kind = '0', text = '' }) => {
    const header = Buffer.alloc(512);
    header.write(path);
    header.write(text.length.toString(8).padStart(11, '0'), 124);
    header.write(kind, 156);
    const body = Buffer.alloc(Math.ceil(text.length / 512) * 512);
    body.write(text);
    return [header, body];
  });
  return gzipSync(Buffer.concat([...blocks, Buffer.alloc(1024)]));
}

const REGISTER: Entry[] = [
  { path: 'dist/', kind: '5' },
  { path: 'dist/main/register.js', text: 'sell()' },
];

const SYSTEM = `${process.platform}-${process.arch}`;

type Offer = {
  version?: string;
  entries?: Entry[];
  key?: KeyObject;
  sum?: string;
  size?: number;
  cut?: number;
  systems?: string[];
};

/** A workstation of its own whose feed offers this. */
function open({
  version = '4.356',
  entries = REGISTER,
  key = privateKey,
  sum,
  size,
  cut = 0,
  systems = [SYSTEM],
}: Offer) {
  const home = mkdtempSync(join(folder, 'home-'));
  registry.appPath = join(home, 'installed/dist');
  mkdirSync(registry.appPath, { recursive: true });
  const archive = archiveOf(entries);
  const sha512 = sum ?? createHash('sha512').update(archive).digest('hex');
  const file = { file: 'register.tgz', size: size ?? archive.length, sha512 };
  const description = Buffer.from(
    JSON.stringify({ version, files: Object.fromEntries(systems.map((system) => [system, file])) }),
  );
  const files: Record<string, Buffer> = {
    'update.json': description,
    'update.json.sig': sign(null, description, key),
    'register.tgz': archive,
  };
  const loads: string[] = [];
  const network = { cut };
  const events: unknown[] = [];
  const versions = openVersions(join(home, 'versions'), '4.355', registry.appPath);
  const updater = createUpdater({
    async fetch(url, { headers } = {}) {
      const name = url.slice(URL.length);
      const start = Number(/\d+/.exec(headers?.range ?? '')?.[0] ?? 0);
      loads.push(start > 0 ? `${name} from ${start}` : name);
      const bytes = files[name]!.subarray(start);
      async function* body() {
        yield bytes.subarray(0, network.cut || undefined);
        if (network.cut) throw new Error('The line is cut');
      }
      return new Response(name.endsWith('tgz') ? (body() as never) : new Uint8Array(bytes), {
        status: start > 0 ? 206 : 200,
      }) as never;
    },
    versions,
    emit: (event, ...payload) => void events.push([event, ...payload]),
    publicKey: publicKey.export({ format: 'der', type: 'spki' }).toString('base64'),
    version: '4.355',
  });
  updater.setFeedUrl(URL);
  return { updater, versions, events, loads, network, home };
}

async function takeOver(updater: ReturnType<typeof createUpdater>) {
  if ((await updater.check()) === undefined) return undefined;
  await updater.download();
  const tryNext = await updater.install();
  tryNext();
}

const unpacked = (home: string) =>
  existsSync(join(home, 'versions'))
    ? readdirSync(join(home, 'versions'), { withFileTypes: true })
        .filter((entry) => entry.isDirectory())
        .map(({ name }) => name)
    : [];

it('takes a new version over, and lets the next start try it', async () => {
  const { updater, versions, events, home } = open({});
  await takeOver(updater);
  const program = join(home, 'versions/4.356.0/dist');
  expect(readFileSync(join(program, 'main/register.js'), 'utf8')).toBe('sell()');
  expect(versions.candidates()).toEqual(['4.356.0', null]);
  versions.requireWhole('4.356.0');
  writeFileSync(join(program, 'main/register.js'), 'se');
  expect(() => versions.requireWhole('4.356.0')).toThrow('register.js');
  expect(events).toEqual([
    ['checkingForUpdate'],
    ['updateAvailable', { version: '4.356', currentVersion: '4.355' }],
    ['downloadProgress', { percent: 100 }],
    ['updateDownloaded', { version: '4.356' }],
  ]);
});

it.each<[string, Offer, RegExp]>([
  ['a stranger has signed', { key: stranger }, /Подпись/],
  ['has another sum', { sum: 'a'.repeat(128) }, /сумма/],
  ['is longer than it should be', { size: 10 }, /сумма/],
  [
    'leads out of its folder',
    { entries: [...REGISTER, { path: 'dist/../../../.profile', text: 'x' }] },
    /Недопустимый/,
  ],
  ['has an absolute path', { entries: [...REGISTER, { path: '/etc/cron.d/x', text: 'x' }] }, /Недопустимый/],
  ['has a drive', { entries: [...REGISTER, { path: 'C:/x', text: 'x' }] }, /Недопустимый/],
  ['has a path of Windows', { entries: [...REGISTER, { path: '..\\..\\x', text: 'x' }] }, /Недопустимый/],
  ['holds a link', { entries: [...REGISTER, { path: 'dist/pages', kind: '2' }] }, /Недопустимый/],
  ['holds a hard link', { entries: [...REGISTER, { path: 'dist/pages', kind: '1' }] }, /Недопустимый/],
  ['names no version', { version: '../4.356' }, /версия/],
  ['breaks off half-way', { entries: [...REGISTER, { path: 'dist/main/register.js/x' }] }, /ENOTDIR|EEXIST/],
])('unpacks nothing of an update that %s', async (_, offer, reason) => {
  const { updater, versions, events, home } = open(offer);
  await expect(takeOver(updater)).rejects.toThrow(reason);
  expect(unpacked(home)).toEqual([]);
  expect(versions.candidates()).toEqual([null]);
  expect(events.at(-1)).toEqual(['error', { message: expect.stringMatching(reason) }]);
});

it.each([
  [true, 'its own kind of Node', [SYSTEM, `${SYSTEM}-1`, `${SYSTEM}-${process.versions.modules}`]],
  [true, 'its system, in an older feed', [SYSTEM]],
  [false, 'another kind of Node', [SYSTEM, `${SYSTEM}-1`]],
  [false, 'another system', ['other-x64']],
])('is offered a version: %s, when it is packed for %s', async (isOffered, _, systems) => {
  expect(await open({ systems }).updater.check()).toBe(isOffered ? '4.356' : undefined);
});

it('goes on where a download was cut, and loads a whole file once', async () => {
  const { updater, loads, network } = open({ cut: 40 });
  await updater.check();
  await expect(updater.download()).rejects.toThrow('cut');
  network.cut = 0;
  await Promise.all([updater.download(), updater.download()]);
  await updater.check();
  await updater.download();
  expect(loads.filter((name) => name.startsWith('register'))).toEqual(['register.tgz', 'register.tgz from 40']);
});

it('leaves the room that receipts need', async () => {
  const { updater, home, loads } = open({});
  const full = { bavail: 100, bsize: 2 ** 20 } as never;
  await updater.check();
  vi.mocked(statfs).mockResolvedValueOnce(full);
  await expect(updater.download()).rejects.toThrow('ENOSPC');
  expect(loads).not.toContain('register.tgz');
  await updater.download();
  vi.mocked(statfs).mockResolvedValueOnce(full);
  await expect(updater.install()).rejects.toThrow('ENOSPC');
  expect(unpacked(home)).toEqual([]);
});

it('unpacks nothing of a file that has changed since it was loaded', async () => {
  const { updater, home } = open({});
  await updater.check();
  await updater.download();
  const [file] = readdirSync(join(home, 'versions'));
  writeFileSync(join(home, 'versions', file!), archiveOf([{ path: 'dist/main/register.js', text: 'steal()' }]));
  await expect(updater.install()).rejects.toThrow('повреждено');
  expect(readdirSync(join(home, 'versions'))).toEqual([]);
});

it('takes no address that somebody on the way can answer for', () => {
  const { updater } = open({});
  for (const url of ['http://updates.example', 'file:///etc', 'http://127.0.0.1.evil.example']) {
    expect(() => updater.setFeedUrl(url)).toThrow('https');
  }
  for (const url of ['https://updates.example/kassa', 'http://localhost:80']) updater.setFeedUrl(url);
});

it('starts some version after every end of a new one', () => {
  const home = mkdtempSync(join(folder, 'home-'));
  const process = (version: string | null) =>
    openVersions(home, version ?? '4.355', version ? join(home, version, 'dist') : '/installed/dist');
  const installed = process(null);
  const next = process('4.356.0');

  installed.tryNext('4.356.0', 'sum');
  // Killed before, while and after its program has the workstation for itself.
  next.beginTrial('4.356.0');
  expect(process(null).candidates()).toEqual([null]);
  next.beginStart();
  expect(process(null).candidates()).toEqual([null]);
  expect(process(null).beginStart()).toBe('4.356.0');
  expect(installed.isGivenUp('sum')).toBe(false);

  // It found the old one still at work and left.
  installed.tryNext('4.356.0', 'sum');
  next.beginTrial('4.356.0');
  expect(next.endTrial('4.356.0', false)).toBe('closed');
  expect(installed.candidates()).toEqual(['4.356.0', null]);

  next.beginTrial('4.356.0');
  next.beginStart();
  expect([next.confirmStart(), next.confirmStart()]).toEqual([true, false]);
  expect([next.endTrial('4.356.0', true), next.candidates()]).toEqual(['proven', ['4.356.0', null]]);

  // The next one can't run at all, and is not offered again.
  next.tryNext('4.357.0', 'bad sum');
  next.beginTrial('4.357.0');
  expect(next.endTrial('4.357.0', true)).toBe('failed');
  expect([next.isGivenUp('bad sum'), next.candidates()]).toEqual([true, ['4.356.0', null]]);

  // A new installation is newer than all of them; half a file names none.
  expect(openVersions(home, '4.360', '/installed/dist').candidates()).toEqual([null]);
  writeFileSync(join(home, 'current.json'), '{"installation":"4.355","cur');
  expect(installed.candidates()).toEqual([null]);
});
