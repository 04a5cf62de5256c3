// Makes a new version for this system: an archive of the built register, its description and the signature over that.
// Unpacked by hand, the archive is a whole installation: docs/tills.md tells how to make both.
// The folder's files are the feed. Run on another system, or by another major version of Node, with the same version and
// folder, it adds the archive for that: the database's library runs on the kind of Node that it was made for. Registers
// that know only the system take the archive that was made last.
import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { cp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, extname, join, resolve } from 'node:path';
import { buildConstants } from './build-constants.mjs';
import { node, root, run } from './set-up.mjs';

/** What the build leaves outside. */
const NATIVE = ['better-sqlite3', 'koffi', 'serialport'];
/** Opens the register by a double click, where the archive is a whole installation. */
const OPENER = 'Kassa.cmd';
/** Needed to install them, not to run. */
const INSTALLER = 'prebuild-install';
const RUN = ['.js', '.cjs', '.mjs', '.json', '.node'];

/** The installed packages among these, with all that they need. */
function withDependencies(names, found = new Set()) {
  for (const name of names) {
    const file = join(root, 'node_modules', name, 'package.json');
    if (found.has(name) || name === INSTALLER || !existsSync(file)) continue;
    found.add(name);
    const { dependencies, optionalDependencies } = JSON.parse(readFileSync(file, 'utf8'));
    withDependencies(Object.keys({ ...dependencies, ...optionalDependencies }), found);
  }
  return found;
}

/** Leaves out sources and the libraries of other systems. */
function isRun(path) {
  const [, prebuilt] = path.split(/[\\/]prebuilds[\\/]/);
  if (prebuilt && !prebuilt.startsWith(process.platform)) return false;
  return statSync(path).isDirectory() || RUN.includes(extname(path)) || /^licen[cs]e/i.test(basename(path));
}

async function must(done) {
  const { status, output } = await done;
  if (status !== 0) throw new Error(output);
}

async function pack(feed, key) {
  // By this one the packed register knows its later versions.
  process.env.BUILD_UPDATE_KEY ??= createPublicKey(key).export({ type: 'spki', format: 'der' }).toString('base64');
  const version = JSON.parse(buildConstants().BUILD_VERSION);
  const system = `${process.platform}-${process.arch}`;
  const kind = `${system}-${process.versions.modules}`;
  const file = `register-${version}-${kind}.tgz`;
  const folder = mkdtempSync(join(tmpdir(), 'pack-'));
  try {
    await must(node(['scripts/build.mjs', join(folder, 'dist')]));
    for (const name of withDependencies(NATIVE)) {
      const path = join('node_modules', name);
      await cp(join(root, path), join(folder, path), { recursive: true, filter: isRun });
    }
    writeFileSync(join(folder, 'package.json'), JSON.stringify({ type: 'module', version }));
    await cp(join(root, OPENER), join(folder, OPENER));
    // What an installation brings beside the program, as the files of a terminal's component.
    const hasResources = existsSync(join(root, 'resources'));
    if (hasResources) await cp(join(root, 'resources'), join(folder, 'resources'), { recursive: true });
    mkdirSync(feed, { recursive: true });
    // The plainest form: the register reads no other.
    const parts = ['package.json', 'dist', 'node_modules', OPENER, ...(hasResources ? ['resources'] : [])];
    await must(run('tar', ['--format=ustar', '-czf', join(feed, file), '-C', folder, ...parts]));
  } finally {
    // A virus scanner may hold what was just written.
    await rm(folder, { recursive: true, maxRetries: 5 });
  }
  const archive = readFileSync(join(feed, file));
  const sha512 = createHash('sha512').update(archive).digest('hex');
  const path = join(feed, 'update.json');
  const before = existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {};
  const packed = { file, size: archive.length, sha512 };
  const files = { ...(before.version === version && before.files), [system]: packed, [kind]: packed };
  const description = Buffer.from(JSON.stringify({ version, files }, null, 2));
  writeFileSync(path, description);
  writeFileSync(`${path}.sig`, sign(null, description, key));
  console.log(`${join(feed, file)}: ${(archive.length / 2 ** 20).toFixed(1)} MB`);
}

const [folder] = process.argv.slice(2);
const { UPDATE_SIGNING_KEY } = process.env;
if (folder && UPDATE_SIGNING_KEY) {
  await pack(resolve(folder), createPrivateKey(readFileSync(UPDATE_SIGNING_KEY)));
} else {
  console.error('UPDATE_SIGNING_KEY=private.pem node scripts/pack.mjs FOLDER');
  process.exitCode = 1;
}
