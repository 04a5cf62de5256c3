import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import SQLite from 'better-sqlite3';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { findBrowser } from '../scripts/browser.mjs';
import type { Globals } from '../src/page/globals.ts';
import { startService } from '../stand-ins/service/service.ts';
import { startFeed } from '../stand-ins/updates/feed.ts';
import { BY_HAND, scan, signIn, untilWhole } from './cashier.ts';
import { onSystem } from './play-machine.ts';
import { LOOK, type Register, startRegister } from './register.ts';

/**
 * It exists in the register's page alone, and is used here inside functions that `page.evaluate`
 * runs there.
 */
declare const utils: Globals['utils'];

/** A register replaces itself on Windows and macOS alone; elsewhere it is told that this is the latter. */
const isWindows = process.platform === 'win32';

const folders: string[] = [];
/** A workstation where nobody has worked yet. */
function newWorkstation() {
  const folder = mkdtempSync(join(tmpdir(), 'update-'));
  folders.push(folder);
  if (isWindows) return folder;
  mkdirSync(join(folder, 'Library'));
  // The link leads back to the workstation's folder itself. With `HOME` set to that folder, what
  // is written to `Library/Application Support` ends up directly in it, as on Windows.
  symlinkSync(folder, join(folder, 'Library/Application Support'));
  return folder;
}
let folder = newWorkstation();
let service: Awaited<ReturnType<typeof startService>>;
let feed: Awaited<ReturnType<typeof startFeed>>;
let register: Register;
let page: Page;

beforeAll(async () => {
  [service, feed] = await Promise.all([startService(), startFeed()]);
  feed.offer('4.356');
  feed.describe(({ files }) => {
    // Offers the files of the machine that runs the tests under the name `darwin` too, because the
    // register is told that it runs there. A key with `linux` in it would get a twin with
    // `darwin`. `Object.entries` is a copy, so adding keys does not prolong the loop.
    for (const [system, file] of Object.entries(files)) files[system.replace(process.platform, 'darwin')] = file;
  });
});
afterAll(async () => {
  await register.stop();
  await Promise.all([service.stop(), feed.stop()]);
  for (const used of folders) rmSync(used, { recursive: true, force: true });
});

async function open() {
  // If the start fails, this throws before the assignment, and `register` and `page` still mean
  // the earlier run.
  register = await startRegister({
    folder,
    entry: feed.entry,
    env: { HOME: folder, ...(!isWindows && onSystem('darwin')), REGISTER_BROWSER: findBrowser()! },
    settings: {
      apiHostname: service.host,
      updateFeedUrl: feed.url,
      testRegisterPaper: join(folder, 'paper.txt'),
    },
  });
  page = register.page;
}

const butter = () => service.shop.goods.rows().find(({ name }) => name.startsWith('Масло сливочное'))!.barcodes[0]!;
/**
 * Read anew at each call, since the register rewrites it: `current` is the accepted version, or
 * null for the installation, `trial` the one being tried, and `failed` those given up.
 */
const chosen = () => JSON.parse(readFileSync(join(register.userData, 'versions/current.json'), 'utf8'));
const question = () => page.getByRole('dialog', { name: 'Доступно обновление Кассы' });

it('sells on while a new version comes, and runs it when the customer has gone', async () => {
  // It must not be there before the customer is.
  feed.control.delay = 2000;
  await open();
  await signIn(page);
  await scan(page, butter());
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  feed.control.delay = 0;
  const messages = () => register.log().map(({ message }) => message);
  const downloaded = 'Событие обновления updateDownloaded отправлено странице';
  await vi.waitFor(() => expect(messages()).toContain(downloaded));
  await page.keyboard.press('Control+Enter');
  await page.getByText('Получено').waitFor();
  await page.keyboard.type('200', BY_HAND);
  await page.keyboard.press('Enter');
  await page.getByText('Сдача').waitFor();
  // Longer than the register waits between two looks at the page.
  await page.waitForTimeout(1000);
  // The change is still on the screen, so the customer has not gone and nothing may be asked yet.
  expect(await question().count()).toBe(0);
  await page.keyboard.press('Enter');
  await question().waitFor();
  // It may stand there before the press that has led to it has closed the sale.
  await page.waitForTimeout(LOOK);
  await page.keyboard.press('Enter');
  expect(await register.ended).toEqual([0, null]);
  // The new version is merely next in line. It becomes `current` after it has started and shown
  // that it works, which the end of this scenario waits for.
  expect(chosen()).toMatchObject({ current: null, trial: { version: '4.356.0', state: 'next' } });

  // What the installation says holds for each version.
  const installed = join(dirname(feed.entry), '../web-retail-settings.json');
  // 2592000 lies above the upper bound of 1209600, so the warning shows that the new version reads
  // the settings beside the installation. The file is removed after the start, or later starts
  // would warn as well.
  writeFileSync(installed, '{"updateInterval":2592000}');
  await open();
  rmSync(installed);
  await page.getByText('updateInterval (60…1209600)').waitFor();
  await page.getByText('Смена № 1').waitFor();
  await vi.waitFor(() => expect(chosen()).toMatchObject({ current: '4.356.0', trial: null }));
});

