import { join, normalize } from 'node:path';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type BrowserCommand, type ProjectConfig } from 'vitest/node';
import { findBrowser } from './scripts/browser.mjs';
import type { KeyEvent } from './src/shared/page/scanner.fixture.ts';

type Files = Parameters<BaseSequencer['sort']>[0];

declare module 'vitest/browser' {
  interface BrowserCommands {
    /** Presses them one right after another; sent by `cdp()`, one may overtake another. */
    pressKeys(events: readonly KeyEvent[]): Promise<void>;
  }
}

const pressKeys: BrowserCommand<[events: readonly KeyEvent[]]> = async ({ context, page }, events) => {
  const devtools = await context.newCDPSession(page);
  await Promise.all(events.map((event) => devtools.send('Input.dispatchKeyEvent', event)));
  await devtools.detach();
};

/** Milliseconds that one step may take. */
const STEP = 60_000;

const browserArgs = [
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  // Each window would load the pages of an address bar that nobody sees, and keep a process in reserve.
  // Of two such lists the browser takes the last: those names of Playwright's that concern our pages stand here too.
  `--disable-features=${[
    'WebUIOmniboxPopup',
    'WebUIOmniboxAimPopup',
    'SpareRendererForSitePerProcess',
    'AvoidUnnecessaryBeforeUnloadCheckSync',
    'DestroyProfileOnBrowserClose',
    'OptimizationHints',
    'PaintHolding',
    'SuppressFullscreenFromUnfocusedView',
  ].join()}`,
];

/** The page gets no source maps, which are most of what it would load: Vitest reads the places of failures in the server's. */
const mapsStay: Plugin = {
  name: 'maps-stay',
  configureServer({ environments: { client } }) {
    const transform = client.transformRequest.bind(client);
    client.transformRequest = async (url) => {
      const result = await transform(url);
      return result && { ...result, map: { mappings: '' } };
    };
  },
};

/** Each file begins in a frame of its own, and would ask again for hundreds of modules, which don't change during `vitest run`. */
const modulesStay: Plugin = {
  name: 'modules-stay',
  configureServer({ middlewares }) {
    if (!process.argv.includes('run')) return;
    middlewares.use((_request, response, next) => {
      const setHeader = response.setHeader.bind(response);
      response.setHeader = (name, value) =>
        setHeader(name, name === 'Cache-Control' && value === 'no-cache' ? 'max-age=31536000, immutable' : value);
      next();
    });
  },
};

/** A clean clone knows no durations and begins with the largest files: these last longer, the longest first. */
const LONGEST = [
  'src/shared/page/meant-presses.browser.test.tsx',
  'e2e/update.test.ts',
  'e2e/buyers.test.ts',
  'e2e/unfinished.test.ts',
  'e2e/broken-sales.test.ts',
  'e2e/days/every-maker.test.ts',
  'e2e/hands.test.ts',
  'e2e/hurry.test.ts',
  'e2e/shift.test.ts',
  'e2e/bad-answers.test.ts',
  'e2e/days/days.test.ts',
].map((path) => join(import.meta.dirname, path));

class LongestFirst extends BaseSequencer {
  override async sort(files: Files) {
    const group = ({ project }: Files[0]) => project.config.sequence.groupOrder;
    const place = ({ moduleId }: Files[0]) => LONGEST.indexOf(normalize(moduleId)) + 1 || LONGEST.length + 1;
    const sorted = await super.sort(files);
    return sorted.sort((a, b) => group(a) - group(b) || place(a) - place(b));
  }
}

const endToEnd = (name: string, files: Pick<ProjectConfig, 'include' | 'isolate' | 'setupFiles'>) => ({
  extends: true as const,
  test: {
    name,
    ...files,
    globalSetup: 'e2e/build.ts',
    testTimeout: 1_200_000,
    hookTimeout: 1_200_000,
    // Each starts a register with a browser of its own, after the others.
    sequence: { groupOrder: 1 },
  },
});

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    reporters: ['dot'],
    silent: 'passed-only',
    // A busy machine must not fail a test; one that hangs still ends.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    // A step that hangs ends before its test does, and says what it waits for.
    expect: { poll: { timeout: STEP } },
    setupFiles: ['scripts/patience.mjs'],
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'stand-ins/**/*.test.ts'],
          exclude: ['src/**/*.browser.test.{ts,tsx}'],
          environment: 'node',
          pool: 'threads',
          // A thread for each file would be half of the work.
          isolate: false,
          setupFiles: ['scripts/begin-anew.mjs'],
        },
      },
      {
        // What reads the local clock runs once more far from the machine's own zone; a thread can't have one of its own.
        extends: true,
        test: {
          name: 'zone',
          include: ['src/**/*.zone.test.ts'],
          environment: 'node',
          pool: 'forks',
          env: { TZ: 'America/St_Johns' },
        },
      },
      {
        extends: true,
        plugins: [react(), mapsStay, modulesStay],
        optimizeDeps: {
          include: ['react', 'react-dom', 'react-dom/client', 'react/jsx-dev-runtime', 'react/jsx-runtime'],
        },
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.{ts,tsx}'],
          setupFiles: ['src/shared/run/page/test-facts.ts'],
          browser: {
            enabled: true,
            headless: true,
            commands: { pressKeys },
            screenshotFailures: false,
            viewport: { width: 1366, height: 768 },
            locators: { testIdAttribute: 'data-test' },
            provider: playwright({
              launchOptions: { executablePath: findBrowser(), args: browserArgs },
              actionTimeout: STEP,
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      // A scenario needs no process of its own, whose start and packages cost as much as its sign-in.
      endToEnd('e2e', { include: ['e2e/*.test.ts'], isolate: false, setupFiles: ['e2e/go-on.ts'] }),
      // What plays a part of the register puts itself in the place of global things.
      endToEnd('e2e-parts', { include: ['e2e/*/**/*.test.ts'] }),
    ],
  },
});
