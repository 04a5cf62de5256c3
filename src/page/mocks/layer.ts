import { layUnderRequests, type PageRequest, type Send } from '#shell/page/fetch.ts';
import { isOnRoute, type Method, type Route, routeOf } from './routes.ts';

export interface MockRequest {
  /** With its query. */
  url: string;
  headers: Headers;
  body: Uint8Array | string | null;
  /** The body, parsed. */
  json(): unknown;
}

/** What the page gets. A handler changes it in place. */
interface MockResponse {
  status: number;
  /** Sent as JSON; nothing for an empty answer. */
  body: unknown;
}

/** Fails the request by failing itself. */
export type Handler = (request: MockRequest, response: MockResponse) => unknown;

interface Rule {
  route: Route;
  handler: Handler;
  once: boolean;
}

const textOf = (body: PageRequest['body']) => new TextDecoder().decode(body ?? new Uint8Array());

const toMockRequest = ({ url, headers, body }: PageRequest): MockRequest => ({
  url,
  headers,
  body,
  json: () => JSON.parse(textOf(body)),
});

/** What is no JSON, such as a gateway's page, counts as empty. */
const toMockResponse = async (response: Response): Promise<MockResponse> => ({
  status: response.status,
  body: await response.json().catch(() => undefined),
});

const toResponse = ({ status, body }: MockResponse, headers?: Headers) =>
  new Response(body === undefined ? null : JSON.stringify(body), { status, headers });

/** Stands under every request of the page: answers it, or changes the answer that it gets. */
export class RequestLayer {
  readonly root: string;
  readonly #answers: Rule[] = [];
  readonly #rewrites: Rule[] = [];
  #remove: (() => void) | undefined;

  /** `root`: the base address of the service's API. */
  constructor(root: string) {
    this.root = root;
  }

  /** Changes the answer of each such request, or of the next one, wherever that answer comes from. */
  beforeResponse(method: Method, url: string, handler: Handler, once = false) {
    return this.#add(this.#rewrites, { route: routeOf(method, url), handler, once });
  }

  /** Answers each such request, or the next one, in place of whoever it is meant for. */
  intercept(method: Method, url: string, handler: Handler, once = false) {
    return this.#add(this.#answers, { route: routeOf(method, url), handler, once });
  }

  /** The same on any host. */
  interceptPath(method: Method, path: string, handler: Handler, once = false) {
    return this.#add(this.#answers, { route: { method, path }, handler, once });
  }

  protected get isStarted() {
    return this.#remove !== undefined;
  }

  /** `source` gives the answer of whatever isn't answered here. */
  protected start(source: (request: PageRequest, next: Send) => Promise<Response>) {
    this.#remove = layUnderRequests((request, next) => this.#answer(request, () => source(request, next)));
  }

  protected end() {
    this.#remove?.();
  }

  #add(rules: Rule[], rule: Rule) {
    if (!this.isStarted) throw new Error('The recorder is not defined: call init first');
    rules.push(rule);
    return () => void take(rules, (other) => other === rule);
  }

  async #answer(request: PageRequest, ask: () => Promise<Response>): Promise<Response> {
    const told = toMockRequest(request);
    const answers = this.#handlersOf(this.#answers, request);
    const rewrites = this.#handlersOf(this.#rewrites, request);
    const given: MockResponse = { status: 200, body: undefined };
    for (const handler of answers) await handler(told, given);
    const response = answers.length > 0 ? toResponse(given) : await ask();
    if (rewrites.length === 0) return response;
    const changed = await toMockResponse(response);
    for (const handler of rewrites) await handler(told, changed);
    return toResponse(changed, response.headers);
  }

  #handlersOf(rules: Rule[], request: PageRequest): Handler[] {
    const found = rules.filter(({ route }) => isOnRoute(route, request));
    take(rules, (rule) => rule.once && found.includes(rule));
    return found.map(({ handler }) => handler);
  }
}

function take(rules: Rule[], isTaken: (rule: Rule) => boolean) {
  rules.splice(0, rules.length, ...rules.filter((rule) => !isTaken(rule)));
}

/** The layer of a page that runs behind the development proxy. */
export class ServiceWorkerMocks extends RequestLayer {
  async init() {
    if (!this.isStarted) this.start((request, next) => next(request));
  }

  async stop() {
    this.end();
  }
}
