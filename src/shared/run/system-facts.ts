/*
 * Gives one set of facts about the workstation and the software, chosen once at load: the real
 * ones, or fixed ones in an automated UI run. Both have the same shape, so readers needn't know
 * which they got.
 */
import { build } from './build.ts';
import { appRandomUUID } from './ids.ts';
import { registry } from './registry.ts';
import { testEnv } from './test-env.ts';

/** Facts of the workstation and of the running software; time and identifier are new at every read. */
export type SystemService = {
  readonly platform: string;
  readonly release: string;
  readonly osVersion: string;
  readonly arch: string;
  readonly softwareVersion: string;
  readonly now: Date;
  readonly randomUUID: string;
};

const real: SystemService = {
  platform: registry.platform,
  release: registry.release,
  osVersion: registry.osVersion,
  arch: registry.arch,
  softwareVersion: build.VERSION,
  // A getter, since a plain property would keep the time of loading.
  get now() {
    return new Date();
  },
  get randomUUID() {
    return appRandomUUID();
  },
};

const fixed: SystemService = {
  platform: 'win32',
  release: '0.0',
  osVersion: 'Windows 10 Enterprise',
  arch: 'x86',
  softwareVersion: '0.1',
  get now() {
    // Each read gets its own Date, so changing one doesn't alter the next.
    return new Date('2022-02-01T10:00:00+03:00');
  },
  randomUUID: '88fcb92e-c9b0-5598-85f1-f1b92d109d6e',
};

export const systemService = testEnv.IS_UI_TEST ? fixed : real;
