import { EventEmitter } from 'node:events';
import { encode } from '../codec.ts';
import type { FromMain } from '../messages.ts';
import { type DevtoolsEvent, type DevtoolsPipe, GoneError, type Params } from './devtools-pipe.ts';
import { OWN_ORIGIN, readPageFile } from './page-source.ts';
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

export type PageOptions = {
  /** The folder of the built pages, or the address of a development server. */
  pages: { folder: string } | { server: string };
  /** Runs in every document of the window before the page's own first line. */
  startScript?: string;
  /** The bus channels that the window hears; it asks for nothing then. Without them it hears and asks for all. */
  channels?: readonly string[];
};

/** Runs in the page: hands a text to the page's end of the channel. */
const RECEIVE = 'function (topic, text) { globalThis.shellReceive?.(topic, text); }';

/** A browser window that shows a page of ours. */
export class ShellWindow extends EventEmitter<WindowEvents> {
  readonly id: string;
  readonly mayRequest: boolean;
  title = '';
  readonly #pipe: DevtoolsPipe;
  readonly #session: string;
  readonly #pages: PageOptions['pages'];
  readonly #origin: string;
  readonly #channels: readonly string[] | undefined;
  readonly #topics = new Map<string, (text: string) => void>();
  /** The script context of our own page in the main frame: the only one whose calls are served, and that gets answers. */
  #context: number | undefined;
  #outgoing: string[] = [];
  /** The main process has ordered a navigation that the browser hasn't begun yet. */
  #isOrdered = false;

  constructor(pipe: DevtoolsPipe, session: string, id: string, { pages, startScript, channels }: PageOptions) {
    super();
    this.id = id;
    this.#pipe = pipe;
    this.#session = session;
    this.#pages = pages;
    this.#channels = channels;
    this.mayRequest = !channels;
    this.#origin = 'server' in pages ? pages.server : OWN_ORIGIN;
    this.onText('request', (text) => {
      const asking = this.#context;
      answerRequests(text, this, (message) => {
        // A page that has reloaded meanwhile knows nothing of the call.
        if (this.#context === asking) this.#post(message);
      });
    });
    this.#order('Page.enable');
    this.#order('Runtime.enable');
    this.#order('Runtime.addBinding', { name: 'shellSend' });
    if (startScript) this.#order('Page.addScriptToEvaluateOnNewDocument', { source: startScript });
    if ('folder' in pages) {
      this.#order('Fetch.enable', { patterns: [{ urlPattern: `${OWN_ORIGIN}/*` }, { resourceType: 'Document' }] });
    }
  }

  async load(path: string) {
    this.#isOrdered = true;
    const { errorText } = await this.#ask('Page.navigate', { url: `${this.#origin}/${path}` });
    if (errorText) this.emit('loadFailed', String(errorText));
  }

  reload() {
    this.#isOrdered = true;
    this.#order('Page.reload');
  }

  /** Sends a one-way message to the page. */
  send(name: string, ...values: unknown[]) {
    if (this.#channels?.includes(name.split(':')[0]!) === false) return;
    this.#post(['event', name, values]);
  }

  /** Takes the texts that the page sends under this topic. */
  onText(topic: string, listener: (text: string) => void) {
    this.#topics.set(topic, listener);
  }

  /** Hands a text to the page's listener of this topic. */
  sendText(topic: string, text: string) {
    if (this.#context === undefined) return;
    this.#order('Runtime.callFunctionOn', {
      functionDeclaration: RECEIVE,
      arguments: [{ value: topic }, { value: text }],
      executionContextId: this.#context,
      silent: true,
    });
  }

  /** Called by the shell for what the browser tells of this window. */
  receive({ method, params }: DevtoolsEvent) {
    this.#reactions[method]?.(params as never);
  }

  readonly #reactions: Record<string, (params: never) => void> = {
    'Runtime.bindingCalled': ({ payload, executionContextId }: { payload: string; executionContextId: number }) => {
      if (executionContextId !== this.#context) return;
      const gap = payload.indexOf(' ');
      this.#topics.get(payload.slice(0, gap))?.(payload.slice(gap + 1));
    },
    'Runtime.executionContextCreated': ({ context }: { context: ScriptContext }) => {
      const { isDefault, frameId } = context.auxData;
      if (isDefault && frameId === this.id && context.origin === this.#origin) this.#context = context.id;
    },
    'Runtime.executionContextDestroyed': ({ executionContextId }: { executionContextId: number }) => {
      if (executionContextId === this.#context) this.#context = undefined;
    },
    'Runtime.executionContextsCleared': () => {
      this.#context = undefined;
    },
    'Runtime.consoleAPICalled': ({ type, args }: { type: string; args: RemoteValue[] }) => {
      this.emit('console', type, args.map(({ value, description }) => description ?? String(value)).join(' '));
      // The browser keeps every object that was ever printed, until it is told that nobody looks at it.
      if (args.some(({ objectId }) => objectId)) this.#order('Runtime.releaseObjectGroup', { objectGroup: 'console' });
    },
    'Runtime.exceptionThrown': ({ exceptionDetails: { text, exception } }: { exceptionDetails: Exception }) => {
      this.emit('console', 'error', `${text} ${exception?.description ?? exception?.value ?? ''}`);
    },
    'Page.loadEventFired': () => {
      if (this.#context !== undefined) this.emit('loaded');
    },
    'Inspector.targetCrashed': () => {
      this.#context = undefined;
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
    return this.#ask('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: [{ name: 'content-type', value: type }],
      body: body.toString('base64'),
    });
  }

  #post(message: FromMain) {
    if (this.#outgoing.push(encode(message)) > 1) return;
    queueMicrotask(() => {
      const lines = this.#outgoing;
      this.#outgoing = [];
      this.sendText('request', lines.join('\n'));
    });
  }

  #ask(method: string, params?: Params) {
    return this.#pipe.send(method, params, this.#session);
  }

  #order(method: string, params?: Params) {
    this.#ask(method, params).catch(passOverGone);
  }
}

/** An order to a window that is gone has nobody left to mind it; any other failure is a fault of ours. */
function passOverGone(failure: unknown) {
  if (!(failure instanceof GoneError)) throw failure;
}

type ScriptContext = { id: number; origin: string; auxData: { isDefault: boolean; frameId: string } };
type RemoteValue = { value?: unknown; description?: string; objectId?: string };
type Exception = { text: string; exception?: RemoteValue };
type PausedRequest = { requestId: string; request: { url: string }; resourceType: string; frameId: string };
