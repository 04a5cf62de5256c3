import { basename } from 'node:path';
import koffi from 'koffi';
import { playAtol } from './atol.ts';
import { playAtol10 } from './atol10.ts';
import { playPirit } from './pirit.ts';
import { PlayedRegister } from './register.ts';

/** By the name of the library's file. */
const LIBRARIES: Record<string, (path: string) => unknown> = {
  libfptr10: (path) => playAtol10(new PlayedRegister(path)),
  'libfptr10_10.10.8.0': (path) => playAtol10(new PlayedRegister(path)),
  libfptr: (path) => playAtol(new PlayedRegister(path, true)),
  PiritLib: (path) => playPirit(new PlayedRegister(path, true)),
};

// With this module imported first, a process finds the makers' libraries played; the variable names the registers' memory.
const load = koffi.load;
const memory = process.env.PLAYED_REGISTERS;
koffi.load = (path, ...options) => {
  // On Windows ATOL's has another name.
  const name = basename(String(path))
    .replace(/\.(so|dll|dylib)$/, '')
    .replace(/^fptr/, 'libfptr');
  const play = memory && LIBRARIES[name];
  return play ? (play(`${memory}-${name}.json`) as ReturnType<typeof load>) : load(path, ...options);
};
