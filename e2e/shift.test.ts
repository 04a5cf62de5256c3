/*
 * Takes the register of one shop through its shifts: by keyboard alone, without a network, through
 * a page crash and a power cut in the middle of a close, then through an expired sign-in, a change
 * of store and a change of account. What the screen shows is checked against the printed paper and
 * against the documents that the service has received. The scenarios share `page`, `service` and
 * the money in the drawer, so each one starts from the shift number and the sum that the one
 * before has left.
 */
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import type { Globals } from '../src/page/globals.ts';
import { startService } from '../stand-ins/service/service.ts';
import { BY_HAND, openPage, signIn, signOut } from './cashier.ts';
import { FOREVER, failNext, joinBrowser } from './register.ts';
import { openShop } from './shop.ts';

/**
 * These four exist only in the page. Code outside `page.evaluate` that touched them would throw a
 * ReferenceError.
 */
declare const fr: Globals['fr'];
declare const devices: Globals['devices'];
declare const storage: Globals['storage'];
declare const HttpClient: Globals['HttpClient'];

const shop = await openShop();
const { paper } = shop;
/**
 * Can change, because the scenario without a network starts a second service. The cleanup below
 * stops whichever is current by then.
 */
let { service } = shop;
afterAll(async () => {
  await shop.close();
  await service.stop();
});
let page: Page;
/**
 * Clicks through the DOM and not with the mouse, so a dialog that covers the mark does not get in
 * the way.
 */
const lookForService = () => page.evaluate(() => document.querySelector<HTMLElement>('[data-test="online"]')!.click());
/**
 * Reads `service` at each call and so follows its replacement. Sums are whole hundredths: 500,10
 * arrives as 50_010.
 */
const sumsOf = (path: string) => service.documents.all(path).map(({ body }) => body.sum);

