import { FETCH, GIVE_UP, type WebAnswer, type WebRequest } from '../http.ts';
import { request } from './requests.ts';

/** A request as it leaves the page; `headers` may also hold the names that a browser keeps to itself, such as "Connection". */
export type PageRequest = Pick<Request, 'url' | 'method' | 'headers' | 'signal'> &
  Pick<WebRequest, 'body' | 'certificate'>;
export type Send = (request: PageRequest) => Promise<Response>;

const WITHOUT_BODY = [204, 205, 304];
let lastId = 0;

/**
 * The browser's `fetch`, sent by the main process: without cross-origin limits, and over plain HTTP to devices of the
 * shop. A server out of reach gives a `TypeError` "Failed to fetch" that knows why (`Unreachable`). A signal that gives up
 * gives its own reason, so `AbortSignal.timeout(…)` is the time limit and "TimeoutError" its failure.
 */
export async function shellFetch(
  input: string | URL | Request,
  init?: RequestInit & Pick<WebRequest, 'certificate'>,
): Promise<Response> {
  const asked = new Request(input, init);
  const { url, method, signal } = asked;
  const body = asked.body && new Uint8Array(await asked.arrayBuffer());
  signal.throwIfAborted();
  const headers = new Headers(asked.headers);
  for (const [name, value] of new Headers(init?.headers)) headers.set(name, value);
  const givenUp = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
  });
  return Promise.race([send({ url, method, headers, signal, body, certificate: init?.certificate }), givenUp]);
}

const sendByShell: Send = async ({ headers, signal, ...rest }) => {
  const id = ++lastId;
  const giveUp = () => void request(GIVE_UP, id).catch(reportError);
  signal.addEventListener('abort', giveUp);
  const asked = request(FETCH, { ...rest, id, headers: [...headers] } satisfies WebRequest);
  // A time limit runs out after the answer too.
  const answer = (await asked.finally(() => signal.removeEventListener('abort', giveUp))) as WebAnswer;
  if (answer.kind === 'unreachable') {
    const { code, isUnsent, fingerprint } = answer;
    throw Object.assign(new TypeError('Failed to fetch'), { code, isUnsent, fingerprint });
  }
  const { status, statusText, isPacked } = answer;
  const received = isPacked
    ? new Blob([answer.body]).stream().pipeThrough(new DecompressionStream('deflate-raw'))
    : answer.body;
  return new Response(WITHOUT_BODY.includes(status) ? null : received, {
    status,
    statusText,
    headers: answer.headers,
  });
};
let send = sendByShell;

/** Puts a layer under every request of this page; answers how to take it away. */
export function layUnderRequests(layer: (request: PageRequest, next: Send) => Promise<Response>) {
  send = (request) => layer(request, sendByShell);
  return () => {
    send = sendByShell;
  };
}
