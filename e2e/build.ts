import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { build } from 'vite';
import { PLAYED_REGISTERS } from './register.ts';

/** The tests start the register that is built: never one of yesterday. */
export default async function buildFirst() {
  const { status } = spawnSync(process.execPath, [join(import.meta.dirname, '../scripts/run.mjs'), 'build'], {
    stdio: 'inherit',
  });
  if (status !== 0) throw new Error('The register could not be built; the lines above say why.');
  // Each process that drives a played register begins with this: in one piece that takes a fraction of the time.
  await build({
    configFile: false,
    logLevel: 'warn',
    ssr: { noExternal: true, external: ['koffi'] },
    build: {
      ssr: join(import.meta.dirname, '../stand-ins/native/install.ts'),
      outDir: dirname(PLAYED_REGISTERS),
      rolldownOptions: { output: { entryFileNames: 'install.mjs' } },
    },
  });
  const forMainThreads =
    "import { isMainThread } from 'node:worker_threads';\nif (isMainThread) await import('./install.mjs');\n";
  writeFileSync(PLAYED_REGISTERS, forMainThreads);
}
