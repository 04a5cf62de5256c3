// npm start, npm run dev, npm test, npm run bench, npm run soak; the end-to-end tests build by it.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { measureCores } from './cores.mjs';
import { Advice, buildRegister, node, prepare, root } from './set-up.mjs';

/** Starts the register beside a sample shop, unless the workstation has a service of its own. */
const REGISTER = ['--import', 'tsx', 'stand-ins/demonstration.ts'];

function tellWhereTheWindowIs() {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return;
  console.log(
    'No display here: the register runs headless. To see it with a VNC viewer: Xvfb :1 & x11vnc -localhost -display WAIT:1 & DISPLAY=:1 npm start',
  );
}

async function start(args) {
  await buildRegister();
  tellWhereTheWindowIs();
  return (await node([...REGISTER, ...args], { show: true })).status;
}

/** What a double click opens: once the register is built it goes on by itself, and the black window closes. */
async function open(args) {
  await buildRegister();
  const options = { cwd: root, detached: true, windowsHide: true, stdio: 'ignore' };
  spawn(process.execPath, [...REGISTER, ...args], options).unref();
}

/** The page comes from the development server and follows each change; what runs in Node is built once. */
async function dev(args) {
  await buildRegister('development');
  tellWhereTheWindowIs();
  const options = { show: true, env: { ON_LOCALHOST: '1' } };
  const { status } = await Promise.race([
    node(['node_modules/vite/bin/vite.js'], options),
    node([...REGISTER, ...args], options),
  ]);
  // Ends the other one too.
  process.exit(status);
}

/** Runs the tests of these projects, or some of their files; answers how many tests of each file have passed. */
async function tests(projects, env, only = []) {
  const folder = mkdtempSync(join(tmpdir(), 'results-'));
  const report = join(folder, 'results.json');
  const ran = await node(
    [
      'node_modules/vitest/vitest.mjs',
      'run',
      ...only,
      ...projects.map((project) => `--project=${project}`),
      '--reporter=dot',
      '--reporter=json',
      `--outputFile.json=${report}`,
    ],
    { env },
  );
  let files = [];
  try {
    files = JSON.parse(readFileSync(report, 'utf8')).testResults.map(({ name, status, assertionResults }) => {
      const passed = assertionResults.filter((result) => result.status === 'passed').length;
      // Those that a dead process left behind are pending.
      const failures = assertionResults.filter((result) => /failed|pending/.test(result.status));
      const failed = failures.length;
      const skipped = assertionResults.filter((result) => result.status === 'skipped').length;
      if (failed && skipped) ran.output += `${name}: ${skipped} skipped, which go on from "${failures[0].title}"\n`;
      // A file may also not load, fail in its set-up, or leave an error beside its tests.
      const isBroken = status === 'failed' || ran.output.includes(`originated in "${name.slice(root.length + 1)}"`);
      return { name, passed, failed: failed || Number(isBroken) };
    });
  } catch {
    ran.status ||= 1;
  }
  rmSync(folder, { recursive: true, maxRetries: 5 });
  return { ...ran, files };
}

/** So many files may have lost a race with a busy machine; when more fail, the register is to blame. */
const MOST_FLAKES = 5;

/** A scenario goes on from where the one before has ended: what fails begins once more as a whole file. */
async function testsTwice(projects, env) {
  const first = await tests(projects, env);
  const failed = first.files.filter((file) => file.failed).map(({ name }) => name);
  if (failed.length === 0 || failed.length > MOST_FLAKES) return first;
  console.log(`${first.output}\nFailed at first, begins once more:\n${failed.join('\n')}`);
  const second = await tests(projects, env, failed);
  return { ...second, files: [...first.files.filter(({ name }) => !failed.includes(name)), ...second.files] };
}

const build = () =>
  buildRegister().then(
    () => ({ status: 0 }),
    (error) => ({ status: 1, output: error.message }),
  );

async function test() {
  const results = [];
  async function check(what, work) {
    const start = Date.now();
    const result = await work();
    results.push(result);
    console.log(`${what}: ${result.status === 0 ? 'good' : 'FAILED'}, ${((Date.now() - start) / 1000).toFixed(1)} s`);
    if (result.status !== 0) console.log(result.output);
    return result;
  }
  // A scenario and its browser keep two thirds of a core busy, and more while they start. Other work may end soon.
  const atOnce = Math.round(Math.max(availableParallelism() / 2, await measureCores()));
  const others = [
    check('Lint', () =>
      node(['node_modules/@biomejs/biome/bin/biome', 'ci', '--colors=off', '--diagnostic-level=error']),
    ),
    ...['tsconfig.json', 'tsconfig.page.json', 'tsconfig.node.json'].map((project) =>
      check(`Types (${project})`, () => node(['node_modules/typescript/bin/tsc', '-p', project])),
    ),
    check('Browser tests', () => testsTwice(['browser'])),
  ];
  const [built] = await Promise.all([check('Build', build), check('Unit tests', () => testsTwice(['unit', 'zone']))]);
  if (built.status === 0) {
    await check(`End-to-end tests, ${atOnce} at once`, () => testsTwice(['e2e*'], { VITEST_MAX_WORKERS: atOnce }));
  }
  await Promise.all(others);
  const sum = (items, count) => items.reduce((total, item) => total + count(item), 0);
  const passed = sum(results, ({ files = [] }) => sum(files, (file) => file.passed));
  // A step without tests of its own, or whose tests are not to blame, counts as one.
  const failed = sum(results, ({ files = [], status }) => sum(files, (file) => file.failed) || Number(status !== 0));
  console.log(`${passed} passed, ${failed} failed`);
  return failed === 0 ? 0 : 1;
}

const script = (path) => async (args) => {
  await buildRegister();
  return (await node(['--import', 'tsx', join(root, path), ...args], { show: true })).status;
};

const COMMANDS = {
  start,
  open,
  dev,
  build: () => buildRegister(),
  test,
  bench: script('bench/run.ts'),
  soak: script('e2e/soak.ts'),
};

const [name, ...args] = process.argv.slice(2);
try {
  if (!Object.hasOwn(COMMANDS, name ?? '')) throw new Advice(`One of: ${Object.keys(COMMANDS).join(', ')}`);
  await prepare();
  process.exitCode = await COMMANDS[name](args);
} catch (error) {
  console.error(error instanceof Advice ? error.message : error);
  process.exitCode = 1;
}
