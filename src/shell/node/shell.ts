import { spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { type DevtoolsEvent, DevtoolsPipe } from './devtools-pipe.ts';
import { type PageOptions, ShellWindow } from './window.ts';

export type ShellOptions = PageOptions & {
  /** The browser's program. */
  browser: string;
  /** Where the browser keeps what our pages store. */
  profile: string;
  isHeadless: boolean;
  /** Further arguments of the browser. */
  args?: readonly string[];
};

const BROWSER_ARGS = [
  '--remote-debugging-pipe',
  // An app window has no address bar; the first page loads into it once the channel stands.
  '--app=data:text/html,',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-extensions',
  '--disable-features=Translate',
  '--disable-popup-blocking',
  '--password-store=basic',
  // The page goes on with sales, timers and devices while another window covers it.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

/** Starts the browser and gives its first window, not yet loaded. */
export async function startShell(options: ShellOptions) {
  const child = spawn(
    options.browser,
    [
      ...BROWSER_ARGS,
      `--user-data-dir=${options.profile}`,
      ...(options.isHeadless ? ['--headless=new'] : []),
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      ...(options.args ?? []),
    ],
    { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] },
  );
  const windows = new Map<string, ShellWindow>();
  return new Promise<ShellWindow>((resolve, reject) => {
    child.on('error', reject);
    const pipe = new DevtoolsPipe(child.stdio[4] as Readable, child.stdio[3] as Writable, (event: DevtoolsEvent) => {
      if (event.sessionId) return windows.get(event.sessionId)?.receive(event);
      if (event.method === 'Target.attachedToTarget') {
        const { sessionId, targetInfo } = event.params as {
          sessionId: string;
          targetInfo: { targetId: string; type: string };
        };
        if (targetInfo.type !== 'page') return;
        const window = new ShellWindow(pipe, sessionId, targetInfo.targetId, options);
        windows.set(sessionId, window);
        resolve(window);
      }
    });
    pipe.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }).catch(reject);
  });
}
