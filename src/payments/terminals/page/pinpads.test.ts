/*
 * Checks, with fetch and the page's storage faked, that a Kaspi terminal with a stored address but
 * no stored certificate is asked with the last fingerprint from the settings.
 */
import { expect, test, vi } from 'vitest';
import { applySettings, createRetailSettings } from '#shared/page/settings/settings.ts';
import { pinpads } from './pinpads.ts';

const { shellFetch } = vi.hoisted(() => ({ shellFetch: vi.fn(() => Promise.reject(new Error('away'))) }));
vi.mock('#shell/page/fetch.ts', () => ({ shellFetch }));

test('a terminal that an earlier version has connected is known by its certificate', async () => {
  // Without a kaspiCertificate entry the storage yields undefined, so AB:CD can come only from the
  // settings.
  const stored = new Map([['kaspiIpAddress', '192.168.1.7']]);
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null, removeItem() {} });
  applySettings({ ...createRetailSettings(), ...{ trustedCertificates: ['AA:01', 'AB:CD'] } });
  await expect(pinpads.kaspiProvider.driver().testHostConnection()).rejects.toThrow();
  expect(shellFetch).toHaveBeenCalledWith(
    expect.stringContaining('192.168.1.7'),
    expect.objectContaining({ certificate: 'AB:CD' }),
  );
});
