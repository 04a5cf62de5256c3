import { expect, it, vi } from 'vitest';
import { findBrowser } from '../../scripts/browser.mjs';

/** The versions of Chrome and Edge that are installed. */
const installed = vi.hoisted(() => ({}) as Record<string, string>);
vi.mock('node:path', async (load) => (await load<typeof import('node:path')>()).win32);
vi.mock('node:fs', async (load) => {
  const programs = { Chrome: 'chrome.exe', Edge: 'msedge.exe' };
  const nameOf = (path: string) => Object.keys(installed).find((name) => path.includes(`\\${name}\\`));
  return {
    ...(await load<typeof import('node:fs')>()),
    realpathSync: (path: string) => path,
    accessSync(path: string) {
      const name = nameOf(path);
      if (!name || !path.startsWith('C:\\Program Files\\')) throw new Error('ENOENT');
    },
    readdirSync: (path: string) => [
      programs[nameOf(`${path}\\`) as 'Edge'],
      installed[nameOf(`${path}\\`)!],
      'SetupMetrics',
    ],
  };
});

it.each([
  [{ Chrome: '109.0.5414.120', Edge: '120.0.2210.91' }, 'msedge.exe'],
  [{ Chrome: '156.0.8078.159', Edge: '156.0.2210.91' }, 'chrome.exe'],
  [{ Chrome: '109.0.5414.120', Edge: '99.0.1150.30' }, 'chrome.exe'],
  [{ Edge: '99.0.1150.30' }, 'msedge.exe'],
  [{}, undefined],
])('of %o the register starts %s', (versions, program) => {
  vi.stubGlobal('process', { platform: 'win32', env: { PROGRAMFILES: 'C:\\Program Files' } });
  Object.assign(installed, { Chrome: undefined, Edge: undefined }, versions);
  for (const [name, version] of Object.entries(installed)) if (!version) delete installed[name];
  expect(findBrowser()?.split('\\').at(-1)).toBe(program);
});
