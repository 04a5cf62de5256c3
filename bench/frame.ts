import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright';
import { joinBrowser, PORT_FILE, startRegister } from '../e2e/register.ts';
import { findBrowser } from '../scripts/browser.mjs';
import type { Figure } from './figure.ts';
import { LIMITS } from './limits.ts';

/** When the page drew its first text, in milliseconds of the clock. */
async function firstPaint(page: Page): Promise<number> {
  const paint = await page.waitForFunction(() => {
    const [entry] = performance.getEntriesByName('first-contentful-paint');
    return entry && performance.timeOrigin + entry.startTime;
  });
  return Number(await paint.jsonValue());
}

export async function bareStart(profile: string): Promise<number> {
  rmSync(join(profile, PORT_FILE), { force: true });
  const start = Date.now();
  const browser = spawn(
    findBrowser()!,
    [
      '--headless=new',
      '--remote-debugging-port=0',
      `--user-data-dir=${profile}`,
      '--no-first-run',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      'data:text/html,<p>1',
    ],
    { stdio: 'ignore' },
  );
  const windows = await joinBrowser(profile);
  const time = (await firstPaint(windows.pages()[0]!)) - start;
  browser.kill();
  await once(browser, 'exit');
  return time;
}

async function registerStart(folder: string): Promise<number> {
  const start = Date.now();
  const register = await startRegister({ folder });
  const time = (await firstPaint(register.page)) - start;
  await register.stop();
  return time;
}

/** How much longer the register takes to its first drawn page than the bare browser to a line of text. */
async function compareStarts(): Promise<number> {
  const { folder, stop } = await startRegister();
  await stop();
  const profile = mkdtempSync(join(tmpdir(), 'bare-'));
  await bareStart(profile);
  const times = { register: [] as number[], bare: [] as number[] };
  // In turn, each with a profile that has been used. Whatever else the machine does only ever slows a start.
  for (let round = 0; round < 5; round++) {
    times.register.push(await registerStart(folder));
    times.bare.push(await bareStart(profile));
  }
  rmSync(profile, { recursive: true, force: true });
  return Math.min(...times.register) / Math.min(...times.bare);
}

/** A call of the bus against the raw channel; in a process of its own, which runs like a production build. */
async function compareCalls(): Promise<{ oneByOne: number; atOnce: number }> {
  const script = join(import.meta.dirname, '../e2e/shell/measure-calls.ts');
  const { stdout } = await promisify(execFile)(process.execPath, ['--import', 'tsx', script]);
  return JSON.parse(stdout);
}

export default async function frame(): Promise<Figure[]> {
  const start = await compareStarts();
  const calls = await compareCalls();
  const unit = 'times';
  return [
    {
      name: 'start to the first drawn page, against the bare browser',
      measured: start,
      limit: LIMITS.frame.start,
      unit,
    },
    { name: 'a bus call, against the raw channel', measured: calls.oneByOne, limit: LIMITS.frame.call, unit },
    {
      name: 'a thousand bus calls at once, against the raw channel',
      measured: calls.atOnce,
      limit: LIMITS.frame.callsAtOnce,
      unit,
    },
  ];
}
