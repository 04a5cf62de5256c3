import { execFileSync } from 'node:child_process';
import { accessSync, constants, existsSync, readdirSync, realpathSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';

/** The pages are built for this version of Chrome, and for the browsers that are made of it. */
export const OLDEST_BROWSER = 120;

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

/** Whether the file is there and may be run. */
function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The folders among which a browser keeps one named after its version. On Linux it has none and is asked. */
function versionsBeside(path) {
  if (process.platform === 'win32') return readdirSync(dirname(path));
  if (process.platform !== 'darwin') return [execFileSync(path, ['--version'], { encoding: 'utf8', stdio: 'pipe' })];
  const frameworks = join(dirname(path), '../Frameworks');
  return readdirSync(frameworks).flatMap((name) => {
    const versions = join(frameworks, name, 'Versions');
    return existsSync(versions) ? readdirSync(versions) : [];
  });
}

function isNewEnough(path) {
  try {
    return versionsBeside(path).some((text) => Number(/\b(\d+)\.\d+\.\d+\.\d+\b/.exec(text)?.[1]) >= OLDEST_BROWSER);
  } catch {
    return false;
  }
}

/**
 * The browser that shows the register's windows: the one named in the environment, else the first one installed that is
 * new enough, else the first: it tells its version when it starts.
 */
export function findBrowser() {
  const named = process.env.REGISTER_BROWSER;
  const found = (named ? [named] : candidates()).filter(isProgram);
  // To ask one takes a moment, which only a choice is worth.
  const hasChoice = new Set(found.map((path) => realpathSync(path))).size > 1;
  return (hasChoice && found.find(isNewEnough)) || found[0];
}
