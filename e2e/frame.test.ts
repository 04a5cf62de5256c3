/*
 * Runs the whole register with its browser and checks what surrounds the page: the log, the
 * help-desk window, crashes, a second start, power cuts and failed starts. Most tests go on with
 * the register that an earlier one left, so their order counts: the receipt printed first is
 * looked up again near the end, and the settings cut in one test are given anew in another. After
 * a crash or a restart, windows must be taken again by joining the browser.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import type { BrowserContext } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { findBrowser } from '../scripts/browser.mjs';
import type { Globals } from '../src/page/globals.ts';
import { untilWhole } from './cashier.ts';
import { saleOf } from './fiscal/sale.ts';
import { runFirst } from './play-machine.ts';
import { ENTRY, joinBrowser, newFolder, PORT_FILE, type Register, startRegister } from './register.ts';

declare const fr: Globals['fr'];

/** What the chat's page has to tell, once it has heard who asks for help. */
const told: unknown[] = [];
/**
 * Serves both sides of the chat: a GET gets the page, and the page posts back here what it saw.
 * Its script waits for a message, then reports the data, whether the origin is its own, the title,
 * whether shellSend exists and its opener; it also tries to close that opener.
 */
const chat = createServer(async (request, answer) => {
  if (request.method === 'POST') told.push(JSON.parse(await text(request)));
  answer.setHeader('content-type', 'text/html; charset=utf-8').end(`<script>
    addEventListener('message', ({ data, origin }) => {
      const body = JSON.stringify([data, origin === location.origin, document.title, 'shellSend' in window, opener]);
      opener?.close();
      fetch('', { method: 'POST', body });
    });
  </script>`);
});
let chatHost: string;
const paper = join(newFolder(), 'paper.txt');
let register: Register;
let windows: BrowserContext;

beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the address is known only once the server listens,
  // and the register has to start after that.
  await new Promise<void>((resolve) => chat.listen(0, '127.0.0.1', resolve));
  chatHost = `http://127.0.0.1:${(chat.address() as AddressInfo).port}`;
  // Both secrets have the same text, so one search of the log finds a leak of either.
  const secrets = { tokenEPOS: 'S3CRET', piritPassword: 'S3CRET' };
  register = await startRegister({ settings: { chatHost, testRegisterPaper: paper, ...secrets } });
  windows = register.windows;
});
afterAll(async () => {
  await register.stop();
  chat.close();
});

const rejoin = () => joinBrowser(join(register.userData, 'browser'));

/**
 * Asks the browser for the id of its main process, among those of its pages and helpers, to see
 * later whether it outlives the register.
 */
async function browserProcess(): Promise<number> {
  const session = await windows.browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  return processInfo.find(({ type }) => type === 'browser')!.id;
}

