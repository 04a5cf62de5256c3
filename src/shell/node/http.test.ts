/*
 * Checks how web requests are judged, led on and cut short. The certificate rule and the size
 * limit are called directly, with made-up peers and answers; the rest goes through
 * `createWebFetch` to servers on this machine. What these note in `heard` shows which requests
 * reached them, and with what.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { createServer } from 'node:net';
import { Readable } from 'node:stream';
import { expect, it } from 'vitest';
import * as certificate from '../../../stand-ins/device-certificate.ts';
import { startJsonServer } from '../../../stand-ins/json-server.ts';
import { wasNeverSent } from '../http.ts';
import { limitAnswer } from '../limited-fetch.ts';
import { createWebFetch, isKnownPeer } from './http.ts';

/**
 * How a socket that serves both IPv6 and IPv4 reports an IPv4 peer.
 */
const HERE = '::ffff:127.0.0.1';

it.each([
  ['signed by a known authority', true, '10.0.0.5', 'shop.example', 'AA', true],
  ['on this machine', false, HERE, 'localhost', 'AA', true],
  ['of another name that leads to this machine', false, HERE, 'shop.example', 'AA', false],
  ['named by the request', false, '10.0.0.5', '10.0.0.5', 'BB', true],
  ['known to nobody', false, '10.0.0.5', '10.0.0.5', 'AA', false],
])('judges a certificate %s', (_, authorized, remoteAddress, host, fingerprint256, isKnown) => {
  const peer = { authorized, remoteAddress, getPeerCertificate: () => ({ fingerprint256 }) };
  // Every row names 'BB' as the expected certificate, so only the row whose peer shows 'BB' can
  // pass by its fingerprint.
  expect(isKnownPeer(peer as never, host, 'BB')).toBe(isKnown);
});

it('takes no request from https to http, whoever leads there', async () => {
  const heard: string[] = [];
  const plain = await startJsonServer(({ name }) => {
    heard.push(name);
    return {};
  });
  // 307 keeps the method and the body, so a redirect that is followed would hand the body on.
  const leadsOn = { status: 307, headers: { Location: plain.url } };
  const servers = [await startJsonServer(() => leadsOn, 0, certificate), await startJsonServer(() => leadsOn)];
  const ask = ({ url }: { url: string }) => createWebFetch()(url, { method: 'POST', body: '{}' });
  await expect(ask(servers[0]!)).rejects.toThrow();
  expect(heard).toEqual([]);
  // The counterpart: from http to http the same redirect is followed, so the refusal above is due
  // to the change of protocol.
  expect((await ask(servers[1]!)).status).toBe(200);
  await Promise.all([plain, ...servers].map(({ stop }) => stop()));
});

it('tells no key to another address that it is led to', async () => {
  const heard: unknown[] = [];
  const other = await startJsonServer(({ headers, body }) => {
    heard.push([headers['x-api-key'], headers['content-type'], body]);
    return {};
  });
  const asked = await startJsonServer(({ name, headers }) => {
    heard.push(headers['x-api-key']);
    // The first redirect stays at the same origin and keeps the key; the second leads to another
    // port, which counts as another origin, and only the content type and the body go along.
    return { status: 307, headers: { Location: name === 'POST /' ? '/again' : other.url } };
  });
  const headers = { 'X-API-KEY': 'key', 'Content-Type': 'application/json' };
  await createWebFetch()(asked.url, { method: 'POST', headers, body: '{"a":1}' });
  expect(heard).toEqual(['key', 'key', [undefined, 'application/json', { a: 1 }]]);
  await Promise.all([other.stop(), asked.stop()]);
});

it('ends an answer that grows too long', async () => {
  const endless = Readable.toWeb(
    Readable.from(
      (function* () {
        for (;;) yield Buffer.alloc(1000);
      })(),
    ),
  );
  // Ten parts of 1000 bytes use up the limit exactly; the eleventh takes it to -1000 and fails the
  // answer.
  await expect(limitAnswer(new Response(endless as never), 10_000).text()).rejects.toThrow('слишком длинный');
  expect(await limitAnswer(new Response('12345'), 5).text()).toBe('12345');
});

it('takes an answer whose reason is in Russian', async () => {
  const device = createServer((socket) => {
    // Written by hand, since Node's own HTTP server refuses such letters in a reason.
    socket.once('data', () => socket.end('HTTP/1.1 200 Готово\r\nContent-Length: 2\r\n\r\nok'));
  }).listen(0, '127.0.0.1');
  await once(device, 'listening');
  const { port } = device.address() as AddressInfo;
  const answer = await createWebFetch()(`http://127.0.0.1:${port}`);
  expect([answer.status, await answer.text()]).toEqual([200, 'ok']);
  device.close();
});

it('gives a device of the shop that doesn’t let it in up before the cashier does, and knows that it has sent nothing', async () => {
  // Accepts connections but never answers the TLS handshake, as a device that hangs would.
  const silent = createServer().listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { port } = silent.address() as AddressInfo;
  const failure = await createWebFetch()(`https://127.0.0.1:${port}`).catch((error: unknown) => error);
  silent.close();
  expect(wasNeverSent(failure)).toBe(true);
}, 7000);
