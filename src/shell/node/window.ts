import { EventEmitter } from 'node:events';
import { encode } from '../codec.ts';
import { lineSender, PIECE } from '../lines.ts';
import type { FromMain } from '../messages.ts';
import { type DevtoolsPipe, GoneError, type Params } from './devtools-pipe.ts';
import { OWN_ORIGIN, OWN_SCRIPTS_ONLY, readPageFile } from './page-files.ts';
import { answerRequests } from './requests.ts';

export type WindowEvents = {
  /** The page's process has ended, with the browser's word for the reason and its exit code. */
  gone: [reason: { status: string; errorCode: number }];
  loaded: [];
  loadFailed: [description: string];
  /** A line of the page's console: the browser's name of its kind, and the text. */
  console: [kind: string, text: string];
  closed: [];
};

export type Bounds = { left: number; top: number; width: number; height: number };

/** Where our pages come from: the folder of the built ones, or a development server. */
export type Pages = { folder: string } | { server: string };

export const originOf = (pages: Pages) => ('server' in pages ? pages.server : OWN_ORIGIN);

export type PageOptions = {
  /** Runs in every document of the window before the page's own first line. */
  startScript?: string;
  /** The bus channels that the window hears; it may ask for nothing then. Without them it hears and asks for all. */
  channels?: readonly string[];
};

/** A browser window that shows a page of ours. */
export class ShellWindow extends EventEmitter<WindowEvents> {
  readonly id: string;
  readonly mayRequest: boolean;
  title = '';
  /** The windows whose handle this page holds: their ids, and the addresses under which it has opened them. */
  readonly popups = new Map<string, string>();
  readonly #pipe: DevtoolsPipe;
  readonly #session: string;
  readonly #pages: Pages;
  readonly #origin: string;
  readonly #channels: readonly string[] | undefined;
  readonly #topics = new Map<string, (text: string) => void>();
  /** Our own page in the main frame: the only script context whose calls are served, and that gets answers. */
  #context: ScriptContext | undefined;
  /** The pieces of a long text whose end is on its way. */
  #begun = '';
  readonly #sendLine = lineSender((lines) => this.sendText('request', lines));
  /** The main process has ordered a navigation that the browser hasn't begun yet. */
  #isOrdered = false;
  /** Settles when the browser has taken all that the page's first line counts on. */
  readonly #prepared: Promise<unknown>;

