import { spawn } from 'node:child_process';
import { registry } from '#shared/run/registry.ts';

/** Starts the register anew; whoever keeps a line to this process does it himself. */
export function startAgain(): Promise<unknown> {
  if (process.connected) return new Promise<unknown>((sent) => process.send!('start again', sent));
  const args = [...process.execArgv, ...registry.argv.slice(1)];
  spawn(process.execPath, args, { detached: true, windowsHide: true, stdio: 'inherit' }).unref();
  return Promise.resolve();
}
