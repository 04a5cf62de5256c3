import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { moveFile, moveFileSync, removeFile, writeWhole } from './files.ts';

/** How often Windows refuses a change of the file, which a virus scanner holds. */
const scanner = vi.hoisted(() => ({ refusals: 0 }));
const held = vi.hoisted(() => {
  const refuse = (code: string) => {
    if (scanner.refusals-- > 0) throw Object.assign(new Error('held'), { code });
  };
  return <Args extends unknown[], Answer>(code: string, change: (...args: Args) => Answer) =>
    (...args: Args) => {
      refuse(code);
      return change(...args);
    };
});
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  return { ...fs, renameSync: held('EPERM', fs.renameSync), unlinkSync: held('EBUSY', fs.unlinkSync) };
});
vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>();
  return { ...fs, rename: held('EACCES', fs.rename) };
});

const folder = mkdtempSync(join(tmpdir(), 'files-'));
afterAll(() => rmSync(folder, { recursive: true }));

it.each<[string, (from: string, to: string) => unknown]>([
  ['moves', moveFile],
  ['moves at once', moveFileSync],
  ['removes and writes', (from, to) => [removeFile(from), writeWhole(to, 'new')]],
])('%s a file that is held for a moment', async (_, change) => {
  const [from, to] = [join(folder, 'новый'), join(folder, 'старый')];
  writeFileSync(from, 'new');
  writeFileSync(to, 'old');
  scanner.refusals = 3;
  await change(from, to);
  expect([existsSync(from), readFileSync(to, 'utf8')]).toEqual([false, 'new']);
});

it('gives up in the end, and waits for nothing else', async () => {
  const start = performance.now();
  await expect(moveFile(join(folder, 'none'), folder)).rejects.toThrow('ENOENT');
  removeFile(join(folder, 'none'));
  expect(performance.now() - start).toBeLessThan(1000);
  scanner.refusals = Number.POSITIVE_INFINITY;
  await expect(moveFile(folder, folder)).rejects.toThrow('held');
});
