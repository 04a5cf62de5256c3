/*
 * Checks that a text survives separate openings of one folder, and that a changed text or a cut
 * key file is noticed.
 */
import { mkdtempSync, rmSync, statSync, truncateSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { openTextProtection } from './protected-text.ts';

const folder = mkdtempSync(join(tmpdir(), 'protected-'));
afterAll(() => rmSync(folder, { recursive: true }));

it('hides texts and shows them again, however often it is opened', async () => {
  const kept = (await openTextProtection(folder)).protect('пароль');
  // Decoded first, since base64 alone would already keep the word from being found.
  expect(Buffer.from(kept, 'base64').toString()).not.toContain('пароль');
  expect((await openTextProtection(folder)).reveal(kept)).toBe('пароль');
});

it.skipIf(process.platform === 'win32')('keeps a text for this user alone, also after its key was cut', async () => {
  const kept = (await openTextProtection(folder)).protect('пароль');
  expect(statSync(join(folder, 'text.key')).mode & 0o777).toBe(0o600);
  const { reveal } = await openTextProtection(folder);
  // The last eight characters belong to the 16-byte authentication tag, so decryption throws.
  expect(() => reveal(`${kept.slice(0, -8)}AAAAAAAA`)).toThrow();

  // With 7 bytes instead of 32 the next opening writes a new key, which can't read `kept`.
  truncateSync(join(folder, 'text.key'), 7);
  const renewed = await openTextProtection(folder);
  expect(renewed.reveal(renewed.protect('новый'))).toBe('новый');
});
