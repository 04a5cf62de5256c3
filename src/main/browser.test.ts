import { expect, it, vi } from 'vitest';
import { findBrowser } from '../../scripts/browser.mjs';

/** The versions of Chrome and Edge that are installed. */
const installed = vi.hoisted(() => ({ versions: {} as Record<string, string> }));
vi.mock('node:path', async (load) => (await load<typeof import('node:path')>()).win32);
vi.mock('node:fs', async (load) => {
  const programs = { Chrome: 'chrome.exe', Edge: 'msedge.exe' };
  const nameOf = (path: string) => Object.keys(installed.versions).find((name) => path.includes(`\\${name}\\`));
  return {
    ...(await load<typeof import('node:fs')>()),
    realpathSync: (path: string) => path,
    accessSync(path: string) {
      const name = nameOf(path);
      if (!name || !path.startsWith('C:\\Program Files\\')) throw new Error('ENOENT');
    },
    readdirSync: (path: string) => [
      programs[nameOf(`${path}\\`) as 'Edge'],
      installed.versions[nameOf(`${path}\\`)!],
      'SetupMetrics',
    ],
  };
});

it.each<[Record<string, string>, string | undefined]>([
  [{ Chrome: '109.0.5414.120', Edge: '120.0.2210.91' }, 'msedge.exe'],
  [{ Chrome: '156.0.8078.159', Edge: '156.0.2210.91' }, 'chrome.exe'],
  [{ Chrome: '109.0.5414.120', Edge: '99.0.1150.30' }, 'chrome.exe'],
  [{ Edge: '99.0.1150.30' }, 'msedge.exe'],
  [{}, undefined],
])('of %o the register starts %s', (versions, program) => {
  vi.stubGlobal('process', { platform: 'win32', env: { PROGRAMFILES: 'C:\\Program Files' } });
  installed.versions = versions;
  expect(findBrowser()?.split('\\').at(-1)).toBe(program);
});
