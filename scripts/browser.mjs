import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
];
const WINDOWS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Chromium\\Application\\chrome.exe',
];
const MAC = ['Google Chrome', 'Microsoft Edge', 'Chromium'];

/** Where a Chromium-family browser may stand on this machine, the likeliest first. */
function candidates() {
  const { env, platform } = process;
  if (platform === 'win32') {
    return [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA]
      .filter(Boolean)
      .flatMap((root) => WINDOWS.map((path) => join(root, path)));
  }
  if (platform === 'darwin') return MAC.map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
  const folders = ['/usr/bin', '/usr/local/bin', '/snap/bin', ...(env.PATH ?? '').split(delimiter)];
  return folders.filter(Boolean).flatMap((folder) => NAMES.map((name) => join(folder, name)));
}

/** The browser that shows the register's windows: the one named in the environment, else the first one installed. */
export function findBrowser() {
  const named = process.env.REGISTER_BROWSER;
  return (named ? [named] : candidates()).find((path) => {
    try {
      accessSync(path, constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
