import { FETCH, GIVE_UP, type WebAnswer, type WebRequest } from '../http.ts';
import { request } from './requests.ts';

const WITHOUT_BODY = [204, 205, 304];
let lastId = 0;

/**
 * The browser's `fetch`, sent by the main process: without cross-origin limits, and over plain HTTP to devices of the
 * shop. A server out of reach gives a `TypeError` "Failed to fetch" that knows why (`Unreachable`). A signal that gives up
 * gives its own reason, so `AbortSignal.timeout(…)` is the time limit and "TimeoutError" its failure.
 */
export async function shellFetch(input: string | URL | Request, init?: RequestInit): Promise<Response> {
  const asked = new Request(input, init);
  const { url, method, headers, signal } = asked;
  const body = asked.body && new Uint8Array(await asked.arrayBuffer());
  signal.throwIfAborted();
  // A browser keeps some names to itself, such as "Connection": the main process sends them as they were given.
  const allHeaders = new Headers(headers);
  for (const [name, value] of new Headers(init?.headers)) allHeaders.set(name, value);
  const id = ++lastId;
  const givenUp = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => {
      reject(signal.reason);
      request(GIVE_UP, id).catch(reportError);
    });
  });
  const sent = request(FETCH, { id, url, method, headers: [...allHeaders], body } satisfies WebRequest);
  const answer = (await Promise.race([sent, givenUp])) as WebAnswer;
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
}
