import { createHash } from 'node:crypto';
import { openSync, rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, resolve } from 'node:path';

/** Where the process that uses a folder can be reached: in the folder itself, so that no other user can take the place. */
function addressOf(folder: string): string {
  // The system cuts an address after some hundred characters, and a folder's path may be longer.
  if (process.platform === 'linux') return `/proc/self/fd/${openSync(folder, 'r')}/running.sock`;
  if (process.platform === 'darwin') return join(folder, 'running.sock');
  return `\\\\.\\pipe\\register-${createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 32)}`;
}

/**
 * Makes this process the only one that uses the folder, until it ends or releases it. Where another one does already,
 * that one hears of this start and the answer is nothing.
 */
export async function claimFolder(folder: string, onOtherStart: () => void): Promise<{ release(): void } | undefined> {
  const address = addressOf(folder);
  const server = createServer((other) => {
    other.on('error', () => {}).end();
    onOtherStart();
  });
  for (;;) {
    const code = await new Promise<string | undefined>((settle) => {
      server.once('error', (failure: NodeJS.ErrnoException) => settle(failure.code));
      server.listen(address, () => settle(undefined));
    });
    if (code === undefined) return { release: () => void server.close() };
    if (code !== 'EADDRINUSE') throw new Error(`${folder} cannot be claimed: ${code}`);
    const found = madeAt(address);
    if (await isReached(address)) return undefined;
    // Its owner ended without taking the file away. A third start may have put its own there since.
    if (madeAt(address) === found) rmSync(address, { force: true });
  }
}

const madeAt = (address: string) => statSync(address, { throwIfNoEntry: false })?.ctimeMs;

const isReached = (address: string) =>
  new Promise<boolean>((settle) => {
    const other = connect(address);
    other.on('error', () => settle(false));
    other.on('close', (hadError) => settle(!hadError)).resume();
  });
