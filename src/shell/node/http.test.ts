import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, it } from 'vitest';
import { wasNeverSent } from '../http.ts';
import { createWebFetch, isKnownPeer } from './http.ts';

it.each([
  ['signed by a known authority', true, '10.0.0.5', 'AA', true],
  ['on this machine', false, '::ffff:127.0.0.1', 'AA', true],
  ['named by the request', false, '10.0.0.5', 'BB', true],
  ['known to nobody', false, '10.0.0.5', 'AA', false],
])('judges a certificate %s', (_, authorized, remoteAddress, fingerprint256, isKnown) => {
  const peer = { authorized, remoteAddress, getPeerCertificate: () => ({ fingerprint256 }) };
  expect(isKnownPeer(peer as never, 'BB')).toBe(isKnown);
});

it('gives a device of the shop that doesn’t let it in up before the cashier does, and knows that it has sent nothing', async () => {
  const silent = createServer().listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { port } = silent.address() as AddressInfo;
  const failure = await createWebFetch()(`https://127.0.0.1:${port}`).catch((error: unknown) => error);
  silent.close();
  expect(wasNeverSent(failure)).toBe(true);
}, 7000);