it('opens, works and closes the first shift by the keyboard alone', async () => {
  page = await shop.start();
  const { keyboard } = page;
  const focused = () => page.evaluate(() => document.activeElement?.textContent ?? '');

  await page.getByLabel('Имя пользователя').waitFor();
  await keyboard.type('demo', BY_HAND);
  await keyboard.press('Tab');
  await keyboard.type('wrong', BY_HAND);
  await keyboard.press('Enter');
  await page.getByText('Проверьте имя пользователя и пароль').waitFor();
  // No Tab and no deleting first: after a refusal the focus has to be in the password field, and
  // typing has to replace the wrong password.
  await keyboard.type('demo', BY_HAND);
  await keyboard.press('Enter');
  await page.getByRole('button', { name: 'вокзал' }).waitFor();
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');

  await page.getByTestId('status-bar').getByText('вокзал').waitFor();
  await openPage(page, 'Смена');
  // The focus moves some time after the page opens, and a key pressed sooner would go elsewhere.
  await vi.waitFor(async () => expect(await focused()).toContain('Открыть смену'));
  await keyboard.press('Control+Enter');
  await page.getByRole('dialog').waitFor();
  await keyboard.type('1000', BY_HAND);
  await keyboard.press('Enter');
  await page.getByText('Смена № 1 открыта').waitFor();

  await vi.waitFor(async () => expect(await focused()).toContain('Закрыть смену'));
  // A key that follows a scan never closes the shift.
  await keyboard.press('Enter');
  // Enter on the closing button has done nothing, so Tab still leads from it to the next button,
  // which opens the cash-in dialog.
  await keyboard.press('Tab');
  await keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Внести' }).waitFor();
  await keyboard.type('500,10', BY_HAND);
  await keyboard.press('Control+Enter');
  await page.getByText('Напишите, зачем').waitFor();
  await keyboard.type('Размен', BY_HAND);
  await keyboard.press('Control+Enter');
  // 1000 from the opening and 500,10 paid in. A non-breaking space parts the thousands.
  await vi.waitFor(async () => expect(await page.getByTestId('drawer-sum').textContent()).toBe('1\u00a0500,10'));

  await page.getByTestId('cash-out-button').press('Enter');
  await page.getByRole('dialog', { name: 'Выплатить' }).waitFor();
  // One hundredth more than the 1500,10 in the drawer, the smallest sum that has to be refused.
  await keyboard.type('1500,11', BY_HAND);
  await page.getByTestId('description-input').fill('Курьер');
  await keyboard.press('Enter');
  await page.getByText(/в кассе только 1.500,10/).waitFor();
  // Drops the refused payout, so the only cash-out that the service gets is the one made by the
  // close.
  await keyboard.press('Escape');

  await vi.waitFor(async () => expect(await focused()).toContain('Закрыть смену'));
  await keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'Закрытие смены' }).waitFor();
  await keyboard.press('Tab');
  await keyboard.type('1000,05', BY_HAND);
  // He types what stays in the drawer, and the payout follows from it: 1500,10 − 1000,05 = 500,05.
  await vi.waitFor(async () => expect(await page.getByTestId('cash-out-input').inputValue()).toBe('500,05'));
  // What he has counted may also be too little.
  expect(await page.getByTestId('payout-notice').textContent()).toMatch(/забрали 500,05\. Недостача — не выплата/);
  await keyboard.press('Enter');
  await page.getByText('Смена закрыта').first().waitFor();

  await shop.shows('drawer-sum', '1 000,05');
  expect(await page.getByTestId('shift-stat-cash-in-total').textContent()).toContain('1\u00a0500,10');
  const report = paper().slice(paper().indexOf('ОТЧЕТ О ЗАКРЫТИИ СМЕНЫ'));
  expect(report).toMatch(/НАЛИЧНЫХ В ЯЩИКЕ\s+=1000\.05/);
  // The documents may reach the service later than the report reaches the paper, so the close is
  // awaited before the sums are read.
  await vi.waitFor(() => expect(service.documents.all(ServicePath.closeShift)).toHaveLength(1));
  // The opening sum counts as a cash-in too, so the list starts with 100_000.
  expect([sumsOf(ServicePath.cashIn), sumsOf(ServicePath.cashOut)]).toEqual([[100_000, 50_010], [50_005]]);
  expect(service.documents.all(ServicePath.cashOut)[0]!.body).toMatchObject({
    description: 'Выплата при закрытии смены, в кассе осталось 1 000,05',
  });
  expect(service.documents.all(ServicePath.closeShift)[0]!.body).toMatchObject({ cashSum: 100_005 });
});

it('starts without a network, works on, and sends everything once when the network is back', async () => {
  // The next service has to listen on the same port, or the register would not find it again.
  const port = Number(service.host.split(':')[1]);
  // The register stops first and starts only when the service is gone, so it meets no network from
  // its first moment.
  await shop.register.stop();
  await service.stop();
  page = await shop.start();
  await page.getByText('Нет связи').waitFor();
  await openPage(page, 'Смена');
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog').waitFor();
  // Accepts the sum on offer, the 1000,05 left by the last close. Nothing is paid in at the
  // opening, so the 200 make 1200,05 and are the only cash-in to be sent.
  await page.keyboard.press('Enter');
  await page.getByText('Смена № 2 открыта').waitFor();
  await page.getByTestId('cash-in-button').click();
  await page.getByTestId('amount-input').fill('200');
  await page.getByTestId('description-input').fill('Размен');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await vi.waitFor(async () => expect(await page.getByTestId('drawer-sum').textContent()).toBe('1\u00a0200,05'));

  service = await startService({ port });
  await lookForService();
  await page.getByText('На связи').waitFor();
  await vi.waitFor(() => expect(sumsOf(ServicePath.cashIn)).toEqual([20_000]));
  expect(service.documents.all().map(({ path }) => path)).toContain(ServicePath.openShift);
  // One arrival for each document: a register that sent its queue twice would show 2 here.
  expect(service.documents.all().every(({ arrivals }) => arrivals === 1)).toBe(true);
});

