import { setTimeout as pause } from 'node:timers/promises';
import { type BrowserEnd, type BrowserOptions, removeLostLock, startBrowser } from './browser.ts';
import type { DevtoolsEvent, DevtoolsPipe, Params } from './devtools-pipe.ts';
import { ownWindows } from './own-windows.ts';
import { type PopupRoute, placePopup } from './popups.ts';
import { originOf, type PageOptions, type Pages, passOverGone, ShellWindow } from './window.ts';

export type ShellOptions = {
  browser: BrowserOptions;
  pages: Pages;
  /** For the first window, the only one that the shell opens by itself. */
  main: PageOptions;
  /** Decides on a window that a page of ours opens. */
  routePopup: (url: string) => PopupRoute | Promise<PopupRoute>;
};

/** How long a start waits for the browser of a register that has just ended. */
const PROFILE_WAIT = 10_000;

/** Starts the browser and gives its first window, which holds no page yet. */
export async function startShell(options: ShellOptions): Promise<{ shell: Shell; main: ShellWindow }> {
  const deadline = performance.now() + PROFILE_WAIT;
  for (let wait = 100; ; wait *= 2) {
    await removeLostLock(options.browser.profile);
    const shell = new Shell(options);
    const first = await Promise.race([shell.firstWindow, shell.ended]);
    if (first instanceof ShellWindow) return { shell, main: first };
    // A browser that finds its profile in use hands its page over to the other browser and ends content.
    if (first.exitCode !== 0 || performance.now() > deadline) {
      throw new Error(`The browser ${options.browser.path} has not started.\n${first.lastWords}`);
    }
    await pause(wait);
  }
}

/** A browser with its windows: those of our pages, and the foreign ones that they have opened. */
export class Shell {
  readonly firstWindow: Promise<ShellWindow>;
  readonly ended: Promise<BrowserEnd>;
  readonly #pipe: DevtoolsPipe;
  readonly #options: ShellOptions;
  readonly #windows = new Map<string, ShellWindow>();
  /** The last window that each page has asked for. */
  readonly #asked = new Map<ShellWindow, AskedWindow>();
  #tellFirst: ((window: ShellWindow) => void) | undefined;

  constructor(options: ShellOptions) {
    this.#options = options;
    this.firstWindow = new Promise((resolve) => {
      this.#tellFirst = resolve;
    });
    const { pipe, ended } = startBrowser(options.browser, (event) => this.#receive(event));
    this.#pipe = pipe;
    this.ended = ended.then((end) => {
      // A browser that dies says nothing of its windows.
      for (const [session, window] of this.#windows) this.#forget(window, session);
      return end;
    });
    this.#order('Target.setDiscoverTargets', { discover: true });
    this.#order('Browser.setPermission', {
      permission: { name: 'window-management' },
      setting: 'granted',
      origin: originOf(options.pages),
    });
    this.#order('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
  }

  /** The major version of the Chrome that the browser is made of; NaN for a browser that has ended. */
  async version(): Promise<number> {
    // "Chrome/120.0.6099.109"
    const found = await this.#pipe.send('Browser.getVersion').catch(passOverGone);
    return Number(/\d+/.exec(String(found?.product))?.[0]);
  }

  close(): Promise<BrowserEnd> {
    this.#order('Browser.close');
    return this.ended;
  }

  #receive({ method, params, sessionId }: DevtoolsEvent) {
    if (method === 'Target.attachedToTarget') {
      this.#attach(params as AttachedTarget).catch(passOverGone);
      return;
    }
    if (method === 'Target.detachedFromTarget') {
      this.#pipe.endSession(String(params.sessionId));
      for (const { popups } of this.#windows.values()) popups.delete(String(params.targetId));
    }
    const window = this.#windows.get(sessionId ?? String(params.sessionId)) ?? this.#byTarget(params as TargetEvent);
    if (!window) return;
    if (method === 'Page.windowOpen') this.#asked.set(window, params as AskedWindow);
    if (method === 'Target.detachedFromTarget') this.#forget(window, String(params.sessionId));
    window.receive(method, params);
  }

  async #attach({ sessionId, targetInfo }: AttachedTarget) {
    let isWelcome = false;
    try {
      isWelcome = await this.#admit(sessionId, targetInfo);
    } finally {
      if (!isWelcome) this.#order('Fetch.enable', {}, sessionId);
      // A window that waited on, or was closed while it waits, would hold its opener, whose process it shares, for good.
      await this.#pipe.send('Runtime.runIfWaitingForDebugger', {}, sessionId);
      if (!isWelcome) this.#order('Target.closeTarget', { targetId: targetInfo.targetId });
    }
  }

  /** Makes a new window ready, which waits meanwhile; false when it must not open. */
  async #admit(sessionId: string, { type, targetId, openerId, canAccessOpener }: TargetInfo): Promise<boolean> {
    if (type === 'page' && this.#tellFirst) {
      this.#tellFirst(this.#addWindow(sessionId, targetId, this.#options.main));
      this.#tellFirst = undefined;
      return true;
    }
    const opener = this.#byTarget({ targetId: openerId });
    const asked = opener && this.#asked.get(opener);
    // Not a page, or one that a foreign page has opened.
    if (type !== 'page' || !asked) return true;
    this.#asked.delete(opener);
    const { url, windowFeatures } = asked;
    const route = await this.#options.routePopup(url);
    if (route.action === 'deny') return false;
    const { options = {} } = route;
    if (opener.isOwn(url)) {
      this.#addWindow(sessionId, targetId, { channels: [], ...options }).expectPage();
    } else if (options.startScript) {
      this.#order('Page.enable', {}, sessionId);
      const script = { source: `window.opener = null;${options.startScript}`, worldName: 'register' };
      await this.#pipe.send('Page.addScriptToEvaluateOnNewDocument', script, sessionId);
    } else if (canAccessOpener) {
      // A foreign page gets a window that knows nothing of ours.
      this.#order('Target.createTarget', { url, newWindow: true });
      return false;
    }
    if (canAccessOpener) opener.popups.set(targetId, url);
    await placePopup(this.#pipe, targetId, windowFeatures, options);
    return true;
  }

  #addWindow(session: string, id: string, options: PageOptions) {
    const window = new ShellWindow(this.#pipe, session, id, this.#options.pages, options);
    this.#windows.set(session, window);
    ownWindows.add(window);
    return window;
  }

  #forget(window: ShellWindow, session: string) {
    this.#windows.delete(session);
    this.#asked.delete(window);
    ownWindows.delete(window);
  }

  #byTarget({ targetId, targetInfo }: TargetEvent) {
    const id = targetInfo?.targetId ?? targetId;
    return [...this.#windows.values()].find((window) => window.id === id);
  }

  #order(method: string, params?: Params, session?: string) {
    this.#pipe.send(method, params, session).catch(passOverGone);
  }
}

type TargetInfo = { targetId: string; type: string; openerId?: string; canAccessOpener?: boolean };
type TargetEvent = { targetId?: string; targetInfo?: TargetInfo };
type AttachedTarget = { sessionId: string; targetInfo: TargetInfo };
type AskedWindow = { url: string; windowFeatures: string[] };
