import type { TLSSocket } from 'node:tls';
import { promisify } from 'node:util';
import { deflateRaw, type ZlibOptions } from 'node:zlib';
import { Agent, buildConnector, type Dispatcher, fetch, type RequestInit } from 'undici';
import { FETCH, GIVE_UP, unknownCertificateOf, type WebAnswer, type WebRequest, wasNeverSent } from '../http.ts';
import { limitAnswer } from '../limited-fetch.ts';
import { serveRequest } from './requests.ts';
import type { ShellWindow } from './window.ts';

const pack = promisify<Uint8Array, ZlibOptions, Buffer>(deflateRaw);
/** In bytes. */
const PACKED_FROM = 32_768;
/** Whoever asks for a device that is off waits before the screen. */
const CONNECT_LIMIT = 8000;
/** In the shop's own network a device answers at once, or is off. */
const NEAR_LIMIT = 3000;
const NEAR = /^(10|127|169\.254|172\.(1[6-9]|2\d|3[01])|192\.168)\.|^localhost$/;
const TEXT_TYPES = /json|text|xml/;

type Peer = Pick<TLSSocket, 'authorized' | 'remoteAddress' | 'getPeerCertificate'>;

const HERE = /^(127\.|::1$|::ffff:127\.)|^localhost$/;

/**
 * Accepts a peer that a known authority vouches for, the one whose certificate is named, and one on this machine that was
 * asked for as such: any other name may be led here, to a program that is not the one it stands for.
 */
export const isKnownPeer = (peer: Peer, host: string, certificate?: string) =>
  peer.authorized ||
  (HERE.test(host) && HERE.test(peer.remoteAddress ?? '')) ||
  (certificate !== undefined && peer.getPeerCertificate().fingerprint256 === certificate);

/** What another address may read of a request that is led on there; each other header may be a key to the first one. */
const FOR_ANYBODY = /^(accept|content-|user-agent)/i;

/** Nobody may lead a request on with its keys, nor from an encrypted connection to where all can read its body. */
const followsSafely =
  (asked: URL): Dispatcher.DispatcherComposeInterceptor =>
  (dispatch) =>
  (options, handler) => {
    const origin = String(options.origin);
    if (origin === asked.origin) return dispatch(options, handler);
    if (asked.protocol === 'https:' && origin.startsWith('http:')) throw new Error('Redirected from https to http');
    const headers = Object.entries(options.headers ?? {}).filter(([name]) => FOR_ANYBODY.test(name));
    return dispatch({ ...options, headers: Object.fromEntries(headers) }, handler);
  };

function connectorFor(certificate?: string): buildConnector.connector {
  // Judged below instead; a resumed session would come without its certificate.
  const connectWithin = (timeout: number) =>
    buildConnector({ rejectUnauthorized: false, maxCachedSessions: 0, timeout });
  const [near, far] = [connectWithin(NEAR_LIMIT), connectWithin(CONNECT_LIMIT)];
  return (options, callback) =>
    (NEAR.test(options.hostname) ? near : far)(options, (failure, connected) => {
      if (failure) return callback(Object.assign(failure, { isUnsent: true }), null);
      const socket = connected as TLSSocket;
      if (!('authorized' in socket) || isKnownPeer(socket, options.hostname, certificate))
        return callback(null, socket);
      const { fingerprint256: fingerprint } = socket.getPeerCertificate();
      const details = { code: String(socket.authorizationError), isUnsent: true, fingerprint };
      socket.destroy();
      callback(Object.assign(new Error('Unknown certificate'), details), null);
    });
}

type WebOptions = RequestInit & Pick<WebRequest, 'certificate'> & { longest?: number };

/** Sends web requests by these rules, with these headers added to each; a failure knows whether its connection ever stood. */
export function createWebFetch(added: Record<string, string> = {}) {
  const anybody = new Agent({ connect: connectorFor() });
  /** Apart from the others, which would go on over a connection that only the named certificate has let in. */
  const byCertificate = new Map<string, Agent>();
  function dispatcherFor(certificate: string | undefined) {
    if (certificate === undefined) return anybody;
    const agent = byCertificate.get(certificate) ?? new Agent({ connect: connectorFor(certificate) });
    byCertificate.set(certificate, agent);
    return agent;
  }
  return async (url: string, { headers, certificate, longest, ...init }: WebOptions = {}) => {
    const answer = await fetch(url, {
      ...init,
      headers: { ...(headers as Record<string, string>), ...added },
      dispatcher: dispatcherFor(certificate).compose(followsSafely(new URL(url))),
    });
    return limitAnswer(answer as unknown as Response, longest);
  };
}

/** Sends the web requests of our pages; answers the way for those of the main process itself. */
export function serveWebRequests(headers?: Record<string, string>) {
  const webFetch = createWebFetch(headers);
  const underWay = new Map<string, AbortController>();
  const nameOf = (window: ShellWindow, id: number) => `${window.id} ${id}`;

  async function send({ id: _, url, headers, ...asked }: WebRequest, signal: AbortSignal): Promise<WebAnswer> {
    try {
      const answer = await webFetch(url, { ...asked, headers: Object.fromEntries(headers), signal });
      const { status, statusText } = answer;
      const bytes = new Uint8Array(await answer.arrayBuffer());
      const isPacked = bytes.length > PACKED_FROM && TEXT_TYPES.test(answer.headers.get('content-type') ?? '');
      const packed = isPacked ? new Uint8Array(await pack(bytes, { level: 1 })) : bytes;
      return { kind: 'answer', status, statusText, headers: [...answer.headers], body: packed, isPacked };
    } catch (failure) {
      const isUnsent = wasNeverSent(failure);
      return { kind: 'unreachable', code: codeOf(failure), isUnsent, fingerprint: unknownCertificateOf(failure) };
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
  return webFetch;
}

/** The system's word for what went wrong, however deep the failure holds it. */
function codeOf(failure: unknown): string {
  if (!(failure instanceof Error)) return String(failure);
  if (failure instanceof AggregateError) return codeOf(failure.errors[0]);
  if ('code' in failure && typeof failure.code === 'string') return failure.code;
  return failure.cause ? codeOf(failure.cause) : failure.message;
}
