/*
 * Turns the page's requests and their responses into an HTTP Archive and plays such an archive
 * back. The recorder sends a request on and stores the exchange, toArchive wraps the stored
 * entries, and the player finds its answers by method and masked URL. URLs are masked while
 * recording, so the player has to mask an incoming URL the same way or it would find no match.
 */
import { isSecretName, maskSecrets } from '#shared/logger/mask.ts';
import { build } from '#shared/run/build.ts';
import type { PageRequest } from '#shell/page/fetch.ts';

type Field = { name: string; value: string };

/** One exchange, as an HTTP Archive writes it down. */
type Entry = Awaited<ReturnType<typeof toEntry>>;
export type Archive = { log: { version: string; creator: { name: string; version: string }; entries: Entry[] } };

const plain = (text: string) => maskSecrets(text) as string;
/** Whoever plays a sign-in back needs some token, not the real one. */
const withoutTokens = (text: string) =>
  text.replace(/("\w*(?:token|password|secret|auth)"\s*:\s*)"(?:[^"\\]|\\.)+"/gi, '$1"***"');

const fieldsOf = (fields: Iterable<[string, string]>): Field[] =>
  [...fields].map(([name, value]) => ({ name, value: isSecretName(name) ? '***' : value }));

/**
 * Decoding is fatal so that bytes which aren't UTF-8 throw and are kept as base64. A PNG, for
 * example, begins with 0x89, which can't start a UTF-8 character; without fatal it would turn into
 * a replacement sign and bytesOf couldn't restore it.
 */
function textOf(bytes: Uint8Array): { text: string; encoding?: string } {
  try {
    return { text: withoutTokens(new TextDecoder('utf-8', { fatal: true }).decode(bytes)) };
  } catch {
    return { text: btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')), encoding: 'base64' };
  }
}

/**
 * Reverses textOf: atob gives one character for each byte, and its code is that byte. Text whose
 * tokens were masked comes back masked, so its length may differ from the recorded size.
 */
const bytesOf = ({ text, encoding }: { text: string; encoding?: string }) =>
  encoding ? Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0)) : new TextEncoder().encode(text);

async function toEntry({ url, method, headers, body }: PageRequest, response: Response, start: Date) {
  const bytes = new Uint8Array(await response.arrayBuffer());
  // Measured after the body has been read, so it covers the download too. The timings below put
  // all of it under wait.
  const time = Date.now() - start.getTime();
  const common = { httpVersion: 'HTTP/1.1', cookies: [], headersSize: -1 };
  return {
    startedDateTime: start.toISOString(),
    time,
    request: {
      ...common,
      method,
      url: plain(url),
      headers: fieldsOf(headers),
      queryString: fieldsOf(new URL(url).searchParams),
      bodySize: body?.length ?? 0,
      ...(body && {
        postData: { mimeType: headers.get('content-type') ?? '', text: plain(new TextDecoder().decode(body)) },
      }),
    },
    response: {
      ...common,
      status: response.status,
      statusText: response.statusText,
      headers: fieldsOf(response.headers),
      content: { size: bytes.length, mimeType: response.headers.get('content-type') ?? '', ...textOf(bytes) },
      redirectURL: '',
      bodySize: bytes.length,
    },
    cache: {},
    timings: { send: 0, wait: time, receive: 0 },
  };
}

export const toArchive = (entries: Entry[]): Archive => ({
  log: { version: '1.2', creator: { name: 'register', version: build.VERSION }, entries },
});

/** Sends requests on and keeps the answers, refusals too: a driver may put something else in their place. */
export function createRecorder() {
  const entries: Entry[] = [];
  return {
    entries,
    async send(request: PageRequest, next: (request: PageRequest) => Promise<Response>) {
      const start = new Date();
      const response = await next(request);
      // Reading uses up a body, so the record takes a clone and the caller gets the untouched
      // response. Because of the await, the caller receives it only after the whole body has
      // arrived. If next rejects, nothing is recorded.
      entries.push(await toEntry(request, response.clone(), start));
      return response;
    },
  };
}

/** Answers equal requests in the order in which they were recorded, and whoever asks more often by the last answer. */
export function createPlayer({ log: { entries } }: Archive) {
  const left = new Map<string, Entry[]>();
  const keyOf = (method: string, url: string) => `${method} ${plain(url)}`;
  for (const entry of entries) {
    const key = keyOf(entry.request.method, entry.request.url);
    left.set(key, [...(left.get(key) ?? []), entry]);
  }
  return ({ method, url }: PageRequest): Response => {
    const key = keyOf(method, url);
    const same = left.get(key);
    if (!same) throw new Error(`The recording has no answer to ${key}`);
    // With A and B recorded for one key, the first request takes A off the list, and the second
    // and all later ones get B. The last entry is never removed, so the list can't become empty.
    const { response } = same.length > 1 ? same.shift()! : same[0]!;
    const headers = response.headers.map(({ name, value }): [string, string] => [name, value]);
    const { status, statusText, content } = response;
    // An empty body is passed as null, because Response throws for a status such as 204 or 304
    // when it is given any body, even one of no bytes.
    return new Response(content.size > 0 ? bytesOf(content) : null, { status, statusText, headers });
  };
}
