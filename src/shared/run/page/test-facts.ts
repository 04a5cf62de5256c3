import { vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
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

/** Whoever clicks has read what is there, which takes a test no time: what is typed tells the page so. `dblClick` hurries. */
const locators: Locator = Object.getPrototypeOf(page.getByRole('button'));
const { click } = locators;
locators.click = async function (this: Locator, options) {
  // One that never comes is told of by the click.
  await vi.waitFor(() => this.element()).catch(() => {});
  document.dispatchEvent(new Event('input'));
  await click.call(this, options);
};
