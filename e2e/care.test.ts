/*
 * Takes one register from the registration of a shop to a crash of its page, and checks what it
 * sends out: sign-ups, logs, chats and error reports. Two local servers stand by, one gathering
 * the reports and one answering which versions are blocked; the register gets their addresses at
 * its start. The scenarios depend on their order, because the sign-in, the settings and the
 * gathered reports carry over. The last one searches the reports of the whole run for private
 * data.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import type { ReportEvent } from '#maintenance/error-reports/event.ts';
import * as certificate from '../stand-ins/device-certificate.ts';
import { startJsonServer } from '../stand-ins/json-server.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { now } from '../stand-ins/service/list.ts';
import { openPage, scan, signIn, signOut } from './cashier.ts';
import { failNext, joinBrowser } from './register.ts';
import { openShop } from './shop.ts';

declare const Main: { apiHostnameUpdate(hostname: string): Promise<void> };

const PHONE = '+79161234567';
/**
 * The ampersand and the hash have a meaning in web addresses, so the chat scenario can tell
 * whether the name arrives whole.
 */
const STORE = 'Чай & кофе #1';

const reports: ReportEvent[] = [];
const collector = await startJsonServer(({ body }) => {
  // Bodies with a transaction are left out, so they can't make up the number that the last
  // scenario demands.
  if (!body.transaction) reports.push(body);
  return {};
});
/**
 * It is serialized anew for each request, so a version blocked later shows in the next answer.
 */
const forceUpdate = { blockedVersions: [] as object[] };
const askedForVersions = new Set<string>();
const versions = createServer(certificate, ({ url }, answer) => {
  askedForVersions.add(url!);
  answer.end(JSON.stringify({ notifications: [], forceUpdate }));
});
await new Promise<void>((resolve) => versions.listen(0, '127.0.0.1', resolve));
const shop = await openShop();
afterAll(async () => {
  await shop.close();
  versions.close();
  await collector.stop();
});
const { service } = shop;
const [store] = service.shop.stores;
Object.assign(store!, { name: STORE, state: { lastCheckMoment: now(5 * 60_000) } });
store!.settings.name = STORE;
/**
 * Both tokens get one telltale value, which must not turn up in the log that is sent. The lesson
 * is set as unseen so that the first sign-in gives it.
 */
let page = await shop.start({
  errorReportUrl: collector.url,
  remoteConfigHostname: `127.0.0.1:${(versions.address() as AddressInfo).port}`,
  chatHost: service.url,
  chatAuthToken: 'S3CRET',
  tokenEPOS: 'S3CRET',
  isTutorialSeen: false,
});

it('registers a new shop by the keyboard, in Russia with its consent alone', async () => {
  const { keyboard } = page;
  await page.getByText('Зарегистрируйтесь').click();
  await page.getByLabel('Почта').waitFor();
  await keyboard.type('shop@example.com');
  await keyboard.press('Enter');
  await page.getByText('Без согласия').waitFor();
  // The warning has been awaited, so an empty list means that the attempt was held back and not
  // that the check came too early.
  expect(service.registrations).toEqual([]);
  await page.getByText('Даю согласие').click();
  await keyboard.press('Enter');
  await page.getByText('отправлены на shop@example.com').waitFor();
  expect(service.registrations).toEqual([{ email: 'shop@example.com', phone: '', country: 'RU', region: 'RU' }]);
  await keyboard.press('Enter');
  await page.getByLabel('Имя пользователя').waitFor();
});

it('speaks to the service that a tester names, while nobody is signed in', async () => {
  // The second host is the working service again; with the order reversed, the next sign-in would
  // go nowhere.
  for (const host of ['localhost:9', service.host]) {
    await page.keyboard.press('Control+Shift+T');
    await page.getByLabel('Адрес Вармео').fill(host);
    await page.keyboard.press('Enter');
    await page.getByText(`Касса обращается к ${host}`).waitFor();
  }
});

