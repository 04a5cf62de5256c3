import { execFile, spawn } from 'node:child_process';
import { readlink, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { promisify } from 'node:util';
import { type DevtoolsEvent, DevtoolsPipe } from './devtools-pipe.ts';

export type BrowserOptions = {
  /** The browser's program. */
  path: string;
  /** Where the browser keeps what our pages store. One browser at a time. */
  profile: string;
  isHeadless: boolean;
  /** Further arguments. */
  args?: readonly string[];
  /** Ends it at once. */
  signal?: AbortSignal;
};

// An app window has no address bar; our first page loads into it once the channel stands.
const START_ADDRESS = 'data:text/html,';

const ARGS = [
  '--remote-debugging-pipe',
  `--app=${START_ADDRESS}`,
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-extensions',
  // The one page needs no second process in reserve.
  '--disable-features=Translate,SpareRendererForSitePerProcess',
  // Our pages load by the main process: the browser's own network has little to do, and needs no process to itself.
  '--enable-features=NetworkServiceInProcess2',
  '--disable-popup-blocking',
  // Started by an administrator of Windows, it would start itself anew without them, and without our channel.
  '--do-not-de-elevate',
  // What our pages keep is on the disk within a second. By itself the browser takes up to minutes, and a power cut takes it.
  '--enable-aggressive-domstorage-flushing',
  '--overscroll-history-navigation=0',
  '--password-store=basic',
];

export type BrowserEnd = { exitCode: number | null; lastWords: string };

export type Browser = {
  pipe: DevtoolsPipe;
  ended: Promise<BrowserEnd>;
};

/**
 * Takes away the lock of a browser that a power cut has ended. Under another name of this computer the next browser would
 * take it for another computer's, and never start. Whoever calls this has the folder around the profile for himself.
 */
export async function removeLostLock(profile: string) {
  const lock = join(profile, 'SingletonLock');
  // "computer-4242"; Windows takes its locks away by itself.
  const owner = await readlink(lock).catch(() => undefined);
  const [id] = owner?.match(/\d+$/) ?? [];
  if (!id) return;
  try {
    const { stdout } = await promisify(execFile)('ps', ['-ww', '-o', 'args=', '-p', id]);
    // One that is still ending makes room by itself.
    if (stdout.includes(profile)) return;
  } catch (failure) {
    // It ends with 1 where no such process runs.
    if ((failure as { code?: unknown }).code !== 1) return;
  }
  await rm(lock, { force: true });
}

/** Starts a browser that obeys this process and ends with it. */
export function startBrowser(options: BrowserOptions, onEvent: (event: DevtoolsEvent) => void): Browser {
  const child = spawn(
    options.path,
    [
      ...ARGS,
      `--user-data-dir=${options.profile}`,
      ...(options.isHeadless ? ['--headless=new'] : []),
      // The browser's own sandbox refuses to run for root; the second switch hides its warning.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      ...(options.args ?? []),
    ],
    { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'], signal: options.signal },
  );
  const [, , words, input, output] = child.stdio as [null, null, Readable, Writable, Readable];
  let lastWords = '';
  words.on('data', (text) => {
    lastWords = (lastWords + text).slice(-2000);
  });
  const ended = new Promise<BrowserEnd>((resolve) => {
    child.on('error', ({ message }) => resolve({ exitCode: null, lastWords: message }));
    child.on('close', (exitCode) => resolve({ exitCode, lastWords }));
  });
  return { pipe: new DevtoolsPipe(output, input, onEvent), ended };
}