  constructor(pipe: DevtoolsPipe, session: string, id: string, pages: Pages, options: PageOptions) {
    super();
    this.id = id;
    this.#pipe = pipe;
    this.#session = session;
    this.#pages = pages;
    this.#origin = originOf(pages);
    this.#channels = options.channels;
    this.mayRequest = !options.channels;
    this.onText('request', (text) => {
      const asking = this.#context;
      answerRequests(text, this, (message) => {
        // A page that has reloaded meanwhile knows nothing of the call.
        if (this.#context === asking) this.#sendLine(encode(message));
      });
    });
    if ('folder' in pages) {
      this.#order('Fetch.enable', { patterns: [{ urlPattern: `${OWN_ORIGIN}/*` }, { resourceType: 'Document' }] });
    }
    this.#order('Page.enable');
    this.#order('Runtime.enable');
    if (options.startScript) {
      this.#order('Page.addScriptToEvaluateOnNewDocument', { source: options.startScript });
    }
    this.#prepared = this.#ask('Runtime.addBinding', { name: 'shellSend' }).catch(passOverGone);
  }

  /** Loads a page of ours; a popup loads its own. */
  load(path: string) {
    this.#isOrdered = true;
    // A page's new process would otherwise begin without the channel or the start script.
    this.#prepared
      .then(() => this.#ask('Page.navigate', { url: `${this.#origin}/${path}` }))
      .then(({ errorText }) => errorText && this.emit('loadFailed', String(errorText)))
      .catch(passOverGone);
  }

  /** Lets the next page in, which the opener of this window has named. */
  expectPage() {
    this.#isOrdered = true;
  }

  isOwn(url: string) {
    return new URL(url).origin === this.#origin;
  }

  reload(options: { ignoreCache?: boolean } = {}) {
    this.#isOrdered = true;
    this.#order('Page.reload', options);
  }

  /** Has the focused field do what its own keys would: "copy", "paste", "undo" and the like. */
  edit(command: string) {
    this.#order('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }

  async toggleFullScreen() {
    const { windowState } = await this.bounds();
    await setWindowBounds(this.#pipe, this.id, {
      windowState: windowState === 'fullscreen' ? 'normal' : 'fullscreen',
    });
  }

  async openDevTools() {
    await this.#pipe.send('Target.openDevTools', { targetId: this.id });
  }

  /** Sends a one-way message to the page. */
  send(name: string, ...values: unknown[]) {
    if (this.#channels?.includes(name.slice(0, name.lastIndexOf(':'))) === false) return;
    this.#sendLine(encode(['event', name, values] satisfies FromMain));
  }

  /** Takes the texts that the page sends under this topic. */
  onText(topic: string, listener: (text: string) => void) {
    this.#topics.set(topic, listener);
  }

  /** Hands a text to the page's listener of this topic. */
  sendText(topic: string, text: string) {
    if (!this.#context) return;
    const { uniqueId: uniqueContextId } = this.#context;
    // Long texts reach the page in half the time that they take as arguments of a call.
    const run = (expression: string) => this.#order('Runtime.evaluate', { expression, uniqueContextId, silent: true });
    let start = 0;
    // A page that has only begun to load gets the whole text or nothing of it.
    for (; text.length - start > PIECE; start += PIECE) {
      run(`void (globalThis.shellBegun = (globalThis.shellBegun ?? '') + ${quote(text.slice(start, start + PIECE))})`);
    }
    const whole = start > 0 ? `globalThis.shellBegun + ${quote(text.slice(start))}` : quote(text);
    run(`{ const text = ${whole}; globalThis.shellBegun = ''; globalThis.shellReceive?.(${quote(topic)}, text); }`);
  }

  /** Runs a function in the page and gives its answer. */
  async call(functionDeclaration: string, ...values: unknown[]): Promise<unknown> {
    if (!this.#context) throw new GoneError('The window shows no page');
    const { result, exceptionDetails } = (await this.#ask('Runtime.callFunctionOn', {
      functionDeclaration,
      arguments: values.map((value) => ({ value })),
      // The plain number of a context comes again after a navigation.
      uniqueContextId: this.#context.uniqueId,
      silent: true,
      awaitPromise: true,
      returnByValue: true,
    })) as { result: RemoteValue; exceptionDetails?: Exception };
    if (exceptionDetails) throw new Error(exceptionText(exceptionDetails));
    return result.value;
  }

  async bounds(): Promise<Bounds & { windowState: string }> {
    const { bounds } = await this.#pipe.send('Browser.getWindowForTarget', { targetId: this.id });
    return bounds as Bounds & { windowState: string };
  }

  /** Brings the window in front of the others. */
  async show() {
    const { windowState } = await this.bounds();
    if (windowState === 'minimized') await setWindowBounds(this.#pipe, this.id, { windowState: 'normal' });
    await this.#pipe.send('Target.activateTarget', { targetId: this.id });
  }

  close() {
    this.#closeTarget(this.id);
  }

  /** Closes what this page has opened under the address: a page that can't reach back is out of reach itself. */
  closePopup(address: string) {
    for (const [id, opened] of this.popups) if (opened === address) this.#closeTarget(id);
  }

  async showPopup(address: string) {
    for (const [targetId, opened] of this.popups) {
      if (opened === address) await this.#pipe.send('Target.activateTarget', { targetId });
    }
  }

  /** Called by the shell for what the browser tells of this window. */
  receive(method: string, params: Params) {
    this.#reactions[method]?.(params as never);
  }

  readonly #reactions: Record<string, (params: never) => void> = {
    'Runtime.bindingCalled': ({ payload, executionContextId }: { payload: string; executionContextId: number }) => {
      if (executionContextId !== this.#context?.id) return;
      const gap = payload.indexOf(' ');
      const topic = payload.slice(0, gap);
      const text = this.#begun + payload.slice(gap + 1);
      this.#begun = topic === '+' ? text : '';
      this.#topics.get(topic)?.(text);
    },
    'Runtime.executionContextCreated': ({ context }: { context: ScriptContext }) => {
      const { isDefault, frameId } = context.auxData;
      if (isDefault && frameId === this.id && context.origin === this.#origin) this.#context = context;
    },
    'Runtime.executionContextDestroyed': ({ executionContextId }: { executionContextId: number }) => {
      if (executionContextId === this.#context?.id) this.#leave();
    },
    'Runtime.executionContextsCleared': () => this.#leave(),
    'Runtime.consoleAPICalled': ({ type, args }: { type: string; args: RemoteValue[] }) => {
      this.emit('console', type, args.map(({ value, description }) => description ?? String(value)).join(' '));
      // The browser keeps every object that was ever printed, until it is told that nobody looks at it.
      if (args.some(({ objectId }) => objectId)) this.#order('Runtime.releaseObjectGroup', { objectGroup: 'console' });
    },
    'Runtime.exceptionThrown': ({ exceptionDetails }: { exceptionDetails: Exception }) => {
      this.emit('console', 'error', exceptionText(exceptionDetails));
    },
    'Page.domContentEventFired': () => {
      // A development server answers the page itself.
      if ('folder' in this.#pages || !this.#context) return;
      this.call('function () { return document.title; }').then((title) => {
        this.title = String(title);
      }, passOverGone);
    },
    'Page.loadEventFired': () => {
      if (!this.#context) return;
      // The way back leads to the empty page of the start, which no request asks for.
      this.#order('Page.resetNavigationHistory');
      this.emit('loaded');
    },
    'Target.targetCrashed': ({ status, errorCode }: { status: string; errorCode: number }) => {
      this.#leave();
      this.emit('gone', { status, errorCode });
    },
    'Target.detachedFromTarget': () => {
      this.#leave();
      this.emit('closed');
    },
    'Fetch.requestPaused': (request: PausedRequest) => {
      this.#answerPage(request).catch(passOverGone);
    },
  };

  async #answerPage({ requestId, request: { url }, resourceType, frameId }: PausedRequest) {
    const isOwn = url.startsWith(`${OWN_ORIGIN}/`);
    if (resourceType === 'Document' && frameId === this.id) {
      const isOrdered = this.#isOrdered && isOwn;
      this.#isOrdered = false;
      // "No content" leaves the page as it stands: no key, link or dropped file takes an open receipt away.
      if (!isOrdered) return this.#ask('Fetch.fulfillRequest', { requestId, responseCode: 204 });
    }
    if (!isOwn || !('folder' in this.#pages)) return this.#ask('Fetch.continueRequest', { requestId });
    const { status, type, body } = await readPageFile(this.#pages.folder, url);
    // The browser tells a title only after the page has begun to run, and a bus may look for the window by then.
    if (resourceType === 'Document' && frameId === this.id) this.title = titleOf(body.toString());
    return this.#ask('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: [
        { name: 'content-type', value: type },
        { name: 'content-security-policy', value: OWN_SCRIPTS_ONLY },
      ],
      body: body.toString('base64'),
    });
  }

  #closeTarget(targetId: string) {
    this.#pipe.send('Target.closeTarget', { targetId }).catch(passOverGone);
  }

  #leave() {
    if (!this.#context) return;
    this.#context = undefined;
    this.#begun = '';
    // With the page that holds their handles goes the last one who could close them.
    for (const id of this.popups.keys()) this.#closeTarget(id);
  }

  #ask(method: string, params?: Params) {
    return this.#pipe.send(method, params, this.#session);
  }

  #order(method: string, params?: Params) {
    this.#ask(method, params).catch(passOverGone);
  }
}

/** An order to a window that is gone has nobody left to mind it; any other failure is a fault of ours. */
export function passOverGone(failure: unknown) {
  if (!(failure instanceof GoneError)) throw failure;
}

export async function setWindowBounds(
  pipe: DevtoolsPipe,
  targetId: string,
  bounds: Partial<Bounds> & { windowState?: 'normal' | 'fullscreen' },
) {
  const { windowId } = await pipe.send('Browser.getWindowForTarget', { targetId });
  await pipe.send('Browser.setWindowBounds', { windowId, bounds });
}

const quote = (text: string) => JSON.stringify(text);

const titleOf = (html: string) => /<title>([^<]*)/.exec(html)?.[1] ?? '';

const exceptionText = ({ text, exception }: Exception) => `${text} ${exception?.description ?? exception?.value ?? ''}`;

type ScriptContext = {
  id: number;
  uniqueId: string;
  origin: string;
  auxData: { isDefault: boolean; frameId: string };
};
type RemoteValue = { value?: unknown; description?: string; objectId?: string };
type Exception = { text: string; exception?: RemoteValue };
type PausedRequest = { requestId: string; request: { url: string }; resourceType: string; frameId: string };