function isAlive(pid: number) {
  try {
    // Signal 0 sends nothing and merely asks whether the process exists; kill throws if it does
    // not.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** Gives the page the test register; answers what that remembers. */
async function connect() {
  await untilWhole(register.page);
  return register.page.evaluate(async () => {
    await fr.calls.makeFRprovider('test', []);
    await fr.calls.send('connectAsync', { address: '', port: '', config: {} });
    return fr.calls.send('memstate');
  });
}
/**
 * Kept for the test after the power cut, which compares the register's memory with this answer.
 */
let printed: Awaited<ReturnType<typeof fr.calls.receipt>>;

it('tells a click, the receipt and its answer in one file, in order and without secrets', async () => {
  expect(await connect()).toMatchObject({ documentNumber: 0 });
  // Not awaited yet: the promise resolves after the click below, so waiting here would hang.
  const answer = register.page.evaluate(
    (sale) =>
      new Promise<typeof printed>((resolve) => {
        const button = document.createElement('button');
        button.textContent = 'Продать';
        // The log names the click by this id, which makes the first step "Sale/Pay: click".
        button.dataset.logId = 'Sale/Pay';
        button.onclick = () => resolve(fr.calls.receipt(sale));
        document.body.append(button);
      }),
    saleOf(),
  );
  await register.page.getByRole('button', { name: 'Продать' }).click();
  printed = await answer;
  const steps = ['Sale/Pay: click', 'Формирование чека', 'Чек сформирован'];
  // The page sends its records together.
  await vi.waitFor(() => {
    const messages = register.log().map(({ message }) => message);
    // Filtering keeps order and repeats, so a step told twice or out of turn fails too.
    expect(messages.filter((message) => steps.includes(message))).toEqual(steps);
  });
  expect(JSON.stringify(register.log())).not.toContain('S3CRET');
});

it('runs no script that a text has brought into a page', async () => {
  const found = await register.page.evaluate(async () => {
    const scope = globalThis as { isOffline?: boolean; foreign?: string[] };
    scope.foreign = [];
    const host = document.body.appendChild(document.createElement('div'));
    // Three ways for foreign script to run: 1 by a failed image, 2 by an onclick attribute, 3 by
    // an added script element. Any that ran would leave its number in foreign.
    host.innerHTML = '<img src="data:," onerror="foreign.push(1)"><button onclick="foreign.push(2)"></button>';
    host.querySelector('button')!.click();
    host.append(Object.assign(document.createElement('script'), { text: 'foreign.push(3)' }));
    const click = (id: string) => document.querySelector<HTMLElement>(`[data-test="${id}"]`)!.click();
    // The page's own handlers must go on working: one click sets isOffline to true, the other back
    // to false.
    click('offline');
    const isOffline = scope.isOffline;
    click('online');
    // A failed image reports its error later, so an empty list right away would prove nothing.
    await new Promise((resolve) => setTimeout(resolve, 100));
    host.remove();
    return [scope.foreign, isOffline, scope.isOffline];
  });
  expect(found).toEqual([[], true, false]);
});

it('opens the help-desk chat in a window that knows the cashier and nothing of the register', async () => {
  // The timer lets evaluate return first, so the test can leave the browser before the window
  // opens.
  await register.page.evaluate((host) => {
    setTimeout(() => open(`${host}/ru/omnichannel/chat/?name=Анна`), 200);
  }, chatHost);
  // Joined to the browser, a test lets each new window go before the register has made it ready.
  await windows.browser()!.close();
  await vi.waitFor(() => expect(told).toHaveLength(1));
  // In the order of the chat's report: the message, sent from its own origin, the title, no
  // shellSend and no opener.
  expect(told).toEqual([
    [{ type: 'init', payload: { name: 'Анна', email: null } }, true, 'Поддержка Вармео', false, null],
  ]);
  windows = await rejoin();
  // It could neither close the register's window nor load anything in its place.
  expect(
    windows
      .pages()
      .map((page) => new URL(page.url()).origin)
      .sort(),
  ).toEqual([chatHost, 'https://register.invalid']);
});

it('brings a page back whose process was killed, and tells it once', async () => {
  const logged = (text: string) => register.log().filter(({ message }) => message === text);
  // The log keeps the first round's lines, so the expected count grows with times. All open
  // windows are crashed, yet a round adds one line.
  for (const times of [1, 2]) {
    for (const page of windows.pages()) {
      const session = await windows.newCDPSession(page);
      // Whoever crashes gives no answer.
      session.send('Page.crash').catch(() => {});
    }
    await vi.waitFor(() => expect(logged('Страница кассы перезагружена после сбоя')).toHaveLength(times));
    windows = await rejoin();
    await windows.pages()[0]!.getByText('Проверьте последнюю продажу').waitFor();
  }
  expect(logged('Render process gone')).toHaveLength(2);
});

it('runs once in a folder: a second start shows the first window and ends', async () => {
  // The start has to fail: catch turns the error into text, while a register that did start would
  // not pass as text below.
  const failure = await startRegister({ folder: register.folder }).catch(String);
  expect(failure).toContain('Касса уже работает');
  // The mask strips the file type and leaves the rights: the owner's alone. Windows has no such
  // bits.
  if (process.platform !== 'win32') expect(statSync(register.userData).mode & 0o777).toBe(0o700);
  expect(await windows.pages()[0]!.title()).toBe('Касса Вармео');
});

it('leaves nothing running when it is killed, and starts again at once, though its settings were cut in half', async () => {
  await windows.pages()[0]!.evaluate(() => localStorage.setItem('kept', 'yes'));
  // The browser writes its storage down a moment later.
  await pause(1000);
  // Asked before the kill, since the browser may be gone right after it.
  const browser = await browserProcess();
  await register.kill();
  const file = join(register.userData, 'web-retail-settings.json');
  // The first 20 characters are no longer whole JSON. The file is cut after the kill, so the
  // register cannot write it again.
  const half = readFileSync(file, 'utf8').slice(0, 20);
  writeFileSync(file, half);
  await vi.waitFor(() => expect(isAlive(browser)).toBe(false));
  // After a power cut the browser's lock stays, but on Windows, and the computer may have got another name since.
  if (process.platform !== 'win32') {
    const lock = join(register.userData, 'browser/SingletonLock');
    rmSync(lock, { force: true });
    // Chromium's lock is a link whose target reads host and process id. A foreign host name makes
    // the profile look in use on another computer, which would keep the browser from starting.
    symlinkSync(`other-name-${process.pid}`, lock);
  }

  register = await startRegister({ folder: register.folder });
  expect(await register.page.evaluate(() => localStorage.getItem('kept'))).toBe('yes');
  const kept = readdirSync(register.userData).filter((name) => name.startsWith('web-retail-settings.broken'));
  // The damaged settings are put aside unchanged, in exactly one file, and the register starts
  // without them.
  expect(kept.map((name) => readFileSync(join(register.userData, name), 'utf8'))).toEqual([half]);
  expect(await register.stop()).toEqual([0, null]);
});

it.runIf(process.platform === 'linux')('says by a message of the system why it has not started', async () => {
  const folder = newFolder();
  const message = join(folder, 'message.txt');
  // Stands in for the system's dialog and writes its fourth argument, the text, into a file. PATH
  // below holds this folder alone, so no real dialog is found.
  writeFileSync(join(folder, 'kdialog'), `#!/bin/sh\nprintf %s "$4" > ${message}`, { mode: 0o700 });
  const env = { PATH: folder, DISPLAY: ':0', REGISTER_BROWSER: '/bin/false', XDG_CONFIG_HOME: folder };
  expect(spawnSync(process.execPath, [ENTRY], { env }).status).toBe(1);
  // The message may be written after the register has ended, hence the wait.
  await vi.waitFor(() => expect(readFileSync(message, 'utf8')).toContain('Касса не запустилась'));
});

it.runIf(process.platform === 'linux')('opens no page in a browser that is too old for it', () => {
  const folder = newFolder();
  const old = join(folder, 'browser');
  // The browser answers through descriptor 4 in messages that end with a zero byte: -z makes sed
  // cut there, and -u passes a message on at once instead of holding it back. In them, the version
  // becomes 109.
  const tellOld = `sed -uz 's|Chrome/[0-9]*|Chrome/109|'`;
  // Written for bash, because a plain sh need not know the >( ) that puts sed behind the
  // descriptor.
  writeFileSync(old, `#!/bin/bash\nexec ${findBrowser()} "$@" 4> >(${tellOld} >&4)`, { mode: 0o700 });
  const env = { PATH: process.env.PATH, REGISTER_BROWSER: old, XDG_CONFIG_HOME: folder };
  const { status, stderr } = spawnSync(process.execPath, [ENTRY, '--headless'], { env, encoding: 'utf8' });
  expect([status, stderr]).toEqual([1, expect.stringMatching(/устарел: его версия 109, а кассе нужна \d+ или новее/)]);
});

/** A busy machine starts no browser three times in a minute: here a minute lasts ten. */
const LONG_MINUTES = runFirst('const now = performance.now.bind(performance); performance.now = () => now() / 10;');

it('finds a register that still knows, after a power cut, what it has printed', async () => {
  const settings = { testRegisterPaper: paper };
  // The path of the paper was lost with the settings cut in half, so it is given again.
  register = await startRegister({ folder: register.folder, settings, env: LONG_MINUTES });
  windows = register.windows;
  expect(await connect()).toMatchObject({ documentNumber: 2, lastReceipt: printed.lastdoc });
  expect(readFileSync(paper, 'utf8')).toContain('Молоко');
});

it('starts its browser again when that has died, but no browser that does nothing else', async () => {
  const killBrowser = async () => {
    const session = await windows.browser()!.newBrowserCDPSession();
    // Removed before the crash, so that rejoin cannot take the dead browser's port for that of the
    // new one.
    rmSync(join(register.userData, 'browser', PORT_FILE));
    session.send('Browser.crash').catch(() => {});
  };
  // Three deaths in what the register takes for one minute are made good. The fourth ends it with
  // code 1 and advice to the cashier; without LONG_MINUTES a slow machine might spread them over
  // more than a minute.
  for (let times = 0; times < 3; times++) {
    await killBrowser();
    windows = await rejoin();
    // The new browser can be joined before it has opened its page.
    const page = windows.pages()[0] ?? (await windows.waitForEvent('page'));
    await page.getByText('Проверьте последнюю продажу').waitFor();
  }
  await killBrowser();
  expect(await register.ended).toEqual([1, null]);
  expect(register.output()).toContain('Запустите кассу снова');
});