it('brings a close to its end that a crash of the page has cut off', async () => {
  // The register does the close, but its answer is held back for two seconds. In that gap the
  // report is already on paper and the page does not know of it yet.
  await failNext(page, { operation: 'closeShift', when: 'after', delay: 2000 });
  await page.keyboard.press('Control+Enter');
  // 1200,05 in the drawer less this payout leaves 1000,00, the sum expected on paper, in the
  // document and on the screen.
  await page.getByTestId('cash-out-input').fill('200,05');
  await page.keyboard.press('Enter');
  await vi.waitFor(() => expect(paper().match(/ОТЧЕТ О ЗАКРЫТИИ СМЕНЫ/g)).toHaveLength(2));
  const session = await page.context().newCDPSession(page);
  // Not awaited, since a crashed page may never answer the command; the `catch` keeps a late
  // rejection from failing the run.
  session.send('Page.crash').catch(() => {});

  await vi.waitFor(() => expect(service.documents.all(ServicePath.closeShift)).toHaveLength(1));
  expect(service.documents.all(ServicePath.closeShift)[0]!.body).toMatchObject({ cashSum: 100_000 });
  expect(paper().slice(paper().lastIndexOf('НАЛИЧНЫХ В ЯЩИКЕ'))).toContain('=1000.00');
  // The old handle belongs to the crashed page, so the test joins the browser again and goes on
  // with the page it finds there.
  page = (await joinBrowser(join(shop.register.userData, 'browser'))).pages()[0]!;
  await openPage(page, 'Смена');
  await page.getByText('Смена закрыта').first().waitFor();
  await vi.waitFor(async () => expect(await page.getByTestId('drawer-sum').textContent()).toBe('1\u00a0000,00'));
});

it('offers to close the shift whose close a power cut has cut off', async () => {
  await page.getByTestId('shift-button').click();
  await page.getByRole('dialog').waitFor();
  await page.keyboard.type('500', BY_HAND);
  await page.keyboard.press('Enter');
  // Until then the register still prints this sum.
  await page.getByTestId('drawer-sum').getByText('1 500,00').waitFor();
  const payouts = () => paper().match(/ВЫПЛАТА/g)?.length;
  // Earlier closes have printed payouts on the same paper, so only the difference from this count
  // tells anything.
  const paidOut = payouts()!;
  // The payout is carried out and printed, but the page waits for its answer without end. The kill
  // therefore falls between the payout and the close of the shift.
  await failNext(page, { operation: 'cash', when: 'after', delay: FOREVER });
  await page.getByTestId('shift-button').click();
  await page.getByTestId('cash-out-input').fill('500');
  await page.keyboard.press('Enter');
  await vi.waitFor(() => expect(payouts()).toBe(paidOut + 1));
  await shop.register.kill();

  page = await shop.start();
  const told = page.getByRole('dialog', { name: 'Смена № 3 ещё открыта' });
  await told.getByText('Выплата 500,00 уже проведена').waitFor();
  await told.getByRole('button', { name: 'Закрыть смену' }).click();
  await page.getByTestId('status-bar').getByText('Смена закрыта').waitFor();
  // Still one payout more than before: the resumed close goes on after it and does not pay again.
  // 1500,00 less 500,00 leaves the 1000,00 on the report.
  expect(payouts()).toBe(paidOut + 1);
  expect(paper().slice(paper().lastIndexOf('НАЛИЧНЫХ В ЯЩИКЕ'))).toContain('=1000.00');
});