/** Lets the register replace itself by what the feed offers. */
async function update() {
  await untilWhole(page);
  // The register ends while the page is still waiting for its answer, so the call may be rejected.
  // The end itself is awaited on the next line.
  await page.evaluate(() => utils.quickUpdate()).catch(() => {});
  await register.ended;
}

it('gives up a new version that ends by itself or shows no page', async () => {
  feed.offerChanged('4.357', { 'dist/main/register.js': 'setTimeout(() => process.exit(3), 100);' });
  await update();
  // The new version exits after 100 ms, before it has a page. The next `open` starts the version
  // before, which notes the failure.
  await expect(open()).rejects.toThrow('has not started');
  await open();
  await untilWhole(page);
  expect(chosen()).toMatchObject({ current: '4.356.0', trial: null, failed: [expect.any(String)] });
  // A version that has failed is not taken a second time, though the feed still offers it.
  expect(await page.evaluate(() => utils.quickUpdate())).toBe(false);

  feed.offerChanged('4.358', { 'dist/pages/index.html': '<title>Касса</title>' });
  await update();
  await open();
  expect(await page.title()).toBe('Касса');
  // A bare page with a title does start, so nothing ends it by itself. Once it was killed
  // unproven, the next start goes back.
  await register.kill();
  await open();
  await page.getByText('Смена № 1').waitFor();
  expect(chosen()).toMatchObject({ current: '4.356.0', trial: null });

  // Its first screen stands, but nobody could pay.
  feed.offerChanged('4.359', {});
  await update();
  const assets = join(register.userData, 'versions/4.359.0/dist/pages/assets');
  const views = join(assets, readdirSync(assets).find((name) => /^later-views.*js$/.test(name))!);
  // The spaces behind `throw 0` keep the file at its old size, so only running it shows the
  // damage. The first screen does not need this file.
  writeFileSync(views, 'throw 0'.padEnd(statSync(views).size));
  await open();
  expect(await register.ended).toEqual([0, null]);
  await open();
  await page.getByText('Смена № 1').waitFor();
  expect(chosen()).toMatchObject({ current: '4.356.0', trial: null });

  // A virus scanner has taken its page away: the installation sells on.
  await register.kill();
  rmSync(join(register.userData, 'versions/4.356.0/dist/pages/index.html'));
  await open();
  await page.getByText('Смена № 1').waitFor();
  expect(chosen()).toMatchObject({ current: null });
});

it('goes back at once from a new version that can not open the database, and takes the repaired one', async () => {
  const library = 'node_modules/better-sqlite3/build/Release/better_sqlite3.node';
  const migrations = (...scripts: string[]) =>
    Object.fromEntries(scripts.map((sql, index) => [`dist/migrations/9${index}-next.sql`, sql]));
  // Names the tables that the trial migrations have left behind. It opens the database for reading
  // and closes it again, so that the register is not hindered.
  const tables = () => {
    const [path] = readdirSync(register.userData).filter((name) => /^retail_.*\.sqlite$/.test(name));
    const database = new SQLite(join(register.userData, path!), { readonly: true });
    const names = database.prepare("SELECT name FROM sqlite_schema WHERE name LIKE 'next%'").pluck().all();
    database.close();
    return names;
  };
  const isRunning = (version: string | null) =>
    vi.waitFor(() => expect(chosen()).toMatchObject({ current: version, trial: null }));

  const add = 'CREATE TABLE next (id)';
  // The version that has to come back after a failure. It moves on with each repaired version that
  // is accepted.
  let current = chosen().current;
  /** The version before comes back by itself. */
  async function failWith(version: string, files: Parameters<typeof feed.offerChanged>[1]) {
    feed.offerChanged(version, files);
    await update();
    await open();
    expect(await register.ended).toEqual([0, null]);
    await open();
    await page.getByText('Смена № 1').waitFor();
    await isRunning(current);
  }
  // The first pair breaks the database library, the second has a good script followed by one that
  // fails. The repaired version differs from the broken one, by an extra file or by leaving out
  // the bad script.
  for (const [broken, repaired] of [
    [{ [library]: 'made for another Node' }, { 'dist/repaired': '' }],
    [migrations(add, 'SELECT * FROM nothing'), migrations(add)],
  ]) {
    // Gives each pass a pair of numbers not used before, as failed versions pile up: with two
    // failed it would be 4.364 for the broken one and 4.365 for the repaired one.
    const minor = 360 + chosen().failed.length * 2;
    await failWith(`4.${minor}`, broken!);
    // In the second pass the first script had created its table before the next one failed, so an
    // empty list shows that the migrations are undone together.
    expect(tables()).toEqual([]);
    await untilWhole(page);
    expect(await page.evaluate(() => utils.quickUpdate())).toBe(false);

    current = `4.${minor + 1}.0`;
    feed.offerChanged(`4.${minor + 1}`, repaired!);
    await update();
    await open();
    await page.getByText('Смена № 1').waitFor();
    await isRunning(current);
  }
  expect(tables()).toEqual(['next']);

  // Where the disk had no room for the store's data, the same version is offered again.
  const tooMuch = 'PRAGMA max_page_count=1; CREATE TABLE next_full AS SELECT zeroblob(9999999)';
  await failWith('4.366', { 'dist/migrations/99-next.sql': tooMuch });
  expect(tables()).toEqual(['next']);
  await update();
  // Unlike a broken version, this one is next in line again: a lack of room says nothing against
  // the version itself.
  expect(chosen().trial).toMatchObject({ version: '4.366.0', state: 'next' });

  // Signed out, it needs no database yet, and is offered all the same.
  await register.stop();
  folder = newWorkstation();
  feed.offerChanged('4.370', { [library]: 'made for another Node' });
  await open();
  await question().waitFor();
  await page.waitForTimeout(LOOK);
  await page.keyboard.press('Enter');
  expect(await register.ended).toEqual([0, null]);
  // The new version finds that it can't load the library and ends by itself, before anybody signs
  // in. The start after it is the installation's.
  await open();
  expect(await register.ended).toEqual([0, null]);
  await open();
  await page.getByLabel('Пароль').waitFor();
  await isRunning(null);
});

