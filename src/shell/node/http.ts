import type { TLSSocket } from 'node:tls';
import { promisify } from 'node:util';
import { deflateRaw, type ZlibOptions } from 'node:zlib';
import { Agent, buildConnector, fetch, type RequestInit } from 'undici';
import { FETCH, GIVE_UP, unknownCertificateOf, type WebAnswer, type WebRequest, wasNeverSent } from '../http.ts';
import { serveRequest } from './requests.ts';
import type { ShellWindow } from './window.ts';

const pack = promisify<Uint8Array, ZlibOptions, Buffer>(deflateRaw);
/** In bytes. */
const PACKED_FROM = 32_768;
/** Whoever asks for a device that is off waits before the screen. */
const CONNECT_LIMIT = 8000;
const TEXT_TYPES = /json|text|xml/;

export type WebOptions = {
  /** Whether a certificate that no known authority has signed is the right one, by its SHA-256 fingerprint "AB:CD:…". */
  isTrusted: (fingerprint: string) => boolean;
  /** Added to every request. */
  headers?: Record<string, string>;
};

type Peer = Pick<TLSSocket, 'authorized' | 'remoteAddress' | 'getPeerCertificate'>;

/** Accepts a peer that a known authority vouches for, one on this machine, and one whose certificate is named. */
export const isKnownPeer = (peer: Peer, isTrusted: WebOptions['isTrusted']) =>
  peer.authorized ||
  /^(127\.|::1$|::ffff:127\.)/.test(peer.remoteAddress ?? '') ||
  isTrusted(peer.getPeerCertificate().fingerprint256);

function connectorFor(isTrusted: WebOptions['isTrusted']): buildConnector.connector {
  // Judged below instead; a resumed session would come without its certificate.
  const connect = buildConnector({ rejectUnauthorized: false, maxCachedSessions: 0, timeout: CONNECT_LIMIT });
  return (options, callback) =>
    connect(options, (failure, connected) => {
      if (failure) return callback(Object.assign(failure, { isUnsent: true }), null);
      const socket = connected as TLSSocket;
      if (!('authorized' in socket) || isKnownPeer(socket, isTrusted)) return callback(null, socket);
      const { fingerprint256: fingerprint } = socket.getPeerCertificate();
      const details = { code: String(socket.authorizationError), isUnsent: true, fingerprint };
      socket.destroy();
      callback(Object.assign(new Error('Unknown certificate'), details), null);
    });
}

/** Sends web requests by these rules; a failure knows whether its connection ever stood. */
export function createWebFetch({ isTrusted, headers: added = {} }: WebOptions) {
  const dispatcher = new Agent({ connect: connectorFor(isTrusted) });
  return (url: string, { headers, ...init }: RequestInit = {}) =>
    fetch(url, { ...init, headers: { ...(headers as Record<string, string>), ...added }, dispatcher });
}

/** Sends the web requests of our pages; answers the way for those of the main process itself. */
export function serveWebRequests(options: WebOptions) {
  const webFetch = createWebFetch(options);
  const underWay = new Map<string, AbortController>();
  const nameOf = (window: ShellWindow, id: number) => `${window.id} ${id}`;

  async function send({ url, method, headers, body }: WebRequest, signal: AbortSignal): Promise<WebAnswer> {
    try {
      const answer = await webFetch(url, { method, headers: Object.fromEntries(headers), body, signal });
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
