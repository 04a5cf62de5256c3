import { createHash } from 'node:crypto';
import { closeSync, constants, openSync, rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

/** Where the process that uses a folder can be reached: in the folder itself, so that no other user can take the place. */
function addressOf(folder: string): string {
  // The system cuts an address after some hundred characters, and a folder's path may be longer.
  if (process.platform === 'linux') return `/proc/self/fd/${openSync(folder, 'r')}/running.sock`;
  if (process.platform === 'darwin') return join(folder, 'running.sock');
  return `\\\\.\\pipe\\register-${createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 32)}`;
}

/** Node's own library lets nobody else open a file of Windows with it, for as long as the process lives. */
const UV_FS_O_EXLOCK = 0x1000_0000;

/** The lock of a folder of Windows, where several processes may own one pipe; nothing when another one has it. */
function lock(folder: string): number | undefined {
  try {
    return openSync(join(folder, 'running.lock'), constants.O_RDWR | constants.O_CREAT | UV_FS_O_EXLOCK);
  } catch (failure) {
    if ((failure as NodeJS.ErrnoException).code !== 'EBUSY') throw failure;
    return undefined;
  }
}

/** For how long the owner of a lock may not answer, in milliseconds: it is ending, or a virus scanner. */
const SILENCE_LIMIT = 3000;

/** Waits for the lock; nothing when its owner has heard of this start, or runs with rights that keep it from hearing. */
async function waitForLock(folder: string, address: string): Promise<number | undefined> {
  for (const deadline = performance.now() + SILENCE_LIMIT; ; await pause(50)) {
    const file = lock(folder);
    if (file !== undefined || (await isReached(address)) || performance.now() > deadline) return file;
  }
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
  const isWindows = process.platform === 'win32';
  const file = isWindows ? await waitForLock(folder, address) : undefined;
  if (isWindows && file === undefined) return undefined;
  const release = () => void server.close(() => file !== undefined && closeSync(file));
  for (;;) {
    const code = await new Promise<string | undefined>((settle) => {
      server.once('error', (failure: NodeJS.ErrnoException) => settle(failure.code));
      server.listen(address, () => settle(undefined));
    });
    if (code === undefined) return { release };
    if (code !== 'EADDRINUSE' || isWindows) throw new Error(`${folder} cannot be claimed: ${code}`);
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