it('names the register that was at work in the store just now, then gives the first lesson once', async () => {
  const { keyboard } = page;
  await page.getByLabel('Имя пользователя').fill('demo');
  await page.getByLabel('Пароль').fill('demo');
  await keyboard.press('Enter');
  const choose = () => page.getByRole('button', { name: STORE }).click();
  await choose();
  await page.getByText(/Была на связи \d\d\.\d\d\.\d{4} \d\d:\d\d/).waitFor();
  await page.getByText('Пробная касса').waitFor();
  // The first two close the messages of the scenario before.
  for (let key = 0; key < 3; key++) await keyboard.press('Escape');
  // Escape has closed the message about the store without entering, so the store must be chosen
  // again.
  await choose();
  const enter = page.getByRole('button', { name: 'Войти здесь' });
  await enter.focus();
  await keyboard.press('Enter');

  for (const title of ['Найдите товар', 'Примите оплату', 'Откройте и закройте смену', 'Спросите']) {
    await page.getByTestId('tutorial-header').getByText(title).waitFor();
    await keyboard.press('Enter');
  }
  await page.getByTestId('tutorial-modal').waitFor({ state: 'detached' });
  await page.getByText('На связи').waitFor();
  // So the next start knows it too.
  const settings = join(shop.register.userData, 'web-retail-settings.json');
  await vi.waitFor(() => expect(JSON.parse(readFileSync(settings, 'utf8'))).toMatchObject({ isTutorialSeen: true }));
  // Another service would be sent this sign-in.
  await expect(page.evaluate(() => Main.apiHostnameUpdate('localhost:9'))).rejects.toThrow('сначала выйдите');
});

it('follows the flags of the service on an open screen, unless switched by hand, until the sign-out', async () => {
  const { keyboard } = page;
  const debts = page.getByTestId('shift-stat-debt');
  const applied = () =>
    shop.register.log().filter(({ message }) => message.endsWith('применения загруженных флагов')).length;
  /** Has the register fetch what the service wants. */
  async function refresh() {
    // The count is taken before the key, because a refresh may change nothing on the screen and
    // only a further log entry shows that it is over.
    const before = applied();
    await keyboard.press('Control+F5');
    await vi.waitFor(() => expect(applied()).toBeGreaterThan(before));
  }
  await openPage(page, 'Смена');
  await debts.waitFor();
  service.control({ features: { shiftPayOffDebtStats: { active: false }, saleDebt: { active: false } } });
  await refresh();
  await debts.waitFor({ state: 'detached' });

  await keyboard.press('Control+Shift+KeyF');
  await page.getByText('(shiftPayOffDebtStats)').click();
  await keyboard.press('Escape');
  await debts.waitFor();
  await refresh();
  // The service still says no, but the switch by hand must outlast the refresh, which has ended by
  // now, so one look is enough.
  expect(await debts.count()).toBe(1);

  await signOut(page);
  const reset = shop.register.log().findLast(({ message }) => message.endsWith('сброс удалённых значений при выходе'));
  // The service had turned `saleDebt` off; after the sign-out it is back at the value from the
  // code.
  expect(reset).toMatchObject({ flags: { saleDebt: true }, sources: { saleDebt: 'code' } });
  service.control({ features: {} });
  // Without a recent check in its state, the store can be entered without the message that the
  // earlier scenario met.
  service.shop.stores[0]!.state = {};
  await signIn(page, { store: STORE });
  expect(await page.getByTestId('tutorial-modal').count()).toBe(0);
});

