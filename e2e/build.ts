import { spawnSync } from 'node:child_process';
import { join } from 'node:path';

/** The tests start the register that is built: never one of yesterday. */
export default function buildFirst() {
  const { status } = spawnSync(process.execPath, [join(import.meta.dirname, '../scripts/run.mjs'), 'build'], {
    stdio: 'inherit',
  });
  if (status !== 0) throw new Error('The register could not be built; the lines above say why.');
}