it('tells of a version three releases ahead, warns at four, and stops at five', async () => {
  await register.stop();
  folder = newWorkstation();
  // Changes the version in the feed's description and nothing else. That is enough here, as no
  // offered version is run in this scenario.
  const offer = (version: string) => feed.describe((description) => Object.assign(description, { version }));
  const check = async () => {
    await untilWhole(page);
    await page.evaluate(() => utils.checkAndDownloadUpdateIfNeeded());
  };
  const notice = () => page.getByTestId('app-notification');
  const block = () => page.getByRole('dialog', { name: 'Требуется обновление' });
  const later = async () => {
    await question().waitFor();
    await page.keyboard.press('Escape');
  };

  // Three releases ahead, so the installation counts as 4.355. The notice can be closed, and stays
  // away after a restart.
  offer('4.358');
  await open();
  await later();
  await signIn(page);
  await notice().getByText('Доступна новая версия приложения 4.358').waitFor();
  await page.getByTestId('close-app-notification').click();
  await register.stop();
  await open();
  await later();
  expect(await notice().count()).toBe(0);

  offer('4.359');
  await check();
  await notice().getByText('4.359').waitFor();
  // At four releases the notice has no button to close it.
  expect(await page.getByTestId('close-app-notification').count()).toBe(0);

  // Not while a customer is being served.
  offer('4.360');
  await scan(page, butter());
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await check();
  await page.waitForTimeout(1000);
  // Five releases ahead, but with goods in the receipt. The block waits until the sale is paid and
  // its last screen closed.
  expect(await block().count()).toBe(0);
  await page.keyboard.press('Control+Enter');
  await page.getByText('Получено').waitFor();
  await page.keyboard.press('Enter');
  await page.getByText('Оплачено').waitFor();
  // A second press right after the first would do nothing.
  await page.waitForTimeout(LOOK);
  await page.keyboard.press('Enter');
  await block().waitFor();
  const update = block().getByRole('button', { name: 'Обновить Кассу' });
  // None of these keys may close the block or move the focus from its one way out, neither Escape
  // and Tab nor the shortcuts of the screens behind it.
  for (const key of ['Escape', 'Tab', 'Tab', 'Shift+Tab', 'Control+q', 'F2', 'Escape', 'Control+Enter']) {
    await page.keyboard.press(key);
    expect(await update.evaluate((button) => button === document.activeElement)).toBe(true);
  }
  await scan(page, butter());
  expect(await page.getByRole('dialog').count()).toBe(1);
  // Nobody can sell here: a button that does nothing has to say why.
  const sums: string[] = [];
  // Keeps the true checksums and puts false ones in their place, so the download is refused. They
  // are put back below in the same order, first in, first out.
  feed.describe(({ files }) => {
    for (const file of Object.values(files)) sums.push(file.sha512);
    for (const file of Object.values(files)) file.sha512 = '0'.repeat(128);
  });
  await page.keyboard.press('Enter');
  await page.getByText('Не удалось обновить Кассу').waitFor();
  feed.describe(({ files }) => {
    for (const file of Object.values(files)) file.sha512 = sums.shift()!;
  });
  await update.press('Enter');
  expect(await register.ended).toEqual([0, null]);
});
