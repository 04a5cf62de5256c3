import { execFile, spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

type Message = { title: string; text: string };
type Program = [path: string, ...args: string[]];

/** The last word has the system itself show it: the first window of a program that was started hidden is hidden, too. */
const SHOW_ON_WINDOWS = `Add-Type -AssemblyName System.Windows.Forms
[Windows.Forms.MessageBox]::Show($env:MESSAGE, $env:TITLE, 'OK', 'Error', 'Button1', 'DefaultDesktopOnly')`;
const SHOW_ON_MAC = ['on run argv', 'display alert (item 1 of argv) message (item 2 of argv)', 'end run'];

/** What shows a message on Linux and macOS, the best first. */
function programsFor({ title, text }: Message): Program[] {
  if (process.platform === 'darwin') {
    return [['osascript', ...SHOW_ON_MAC.flatMap((line) => ['-e', line]), title, text]];
  }
  return [
    ['zenity', '--error', '--no-markup', `--title=${title}`, `--text=${text}`],
    ['kdialog', '--title', title, '--error', text],
  ];
}

const pageOf = (title: string, text: string) =>
  `<title>${title}</title><p style="font:20px sans-serif;white-space:pre-line">${text.replaceAll('<', '&lt;')}`;

/** A window of its own: the browser may have failed over the application's profile. */
const inBrowser = (browser: string, { title, text }: Message): Program => [
  browser,
  `--app=data:text/html;charset=utf-8,${encodeURIComponent(pageOf(title, text))}`,
  `--user-data-dir=${mkdtempSync(join(tmpdir(), 'message-'))}`,
  '--no-first-run',
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
];

const isStarted = ([path, ...args]: Program) =>
  new Promise<boolean>((resolve) => {
    const child = spawn(path, args, { detached: true, stdio: 'ignore' });
    child.once('error', () => resolve(false));
    child.once('spawn', () => resolve(true));
    child.unref();
  });

/**
 * Answers whether somebody has read the message and closed it. PowerShell ends without a word where it has no console,
 * and one of this process ends with it: so nobody goes before.
 */
const isReadOnWindows = ({ title, text }: Message) =>
  promisify(execFile)('powershell', ['-NoProfile', '-Command', SHOW_ON_WINDOWS], {
    windowsHide: true,
    env: { ...process.env, TITLE: title, MESSAGE: text },
  }).then(
    () => true,
    () => false,
  );

/** Shows a message by the system's own means, or else by the browser, where it stays when this process ends. */
export async function showSystemMessage(message: Message, browser?: string): Promise<void> {
  if (process.platform === 'win32') {
    if (await isReadOnWindows(message)) return;
  } else {
    for (const program of programsFor(message)) if (await isStarted(program)) return;
  }
  if (browser) await isStarted(inBrowser(browser, message));
}