it('asks for a new sign-in of the same account when the old one has expired', async () => {
  const again = page.getByRole('button', { name: 'Войти снова' });
  const expire = async () => {
    // Expiry alone changes nothing on the screen. The register has to turn to the service to learn
    // of it, hence the click that follows.
    service.control({ expireTokens: true });
    await lookForService();
    await again.waitFor();
  };
  await expire();
  // The first expiry is met by signing out and in again, the second by the dialog that asks for
  // the same account.
  await signOut(page);
  await signIn(page, { store: 'вокзал' });
  await openPage(page, 'Смена');
  await expire();
  await again.click();
  const form = page.getByRole('dialog');
  // Each account's password equals its name. `second` signs in correctly and is still turned away,
  // because the session belongs to `demo`; the dialog stays open for the next try.
  for (const name of ['second', 'demo']) {
    await form.getByLabel('Имя пользователя').fill(name);
    await form.getByLabel('Пароль').fill(name);
    await page.keyboard.press('Enter');
    if (name === 'second') await form.getByText('Войдите как demo').waitFor();
  }
  await form.waitFor({ state: 'detached' });
  await page.getByText('На связи').waitFor();
});

it('takes the devices of the workstation along to another store', async () => {
  await page.evaluate(() => devices.scalesBusClient.recordScalesSettings({ vendor: 'test-driver', port: 'COM9' }));
  await openPage(page, 'Настройки');
  await page.locator('#select-size-check').selectOption({ label: 'Лента — 56мм' });
  await signOut(page);
  await signIn(page, { store: 'Садовая' });
  // Read after the sign-in to the other store, so both the scales and the paper size must have
  // outlived the change.
  const [hasScales, settings] = await page.evaluate(() =>
    Promise.all([
      devices.scalesBusClient.checkScales(),
      storage.dbBusClient.get("SELECT obj FROM settings WHERE id = 'local_settings'", []),
    ]),
  );
  expect(hasScales).toBe(true);
  expect(settings!.obj).toContain('"sizePrintPaper":"small-size"');
});

it('leaves nothing of one account to the next', async () => {
  const authorisation = await page.evaluate(() => HttpClient.getFetchHeaders().Authorization);
  expect(authorisation).toContain('Bearer ');
  await signOut(page);
  // Gives back the name of the error. A call that still reached the register would answer with
  // something else and fail the comparison.
  const answer = page.evaluate(() => fr.calls.send('fnNumber').catch(({ name }) => name));
  expect(await answer).toBe('DriverNotFoundException');
  // Requests up to here may rightly bear the old account; only those after this count are
  // examined.
  const before = service.requests.length;
  // Holds one answer back for 30 seconds, so the first sign-in stays on the loading screen long
  // enough to be given up there. The fault applies once and leaves the second sign-in alone.
  service.control({ faults: [{ path: ServicePath.assortment, times: 1, delay: 30_000 }] });
  await signIn(page, { username: 'second' }, 'Загружаем данные магазина');
  await page.getByRole('button', { name: 'Войти под другим именем' }).click();
  await signIn(page, { username: 'second' });

  await openPage(page, 'Смена');
  // The drawer is the register's own, whoever has filled it.
  await vi.waitFor(async () => expect(await page.getByTestId('drawer-sum').textContent()).toBe('1\u00a0000,00'));
  expect(await page.getByText('demo').count()).toBe(0);
  expect(service.requests.slice(before).filter(({ username }) => username === 'demo')).toEqual([]);
  const session = await page.context().newCDPSession(page);
  let heap = '';
  // The snapshot comes in pieces as events while the command runs, so the listener has to be there
  // before it is taken.
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => {
    heap += chunk;
  });
  // Without this, strings that nobody holds any more could still lie in the heap and count as left
  // behind.
  await session.send('HeapProfiler.collectGarbage');
  await session.send('HeapProfiler.takeHeapSnapshot');
  const token = authorisation!.slice('Bearer '.length);
  // The current account has to be found, which proves that the search works; only then do the two
  // misses mean anything.
  expect([heap.includes('second@udoma'), heap.includes('demo@udoma'), heap.includes(token)]).toEqual([
    true,
    false,
    false,
  ]);
});
