import type { TLSSocket } from 'node:tls';
import { Agent, buildConnector, fetch } from 'undici';
import { FETCH, GIVE_UP, type WebAnswer, type WebRequest } from '../http.ts';
import { serveRequest } from './requests.ts';
import type { ShellWindow } from './window.ts';

export type WebOptions = {
  /** Whether a certificate that no known authority has signed is the right one, by its SHA-256 fingerprint "AB:CD:…". */
  isTrusted: (fingerprint: string) => boolean;
  /** Added to every request. */
  headers?: Record<string, string>;
};

const LOOPBACK = /^(127\.|::1$|::ffff:127\.)/;

/** Connects to any address; over TLS only to a known one, to this machine, or to one whose certificate is named. */
function connectorFor(isTrusted: WebOptions['isTrusted']): buildConnector.connector {
  // A resumed session would come without its certificate.
  const connect = buildConnector({ rejectUnauthorized: false, maxCachedSessions: 0 });
  return (options, callback) =>
    connect(options, (...[failure, socket]) => {
      if (failure || !('authorized' in socket)) return callback(...([failure, socket] as Parameters<typeof callback>));
      const { authorized, authorizationError, remoteAddress = '' } = socket as TLSSocket;
      if (
        authorized ||
        LOOPBACK.test(remoteAddress) ||
        isTrusted((socket as TLSSocket).getPeerCertificate().fingerprint256)
      ) {
        return callback(null, socket);
      }
      socket.destroy();
      callback(Object.assign(new Error('Unknown certificate'), { code: String(authorizationError) }), null);
    });
}

/** Sends the web requests of our pages. */
export function serveWebRequests({ isTrusted, headers: added = {} }: WebOptions) {
  const dispatcher = new Agent({ connect: connectorFor(isTrusted) });
  const underWay = new Map<string, AbortController>();
  const nameOf = (window: ShellWindow, id: number) => `${window.id} ${id}`;

  async function send({ url, method, headers, body }: WebRequest, signal: AbortSignal): Promise<WebAnswer> {
    try {
      const answer = await fetch(url, {
        method,
        headers: { ...Object.fromEntries(headers), ...added },
        body,
        signal,
        dispatcher,
      });
      const { status, statusText } = answer;
      const bytes = new Uint8Array(await answer.arrayBuffer());
      return { kind: 'answer', status, statusText, headers: [...answer.headers], body: bytes };
    } catch (failure) {
      return { kind: 'unreachable', code: codeOf(failure) };
    }
  }

  serveRequest(FETCH, async ([value], window) => {
    const asked = value as WebRequest;
    const name = nameOf(window, asked.id);
    const control = new AbortController();
    underWay.set(name, control);
    try {
      return await send(asked, control.signal);
    } finally {
      underWay.delete(name);
    }
  });
  serveRequest(GIVE_UP, ([id], window) => underWay.get(nameOf(window, id as number))?.abort());
}

/** The system's word for what went wrong, however deep the failure holds it. */
function codeOf(failure: unknown): string {
  if (!(failure instanceof Error)) return String(failure);
  if (failure instanceof AggregateError) return codeOf(failure.errors[0]);
  if ('code' in failure && typeof failure.code === 'string') return failure.code;
  return failure.cause ? codeOf(failure.cause) : failure.message;
}
