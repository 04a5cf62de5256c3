/*
 * Makes real claims on a temporary folder: one in a process that dies holding it, then eight at
 * once, then one after a release.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { claimFolder } from './one-at-a-time.ts';

const root = mkdtempSync(join(tmpdir(), 'claim-'));
// On Windows a lock is there for a moment after its release.
afterAll(() => rm(root, { recursive: true, maxRetries: 10 }));

it('gives a folder with a long path to one of several starts, also after one that died', async () => {
  // Too long for a socket address that spells out the whole path.
  const folder = join(root, 'a'.repeat(200));
  mkdirSync(folder);
  const module = JSON.stringify(import.meta.resolve('./one-at-a-time.ts'));
  const script = `import { claimFolder } from ${module};
    await claimFolder(${JSON.stringify(folder)}, () => {});
    process.kill(process.pid, 'SIGKILL');`;
  // SIGKILL leaves no time for a release, so outside Windows the socket file stays behind for the
  // next claims to clear.
  spawnSync(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script]);
  if (process.platform !== 'win32') expect(existsSync(join(folder, 'running.sock'))).toBe(true);

  let heard = 0;
  const claims = await Promise.all(Array.from({ length: 8 }, () => claimFolder(folder, () => heard++)));
  const [owner, ...others] = claims.filter(Boolean);
  // Of eight claims one wins; the other seven give `undefined`, each heard once.
  expect([others, heard]).toEqual([[], 7]);
  owner!.release();
  const next = await claimFolder(folder, () => {});
  expect(next).toBeDefined();
  next!.release();
});
