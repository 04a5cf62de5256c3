import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { withNodeOption } from './register.ts';

/** For the `env` of a register: each of its processes runs this first. */
export const runFirst = (script: string) =>
  withNodeOption(`--import=data:text/javascript,${encodeURIComponent(script)}`);

/** For the `env` of a register that believes it runs on another system than this one. */
export const onSystem = (platform: NodeJS.Platform) =>
  runFirst(`Object.defineProperty(process, 'platform', { value: '${platform}' })`);

/** For the `env` of a register whose disk is full as long as `marker` exists. */
export const withDisk = (marker: string) => ({
  ...withNodeOption(`--import=${pathToFileURL(join(import.meta.dirname, 'full-disk.mjs'))}`),
  FULL_DISK: marker,
});
