import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import {
  type BrowserContext,
  type ConnectOverCDPTransport,
  chromium,
  type Locator,
  type Page,
  selectors,
} from 'playwright';
import { WebSocket } from 'ws';
import { COUNTER_LIMIT, SILENCE_LIMIT } from '#api/client.ts';
import type { TestFault } from '#fiscal/operations.ts';
import type { LogRecord } from '#shared/logger/logger.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import type { Globals } from '../src/page/globals.ts';

declare const fr: Globals['fr'];

export const ENTRY = join(import.meta.dirname, '../dist/main/entry.js');
// Far more than any of them takes, for a machine that has much else to do.
const START_LIMIT = 90_000;
const STOP_LIMIT = 90_000;
const STEP_LIMIT = 60_000;

selectors.setTestIdAttribute('data-test');

/** Where a browser tells its port; to be removed before another start with the same profile. */
export const PORT_FILE = 'DevToolsActivePort';

/** Started with the first folder; hears of the end of this process by the end of its own input. */
let janitor: ChildProcess | undefined;

function tellJanitor(line: string) {
  janitor ??= spawn(process.execPath, [join(import.meta.dirname, 'janitor.mjs')], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true,
  });
  janitor.unref();
  janitor.stdin!.write(`${line}\n`);
}

/** In milliseconds: what has just appeared, or was covered until now, hears no Enter before. */
export const LOOK = 650;

/** What is typed tells the page that somebody has seen it. One that is just being replaced hears nothing. */
const look = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('input'))).catch(() => {});
const lookingLocators = new WeakSet<Locator>();

/**
 * A cashier has read what is on the screen before he presses Enter or a button: that takes the page no time here. The
 * keyboard's `down` and `up` hurry, and so does the mouse's `click`.
 */
function lookFirst(page: Page) {
  const press = page.keyboard.press.bind(page.keyboard);
  page.keyboard.press = async (key, options) => {
    if (key.endsWith('Enter')) await look(page);
    await press(key, options);
  };
  const locators: Locator = Object.getPrototypeOf(page.locator('body'));
  if (lookingLocators.has(locators)) return;
  lookingLocators.add(locators);
  const { click } = locators;
  locators.click = async function (this: Locator, options) {
    await this.waitFor();
    await look(this.page());
    await click.call(this, options);
  };
}

/** Each change of a colour would be drawn a dozen times, which is a quarter of a scenario's work. A page may be gone already. */
const keepStill = (page: Page) => page.emulateMedia({ reducedMotion: 'reduce' }).catch(() => {});

/** By itself Playwright packs and unpacks each message, which is a twenty-fifth of a scenario's work. */
async function connect(address: string): Promise<ConnectOverCDPTransport> {
  const socket = new WebSocket(address, { perMessageDeflate: false });
  await once(socket, 'open');
  const transport: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(message)),
    close: () => socket.close(),
  };
  // It counts on a turn of the event loop for each.
  socket.on('message', (text) => setImmediate(() => transport.onmessage?.(JSON.parse(String(text)))));
  socket.on('close', () => transport.onclose?.());
  return transport;
}

/** Joins a browser that was started with `--remote-debugging-port=0`. */
export async function joinBrowser(profile: string): Promise<BrowserContext> {
  const file = join(profile, PORT_FILE);
  for (const deadline = Date.now() + START_LIMIT; Date.now() < deadline; await pause(20)) {
    const [port, path] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
    if (!path) continue;
    const transport = await connect(`ws://127.0.0.1:${port}${path}`);
    const [windows] = (await chromium.connectOverCDP(transport, { timeout: START_LIMIT })).contexts();
    windows!.setDefaultTimeout(STEP_LIMIT);
    for (const prepare of [lookFirst, keepStill]) {
      windows!.pages().forEach(prepare);
      windows!.on('page', prepare);
    }
    return windows!;
  }
  throw new Error(`No browser has started in ${profile}`);
}

/** No scenario lasts until the time is won back that the page's script takes to be made faster; what measures runs as a shop does. */
const UNHURRIED = process.env.VITEST ? ['--js-flags=--no-enable-lazy-source-positions --no-maglev --no-turbofan'] : [];

/** Longer than any scenario waits, in milliseconds. */
export const FOREVER = 600_000;

/** From now on the page waits so long in place of a usual limit, both in milliseconds; answers what puts the limits back. */
export async function changeLimits(page: Page, limits: Record<number, number>) {
  const usual = await page.evaluateHandle(() => ({ timeout: AbortSignal.timeout, setTimeout: globalThis.setTimeout }));
  await usual.evaluate(({ timeout, setTimeout }, changed) => {
    AbortSignal.timeout = (time) => timeout.call(AbortSignal, changed[time] ?? time);
    globalThis.setTimeout = ((work: () => void, time = 0, ...args: []) =>
      setTimeout(work, changed[time] ?? time, ...args)) as typeof setTimeout;
  }, limits);
  return () =>
    usual.evaluate(({ timeout, setTimeout }) => {
      AbortSignal.timeout = timeout;
      globalThis.setTimeout = setTimeout;
    });
}

