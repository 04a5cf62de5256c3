// Makes a fresh clone ready by itself. Nothing but Node: it runs before any package is installed.
import { spawn } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from './browser.mjs';
import { passSignal } from './pass-signal.mjs';

// In words that an old Node knows, too: it is told below which one to install.
export const root = join(fileURLToPath(import.meta.url), '../..');

/** What the person at the terminal can mend: told without a stack. */
export class Advice extends Error {}

/** What runs now. A program that outlived this one would hold ports and the user-data folder. */
const running = new Set();
let isStopped = false;
process.on('exit', () => {
  for (const child of running) child.kill();
});

function stop(signal) {
  isStopped = true;
  for (const child of running) passSignal(child, signal);
  if (running.size === 0) process.exit(1);
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, stop);
if (process.env.npm_lifecycle_event && process.platform !== 'win32') {
  // Whoever stops npm stops the shell between, which ends without a word to us.
  const parent = process.ppid;
  setInterval(() => process.ppid !== parent && stop('SIGTERM'), 500).unref();
}

/** Runs a program; answers its status and all that it said. With `show` it speaks to the terminal itself. */
export function run(command, args, { show = false, env = {}, shell = false } = {}) {
  const child = spawn(command, args, {
    cwd: root,
    env: { ...process.env, ...(!show && { NO_COLOR: '1' }), ...env },
    shell,
    stdio: show ? 'inherit' : ['ignore', 'pipe', 'pipe'],
  });
  running.add(child);
  const said = [];
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (bytes) => said.push(bytes));
  return new Promise((resolve, reject) => {
    child.once('error', reject);
    child.once('close', (code) => {
      running.delete(child);
      if (!isStopped) resolve({ status: code ?? 1, output: Buffer.concat(said).toString() });
      // The register closes its browser first. Nothing follows what was stopped.
      else if (running.size === 0) process.exit(1);
    });
  });
}

/** Runs a Node script with this Node. */
export const node = (args, options) => run(process.execPath, args, options);

/** Does a step of the set-up before everybody's eyes; gives the advice when it fails. */
async function must(what, advice, command, args, options) {
  console.log(`${what} …`);
  const { status } = await run(command, args, { show: true, ...options });
  if (status !== 0) throw new Advice(`\n${what} failed. ${advice}`);
}

const modified = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0);

const isDebian = existsSync('/usr/bin/apt-get');

/** Ready-made native packages come from the network; where that fails, npm tries to compile them. */
const withoutReadyMade = {
  win32:
    'If they speak of Visual Studio or Python, install neither, but Node 22 from https://nodejs.org/dist/latest-v22.x',
  darwin: 'If a compiler is missing: xcode-select --install',
  linux: `If a compiler is missing: sudo ${isDebian ? 'apt-get install g++ make python3' : 'dnf install gcc-c++ make python3'}`,
};

async function installPackages() {
  const installed = join(root, 'node_modules/.package-lock.json');
  const madeFor = join(root, 'node_modules/.made-for');
  const kind = `${process.platform}-${process.arch}-${process.versions.modules}`;
  // Another major version of Node needs other native packages.
  const isOther = existsSync(madeFor) && readFileSync(madeFor, 'utf8') !== kind;
  if (!isOther && modified(installed) >= modified(join(root, 'package-lock.json'))) return;
  const advice = `The lines above say why. Is the network there, and does a proxy or a virus scanner let npm through? ${withoutReadyMade[process.platform]}\nThen do the same again.`;
  const npm = (what, args) => must(what, advice, 'npm', args, { shell: process.platform === 'win32' });
  const install = ['install', '--no-save', '--include=dev', '--prefer-offline', '--no-audit', '--no-fund'];
  await npm('Installing packages', install);
  if (isOther) await npm('Fitting them to this Node', ['rebuild']);
  writeFileSync(madeFor, kind);
  utimesSync(installed, new Date(), new Date());
}

const DEBIAN_PACKAGES = ['chromium', 'fonts-liberation', 'fonts-dejavu-core'];

async function installBrowser() {
  if (findBrowser()) return;
  const named = process.env.REGISTER_BROWSER;
  if (named) throw new Advice(`REGISTER_BROWSER names ${named}, and there is no such program.`);
  if (!isDebian || process.getuid() !== 0) {
    const command =
      { win32: 'winget install Google.Chrome', darwin: 'brew install --cask google-chrome' }[process.platform] ??
      (isDebian ? `sudo apt-get install -y ${DEBIAN_PACKAGES.join(' ')}` : 'sudo dnf install -y chromium');
    throw new Advice(
      `The register shows its windows in a Chromium-family browser, and there is none here. Install one:\n\n  ${command}\n\nOr name yours: REGISTER_BROWSER=/path/to/browser`,
    );
  }
  const advice = `Try it by hand: apt-get install ${DEBIAN_PACKAGES.join(' ')}`;
  const options = { env: { DEBIAN_FRONTEND: 'noninteractive' } };
  await must('Looking for the browser', advice, 'apt-get', ['update', '-qq'], options);
  const install = ['install', '-qq', '--no-install-recommends', ...DEBIAN_PACKAGES];
  await must('Installing the browser', advice, 'apt-get', install, options);
}

/** The first of each major version that builds the register; later ones do by themselves. */
const FIRST_MINOR = { 20: 19, 22: 12 };

/** Packages and a browser: what every command needs. */
export async function prepare() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (minor < (FIRST_MINOR[major] ?? (major > 22 ? 0 : Infinity))) {
    throw new Advice(
      `The register needs Node 22.12 or newer; this is ${process.version}. Get it from https://nodejs.org/dist/latest-v22.x`,
    );
  }
  // First, since it may need somebody's hand.
  await installBrowser();
  await installPackages();
}

const BUILT_FROM = ['src', 'scripts', 'package.json', 'package-lock.json', 'vite.config.ts'];

/** The newest change below a path; folders count too, since a deleted file leaves no other trace. */
function newest(path) {
  const stat = statSync(path);
  if (!stat.isDirectory()) return /\.test\.tsx?$/.test(path) ? 0 : stat.mtimeMs;
  return Math.max(stat.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))));
}

/** Builds the register when its sources are newer than what was built, or when another environment is asked for. */
export async function buildRegister(environment = 'production') {
  const stamp = join(root, 'dist/built-for');
  const isBuilt = existsSync(stamp) && readFileSync(stamp, 'utf8') === environment;
  const changed = Math.max(...BUILT_FROM.map((path) => newest(join(root, path))));
  if (isBuilt && modified(stamp) > changed) return;
  const start = new Date();
  await must('Building the register', 'The lines above say why.', process.execPath, ['scripts/build.mjs'], {
    // The tests' own environment would put the libraries' slow development versions into the pages.
    env: { BUILD_ENV_NAME: environment, NODE_ENV: 'production' },
  });
  writeFileSync(stamp, environment);
  // What was changed during the build is not in it.
  utimesSync(stamp, start, start);
}
