import { spawnSync } from 'node:child_process';
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { createReadStream, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { basename, join } from 'node:path';
import { pipeline } from 'node:stream/promises';

const root = join(import.meta.dirname, '../..');

type Description = { version: string; files: Record<string, { file: string; size: number; sha512: string }> };

/**
 * A maker's feed with keys of its own, and the installation that trusts it: this very source, built under version
 * 4.355 and packed under each other one that is asked for.
 */
export async function startFeed() {
  // Here the installation finds its packages.
  const folder = mkdtempSync(join(root, 'node_modules/.feed-'));
  const { privateKey, publicKey } = generateKeyPairSync('ed25519');
  const key = join(folder, 'private.pem');
  writeFileSync(key, privateKey.export({ format: 'pem', type: 'pkcs8' }));
  const served = join(folder, 'served');

  function run(script: string, target: string, version: string, keys: Record<string, string>) {
    const env = { ...process.env, BUILD_ENV_NAME: 'production', BUILD_VERSION: version, ...keys };
    const { status, stderr } = spawnSync(process.execPath, [join(root, script), target], { cwd: root, env });
    if (status !== 0) throw new Error(String(stderr));
  }

  const installation = join(folder, 'installed');
  run('scripts/build.mjs', join(installation, 'dist'), '4.355', {
    BUILD_UPDATE_KEY: publicKey.export({ format: 'der', type: 'spki' }).toString('base64'),
  });
  writeFileSync(join(installation, 'package.json'), '{"type":"module"}');

  const control = {
    /** Milliseconds between two parts of an archive. */
    delay: 0,
  };
  const server = createServer(async ({ url = '' }, answer) => {
    const path = join(served, basename(url));
    if (!existsSync(path)) return answer.writeHead(404).end();
    const slowly = async function* (parts: AsyncIterable<Buffer>) {
      for await (const part of parts) {
        if (url.endsWith('.tgz')) await new Promise((resolve) => setTimeout(resolve, control.delay));
        yield part;
      }
    };
    // A register may end in the middle of it.
    await pipeline(createReadStream(path), slowly, answer).catch(() => {});
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));

  /** Signs what the feed tells, after a change. */
  function describe(change: (description: Description) => void) {
    const path = join(served, 'update.json');
    const description: Description = JSON.parse(readFileSync(path, 'utf8'));
    change(description);
    const bytes = Buffer.from(JSON.stringify(description));
    writeFileSync(path, bytes);
    writeFileSync(`${path}.sig`, sign(null, bytes, privateKey));
  }

  let packed = '';
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    /** The program of the installation. */
    entry: join(installation, 'dist/main/entry.js'),
    control,
    /** Offers this source under another version. */
    offer(version: string) {
      run('scripts/pack.mjs', served, version, { UPDATE_SIGNING_KEY: key });
      packed = readdirSync(served).find((name) => name.includes(`-${version}-`))!;
    },
    describe,
    /** Offers what was packed last under another version, with other files in the place of some. */
    offerChanged(version: string, changes: Record<string, string>) {
      const content = mkdtempSync(join(folder, 'content-'));
      const file = `${version}.tgz`;
      describe((description) => {
        spawnSync('tar', ['-xzf', join(served, packed), '-C', content]);
        for (const [name, text] of Object.entries(changes)) writeFileSync(join(content, name), text);
        spawnSync('tar', ['--format=ustar', '-czf', join(served, file), '-C', content, ...readdirSync(content)]);
        const archive = readFileSync(join(served, file));
        const sha512 = createHash('sha512').update(archive).digest('hex');
        description.version = version;
        for (const system of Object.keys(description.files)) {
          description.files[system] = { file, size: archive.length, sha512 };
        }
      });
    },
    async stop() {
      server.closeAllConnections();
      server.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