/** Has the test register do something wrong once. Whatever it is told next ends the wait for a delayed answer. */
export const failNext = (page: Page, fault?: TestFault) =>
  page.evaluate((next) => fr.calls.send('loadFrSettingsFile', { settingsFile: { failNext: next } }), fault);

/** From now on the page gives up no question to the service by itself; answers what puts that back. */
export const waitForService = (page: Page) =>
  changeLimits(page, { [COUNTER_LIMIT]: FOREVER, [SILENCE_LIMIT]: FOREVER });

export type RegisterOptions = {
  /** What this workstation has changed of the settings. */
  settings?: Partial<RetailSettings>;
  env?: Record<string, string>;
  args?: readonly string[];
  /** The folder of an earlier register, to start it again with all that it has kept. */
  folder?: string;
  /** The program of another installation than the one that was built here. */
  entry?: string;
  /** The working folder of the program. */
  cwd?: string;
};

export type Register = Awaited<ReturnType<typeof startRegister>>;

/** Starts the built register, without a display and in a folder of its own that goes with the test. */
export async function startRegister(options: RegisterOptions = {}) {
  const { env = {}, args = [], folder = newFolder(), entry = ENTRY, cwd } = options;
  // A folder that is known keeps its own.
  const settings = options.settings ?? (options.folder === undefined ? {} : undefined);
  const userData = join(folder, 'varmeo-kassa');
  if (settings) {
    mkdirSync(userData, { recursive: true });
    writeFileSync(join(userData, 'web-retail-settings.json'), JSON.stringify({ isTutorialSeen: true, ...settings }));
  }
  const profile = join(userData, 'browser');
  rmSync(join(profile, PORT_FILE), { force: true });

  const child = spawn(process.execPath, [entry, '--headless', '--remote-debugging-port=0', ...UNHURRIED, ...args], {
    cwd,
    // Each system has its own variable for where a program keeps its data.
    env: { ...process.env, NODE_ENV: '', XDG_CONFIG_HOME: folder, APPDATA: folder, ...env },
    // By the last one the register asks for a new start, which is the test's to give.
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
  tellJanitor(`start ${child.pid}`);
  child.once('exit', () => tellJanitor(`end ${child.pid}`));
  const ended = once(child, 'exit') as Promise<[code: number | null, signal: NodeJS.Signals | null]>;
  let output = '';
  for (const stream of [child.stdout!, child.stderr!]) {
    stream.on('data', (text) => {
      output += text;
    });
  }

  const joined = joinBrowser(profile);
  const windows = await Promise.race([joined, ended.then(() => undefined)]).catch(() => undefined);
  if (!windows) {
    child.kill('SIGKILL');
    throw new Error(`The register has not started.\n${output}`);
  }
  const page: Page = windows.pages()[0] ?? (await windows.waitForEvent('page'));
  await page.waitForURL('https://register.invalid/**');

  return {
    /** The main window's page. */
    page,
    /** All windows. */
    windows,
    folder,
    userData,
    pid: child.pid!,
    /** Settles when the main process has ended, with its exit code. */
    ended,
    output: () => output,
    /** The records of the day's log so far, as they were written. */
    log(): LogRecord[] {
      const logs = join(userData, 'logs');
      const text = readdirSync(logs)
        .sort()
        .map((name) => readFileSync(join(logs, name), 'utf8'))
        .join('');
      return text
        .split('\n')
        .filter(Boolean)
        .map((line) => JSON.parse(line));
    },
    /** Ends it the way a cashier does. */
    async stop() {
      // To a program of Windows a signal is a power cut.
      if (process.platform === 'win32') await page.close();
      else child.kill('SIGTERM');
      const isLate = pause(STOP_LIMIT, undefined, { ref: false }).then(() => {
        throw new Error(`The register has not ended ${STOP_LIMIT / 1000} s after it was told to.\n${output}`);
      });
      return Promise.race([ended, isLate]);
    },
    /** Ends it like a power cut. */
    async kill() {
      child.kill('SIGKILL');
      return ended;
    },
    /** The same, and its browser has no time to write down what it still holds. */
    async killAll() {
      if (process.platform === 'win32') {
        spawnSync('taskkill', ['/F', '/T', '/PID', String(child.pid)]);
        child.kill('SIGKILL');
        return ended;
      }
      // "computer-4242"
      const [browser] = readlinkSync(join(profile, 'SingletonLock')).match(/\d+$/)!;
      child.kill('SIGKILL');
      process.kill(Number(browser), 'SIGKILL');
      return ended;
    },
  };
}

/** The stand-ins of the makers' libraries, built before the tests. */
export const PLAYED_REGISTERS = join(import.meta.dirname, '../node_modules/.played-registers/preload.mjs');

/** The environment with one more option of Node. */
export const withNodeOption = (option: string) => ({
  NODE_OPTIONS: [process.env.NODE_OPTIONS, option].filter(Boolean).join(' '),
});

/** The environment in which the makers' libraries are played; each register remembers in a file that begins so. */
export const playRegisters = (memory: string) => ({
  ...withNodeOption(`--import=${pathToFileURL(PLAYED_REGISTERS)}`),
  PLAYED_REGISTERS: memory,
});

/** A folder that goes with the tests of this file, however they end. */
export function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'register-'));
  tellJanitor(`folder ${folder}`);
  return folder;
}
