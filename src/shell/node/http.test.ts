import { expect, it } from 'vitest';
import { isKnownPeer } from './http.ts';

it.each([
  ['signed by a known authority', true, '10.0.0.5', 'AA', true],
  ['on this machine', false, '::ffff:127.0.0.1', 'AA', true],
  ['named by the request', false, '10.0.0.5', 'BB', true],
  ['known to nobody', false, '10.0.0.5', 'AA', false],
])('judges a certificate %s', (_, authorized, remoteAddress, fingerprint256, isKnown) => {
  const peer = { authorized, remoteAddress, getPeerCertificate: () => ({ fingerprint256 }) };
  expect(isKnownPeer(peer as never, 'BB')).toBe(isKnown);
});
