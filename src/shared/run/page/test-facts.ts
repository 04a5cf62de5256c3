import { hearMeantPresses } from '../../page/meant-presses.ts';
import type { ProcessFacts } from '../registry.ts';

// What a window's start script sets: a test in the browser has none.
Object.assign(globalThis, {
  processFacts: {
    argv: [],
    env: { NODE_ENV: 'test' },
    platform: 'linux',
    release: '6.0',
    osVersion: 'test',
    arch: 'x64',
    appPath: '/app',
    userdataPath: '/user',
  } satisfies ProcessFacts,
});

hearMeantPresses();
