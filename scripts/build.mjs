// Builds the register into dist/, or into the folder that is named: the windows' pages and the entry of each Node process.
import { existsSync, readdirSync } from 'node:fs';
import { cp, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'vite';
import { buildConstants } from './build-constants.mjs';

const root = join(import.meta.dirname, '..');
const outDir = process.argv[2] ?? join(root, 'dist');

/** What starts each process, under its name in dist/. */
const ENTRIES = {
  'main/entry': 'src/main/entry.ts',
  'main/register': 'src/main/register.ts',
  frWorker: 'src/fiscal/worker/entry.ts',
  frNativeWorker: 'src/fiscal/worker/native/entry.ts',
  dbWorker: 'src/storage/worker/entry.ts',
  syncWorker: 'src/api/sync/worker/entry.ts',
  scalesWorker: 'src/devices/scales/worker/entry.ts',
  envCheckWorker: 'src/maintenance/env-check/worker/entry.ts',
};

const entries = Object.entries(ENTRIES).map(([name, path]) => [name, join(root, path)]);

/** What a build writes, beside which the installation keeps its settings: a renamed migration would run twice. */
const BUILT = /^(main|shared|pages|migrations|images)$|\.js(\.map)?$/;
for (const name of existsSync(outDir) ? readdirSync(outDir) : []) {
  if (BUILT.test(name)) await rm(join(outDir, name), { recursive: true, maxRetries: 5 });
}

const shared = { configFile: false, logLevel: 'warn', define: buildConstants() };

await Promise.all([
  build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn', build: { outDir: join(outDir, 'pages') } }),
  // One plain script, which a window runs beside the scripts of a foreign page.
  build({
    ...shared,
    build: {
      outDir,
      emptyOutDir: false,
      lib: {
        entry: join(root, 'src/page/help-desk-chat.ts'),
        formats: ['iife'],
        name: 'helpDeskChat',
        fileName: () => 'help-desk-chat.js',
      },
    },
  }),
  build({
    ...shared,
    // What only runs as it was installed stays outside; everything else starts faster in one piece.
    ssr: { noExternal: true, external: ['better-sqlite3', 'koffi', 'serialport'] },
    build: {
      ssr: true,
      target: 'node20',
      outDir,
      emptyOutDir: false,
      minify: false,
      sourcemap: true,
      rolldownOptions: {
        input: Object.fromEntries(entries),
        output: { entryFileNames: '[name].js', chunkFileNames: 'shared/[name].js' },
      },
    },
  }),
]);

// Where a path has Cyrillic letters, `cpSync` ends some versions of Node without a word, and `rmSync` removes nothing.
await cp(join(root, 'src/migrations'), join(outDir, 'migrations'), { recursive: true });
const icon = 'pos-update-status-available.png';
await cp(join(root, 'src/ui-kit/images', icon), join(outDir, 'images', icon));
