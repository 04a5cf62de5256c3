/*
 * Checks the settings and the small cache files against a real temporary folder. Each test gets
 * new app and user folders through the registry, and a new `Settings` stands for a new start of
 * the register, since its constructor reads the files again. Tests therefore write files first and
 * construct afterwards.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { registry } from '#shared/run/registry.ts';
import { DEFAULT_RETAIL_SETTINGS, type RetailSettings } from '#shared/settings/defaults.ts';
import { createFsPersistDataStorage } from './data-files.ts';
import { Settings } from './settings.ts';

const FILE = 'web-retail-settings.json';
let folder: string;

// Only the app folder is made. The user folder is missing until a test or `updateSettings` makes
// it, so tests that write there directly need their own `mkdirSync`.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
  registry.appPath = join(folder, 'app');
  registry.userdataPath = join(folder, 'user');
  mkdirSync(registry.appPath);
});
afterEach(() => rmSync(folder, { recursive: true }));

it('lays what was changed here over the installation and the defaults, and keeps it', () => {
  expect(new Settings().settingsObject).toEqual(DEFAULT_RETAIL_SETTINGS);
  writeFileSync(join(registry.appPath, FILE), '{"httpTimeout":60,"pingInterval":1,"extra":"stays"}');
  const settings = new Settings();
  settings.updateSettings('country', 'kz');
  // The installation says 60 and this change says 30, so 30 wins, while `extra` comes through from
  // the installation's file and `language` from the defaults.
  const record = settings.updateSettings('httpTimeout', 30);
  expect(record).toMatchObject({ country: 'kz', extra: 'stays', language: 'ru' });
  // Only what was changed here is written. Were the merged record saved, later changes to the
  // installation's file would no longer show through.
  expect(readFileSync(join(registry.userdataPath, FILE), 'utf8')).toBe('{"country":"kz","httpTimeout":30}');
  expect(readdirSync(registry.userdataPath)).toEqual([FILE]);
  // The files hold seconds and minutes, the accessors give milliseconds: 30 s become 30,000 and 1
  // min becomes 60,000.
  expect(new Settings()).toMatchObject({ isCountryKz: true, httpTimeout: 30_000, pingInterval: 60_000 });
});

it('starts with a settings file that was cut in half, and keeps it beside the new one', () => {
  new Settings().updateSettings('country', 'kz');
  writeFileSync(join(registry.userdataPath, FILE), '{"country":"k');
  const settings = new Settings();
  expect(settings.country).toBe('ru');
  settings.updateSettings('language', 'uz');
  // The kept copy has `.broken-` where the new file has `.json`, so it comes first by name.
  const [broken, ...others] = readdirSync(registry.userdataPath);
  expect(others).toEqual([FILE]);
  expect(readFileSync(join(registry.userdataPath, broken!), 'utf8')).toBe('{"country":"k');
});

// The same mark gives three different beginnings: EF BB BF in UTF-8, FF FE in little-endian
// UTF-16, FE FF after the bytes are swapped. The Cyrillic host shows that the text after the mark
// is decoded rightly too.
it.each([
  ['with a mark before the text', (text: string) => Buffer.from(`\ufeff${text}`)],
  ['in two bytes a character', (text: string) => Buffer.from(`\ufeff${text}`, 'utf16le')],
  ['the other way round', (text: string) => Buffer.from(`\ufeff${text}`, 'utf16le').swap16()],
])('reads a file that an editor of Windows has saved %s', (_, encode) => {
  mkdirSync(registry.userdataPath);
  writeFileSync(join(registry.userdataPath, FILE), encode('{"apiHostname":"касса.рф","country":"kz"}'));
  const settings = new Settings();
  expect([settings.apiHostname, settings.country, settings.findProblem()]).toEqual(['касса.рф', 'kz', null]);
});

it('takes the default for a value of another type, and says what keeps it from the service', () => {
  // Thirty days are more than a timer can count, and milliseconds where seconds belong more than anybody waits.
  const times = { httpTimeout: 30_000, updateInterval: 2_592_000, pingInterval: '1' };
  const wrong = { ...times, country: 'by', apiHostname: null, updateFeedUrl: ['https://updates.example'] };
  const installed = join(registry.appPath, FILE);
  writeFileSync(installed, JSON.stringify({ ...wrong, language: 'uz', extra: 'stays' }));
  const settings = new Settings();
  expect(settings.settingsObject).toEqual({ ...DEFAULT_RETAIL_SETTINGS, language: 'uz', extra: 'stays' });
  // The refused keys are expected in the order in which the file has them.
  expect(settings.findProblem()).toMatchObject({ kind: 'refused', file: installed, refused: Object.keys(wrong) });
  expect(() => settings.updateSettings('httpTimeout', 0)).toThrow('httpTimeout: 0, а можно от 1 до 3600');

  mkdirSync(registry.userdataPath);
  const file = join(registry.userdataPath, FILE);
  // The installation's refused values are still there, but the address is checked before them, so
  // `no-address` is what gets reported.
  for (const address of ['https://shop.example', 'shop example', '']) {
    writeFileSync(file, JSON.stringify({ apiHostname: address }));
    expect(new Settings().findProblem()).toMatchObject({ kind: 'no-address', file, address });
  }
  writeFileSync(file, 'apiHostname=shop.example');
  // This start moves the unreadable file aside. The next one finds no settings file, only the
  // broken copy, and must still report it.
  new Settings();
  expect(new Settings().findProblem()).toMatchObject({ kind: 'unreadable', file: expect.stringContaining('broken') });
});

it('names a service that is not the installation’s own', () => {
  writeFileSync(join(registry.appPath, FILE), JSON.stringify({ apiHostname: 'shop.example' }));
  const settings = new Settings();
  expect(settings.findProblem()).toBeNull();
  settings.updateSettings('apiHostname', 'other.example');
  expect(settings.findProblem()).toMatchObject({ kind: 'other-service', address: 'other.example' });
  // The address is now in the user's file as well, but it equals the installation's: the values
  // are compared, not where they come from.
  settings.updateSettings('apiHostname', 'shop.example');
  expect(settings.findProblem()).toBeNull();
});

it('changes nothing when the file cannot be written', () => {
  const settings = new Settings();
  // A plain file in place of the folder makes `mkdirSync` throw, which comes before the new value
  // is taken into memory.
  writeFileSync(registry.userdataPath, 'a file where the folder belongs');
  expect(() => settings.updateSettings('country', 'kz')).toThrow();
  expect(settings.country).toBe('ru');
});

it.each([
  ['localhost', 'http://localhost/api'],
  ['localhost:8080', 'http://localhost:8080/api'],
  ['127.0.0.1', 'http://127.0.0.1/api'],
  ['127.0.0.1:8080', 'https://127.0.0.1:8080/api'],
  ['shop.example', 'https://shop.example/api'],
])('reaches the service on %s at %s', (apiHostname, address) => {
  const settings = new Settings();
  // Set directly, so the address passes no check and no file is written.
  settings.currentSettings = { ...DEFAULT_RETAIL_SETTINGS, apiHostname } satisfies RetailSettings;
  expect(settings.apiBaseUrl()).toBe(address);
  expect(settings.posApiUrl).toBe(`${address}/posap/1.0`);
});

it('keeps small files whole, in order and inside their folder', async () => {
  const files = createFsPersistDataStorage(registry.userdataPath);
  const root = join(registry.userdataPath, 'persistData');
  expect(await files.readFile('caches/flags.json')).toBeNull();
  // Each text is shorter than the one before, from 20,000 repeats down to 1,000. Writes that ran
  // side by side could end out of order; the last one asked for must win.
  const texts = Array.from({ length: 20 }, (_, index) => `text ${index} `.repeat(20_000 - index * 1000));
  await Promise.all(texts.map((text) => files.writeFile('caches/flags.json', text)));
  expect(await files.readFile('caches/../caches/flags.json')).toBe(texts.at(-1));
  expect(readdirSync(join(root, 'caches'))).toEqual(['flags.json']);
  // The second path begins with the same characters as the root but lies in a neighbouring folder,
  // so comparing beginnings without a separator would let it in. `.` is the root itself, which is
  // no file.
  for (const path of [`../${FILE}`, `${root}-other/a.json`, '.', '']) {
    await expect(files.readFile(path)).rejects.toThrow(`persistData: путь вне каталога кэша: ${path}`);
    await expect(files.writeFile(path, 'x')).rejects.toThrow('путь вне каталога');
  }
});
