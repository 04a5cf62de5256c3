import { spawn } from 'node:child_process';

const OPENERS: Partial<Record<NodeJS.Platform, [program: string, ...args: string[]]>> = {
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  darwin: ['open'],
};

/** Opens a web address in the system's browser. */
export function openExternal(address: string) {
  const { protocol, href } = new URL(address);
  // The system would run whatever program another address names.
  if (protocol !== 'http:' && protocol !== 'https:') throw new Error(`Not a web address: ${address}`);
  const [program, ...args] = OPENERS[process.platform] ?? ['xdg-open'];
  return new Promise<void>((resolve, reject) => {
    spawn(program, [...args, href], { stdio: 'ignore', detached: true })
      .on('error', reject)
      .on('spawn', resolve)
      .unref();
  });
}