it('sends its log whole after a new sign-in, and opens one chat for two quick clicks', async () => {
  await openPage(page, 'Помощь');
  // Expired tokens make the sending stop for the password, which is asked for within its own
  // window.
  service.control({ expireTokens: true });
  await page.getByTestId('help-logs').click();
  await page.getByTestId('help-progress').getByLabel('Пароль').fill('demo');
  await page.keyboard.press('Enter');
  await page.getByTestId('logs-success').waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('help-progress').waitFor({ state: 'detached' });
  // The log travels in portions; those that share the last one's id make up one sending.
  const { sendingId } = service.logs.at(-1)!;
  const sent = service.logs
    .filter((portion) => portion.sendingId === sendingId)
    .map(({ text }) => text)
    .join('');
  const logs = join(shop.register.userData, 'logs');
  const written = readdirSync(logs)
    .sort()
    .map((name) => readFileSync(join(logs, name), 'utf8'))
    .join('');
  // An empty text would pass the next check, since any string starts with it.
  expect(sent.length).toBeGreaterThan(10_000);
  // The register goes on writing after the sending, so the files may hold more than was sent.
  expect(written.startsWith(sent)).toBe(true);
  // Masked values may stay: "Bearer ***" passes, "Bearer abc" does not.
  expect(sent).not.toMatch(/S3CRET|Bearer (?!\*)|"password":"(?!\*)/);

  const button = page.getByTestId('help-chat');
  // Both clicks happen in one call within the page, so no answer can come between them.
  await button.evaluate((element: HTMLElement) => {
    element.click();
    element.click();
  });
  await vi.waitFor(() => expect(service.chats.opened).toHaveLength(1));
  await button.click();
  expect(service.chats.visitors).toEqual([{ email: 'demo@udoma', name: 'Соколова А. С.' }]);
  expect(service.chats.opened[0]!.get('comment')).toContain(`Название точки продаж: ${STORE}\nВерсия`);
  const opened = () => shop.register.windows.pages().find((window) => window.url().startsWith(service.url));
  await vi.waitFor(() => expect(opened()).toBeDefined());
  // Once its window is closed, the next click has to open a second chat.
  await opened()!.close();
  await button.click();
  await vi.waitFor(() => expect(service.chats.opened).toHaveLength(2));
  await page.keyboard.press('Escape');
});

const code = codeOf(MARKED_SAMPLES[2]!, 'GOOD1');

/** The report that has these tags, once it has come. */
const arrived = (tags: object) =>
  vi.waitFor(() => {
    // Only the wanted tags are compared, and the earliest matching report is taken.
    const report = reports.find(({ tags: own }) => Object.entries(tags).every(([key, value]) => own?.[key] === value));
    expect(report).toBeDefined();
    return report!;
  });

it('reports a failed receipt and a broken page', async () => {
  await openPage(page, 'Продажа');
  await scan(page, code);
  // The phone and the code are put into the error's text on purpose: the report must carry a
  // general value instead, and the last scenario looks for both.
  await failNext(page, { operation: 'receipt', error: `Чек для ${PHONE} с кодом ${code} не вышел` });
  await page.keyboard.press('Control+Enter');
  await page.getByText('Получено').waitFor();
  await page.getByText('Телефон', { exact: true }).click();
  // The text goes in without key presses, so its speed can't pass for a scanner's.
  await page.keyboard.insertText(PHONE);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  const failed = await arrived({ process: 'worker' });
  expect(failed).toMatchObject({
    tags: { area: 'fr', operation: 'fr_command', error_kind: 'handled' },
    exception: { values: [{ type: 'FRDriverException', value: 'fr · fr_command' }] },
  });
  expect(failed.exception!.values![0]!.stacktrace!.frames!.length).toBeGreaterThan(2);

  // The timer throws after `evaluate` has returned, so the error stays uncaught in the page
  // instead of rejecting this call.
  await page.evaluate((text) => {
    setTimeout(() => {
      throw new TypeError(text);
    });
  }, `${PHONE} ${code}`);
  const broken = await arrived({ process: 'renderer', error_kind: 'unhandled' });
  expect(broken).toMatchObject({
    tags: { screen: 'DemandPage' },
    exception: { values: [{ type: 'TypeError' }] },
  });

  await page.keyboard.press('Escape');
  await openPage(page, 'Помощь');
  await page.getByTestId('help-logs-fr').click();
  await page.getByTestId('logs-success').waitFor();
  expect(service.logs.at(-1)).toMatchObject({ source: 'fiscal', text: expect.stringContaining('СМЕНЫ') });
});

it('reports a crash; the page that begins anew stops a version that the service blocks, though it can not replace itself', async () => {
  // Set before the crash, because the page that begins anew asks for the versions again.
  forceUpdate.blockedVersions = [{ versions: '<5', countries: ['ru'], blockReason: '' }];
  const devtools = await page.context().newCDPSession(page);
  // A crashed page may never answer, so the call is not awaited and its failure is dropped.
  void devtools.send('Page.crash').catch(() => {});
  expect(await arrived({ error_kind: 'crash' })).toMatchObject({
    platform: 'native',
    tags: { area: 'crash_renderer' },
  });
  const messages = () => shop.register.log().map(({ message }) => message);
  await vi.waitFor(() => expect(messages()).toContain('Страница кассы перезагружена после сбоя'));
  // The old page object belongs to the crashed page. The log entry is awaited first, so that
  // joining finds the new one.
  page = (await joinBrowser(join(shop.register.userData, 'browser'))).pages()[0]!;
  const block = page.getByRole('dialog', { name: 'Требуется обновление' });
  await block.getByRole('button', { name: 'Обновить Кассу' }).waitFor();
  expect([...askedForVersions]).toEqual(['/desktop/remote-config.json']);
});

it('names neither the customer, the code nor the cashier in any report', () => {
  // The receipt, the broken page and the crash make three; without them the search below would
  // prove nothing.
  expect(reports.length).toBeGreaterThan(2);
  const text = JSON.stringify(reports);
  // The phone is sought without its +7, so that it is found under another prefix too.
  for (const secret of ['9161234567', 'GOOD1', code.slice(0, 16), shop.register.folder, 'Соколова', 'demo']) {
    expect(text).not.toContain(secret);
  }
});
