import { readFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wav': 'audio/wav',
  '.mp3': 'audio/mpeg',
};

/** An origin of ours that no name server can take over; the shell answers its requests out of a folder. */
export const OWN_ORIGIN = 'https://register.invalid';

/** What our pages may run: the files of this folder, and no script that a text has brought in. */
export const OWN_SCRIPTS_ONLY = "script-src 'self'; base-uri 'none'";

export type PageFile = { status: number; type: string; body: Buffer };

/** The file behind an address of our own origin. */
export async function readPageFile(folder: string, url: string): Promise<PageFile> {
  const root = resolve(folder);
  try {
    const path = join(root, decodeURIComponent(new URL(url).pathname));
    if (path.startsWith(root + sep)) {
      return { status: 200, type: TYPES[extname(path)] ?? 'application/octet-stream', body: await readFile(path) };
    }
  } catch {
    // Answered as missing, like a folder or a name that leads out of the pages.
  }
  return { status: 404, type: 'text/plain; charset=utf-8', body: Buffer.from(`${url}: no such file`) };
}
