import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, resolve } from 'node:path';

/** The address under which the process that uses a folder can be reached; the system frees it when the process ends. */
function addressOf(folder: string): string {
  const name = `register-${createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 32)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  if (process.platform === 'linux') return `\0${name}`;
  return join(folder, 'running.sock');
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
    if (await isReached(address)) return undefined;
    // The address was a file, and its owner ended without taking it away.
    rmSync(address, { force: true });
  }
}

const isReached = (address: string) =>
  new Promise<boolean>((settle) => {
    const other = connect(address);
    other.on('error', () => settle(false));
    other.on('close', (hadError) => settle(!hadError)).resume();
  });
