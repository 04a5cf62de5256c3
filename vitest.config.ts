import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { BaseSequencer } from 'vitest/node';
import { findBrowser } from './scripts/browser.mjs';

const browserArgs = [
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
];

type Files = Parameters<BaseSequencer['sort']>[0];

/** A clean clone knows no durations and begins with the largest files: the days are small, and last longest. */
class DaysFirst extends BaseSequencer {
  override async sort(files: Files) {
    const group = ({ project }: Files[0]) => project.config.sequence.groupOrder;
    const isDays = ({ moduleId }: Files[0]) => Number(moduleId.endsWith('e2e/days/days.test.ts'));
    const sorted = await super.sort(files);
    return sorted.sort((a, b) => group(a) - group(b) || isDays(b) - isDays(a));
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: DaysFirst },
    reporters: ['dot'],
    silent: 'passed-only',
    // A busy machine must not fail a test; one that hangs still ends.
    testTimeout: 30_000,
    // A step that hangs ends before its test does, and says what it waits for.
    expect: { poll: { timeout: 10_000 } },
    retry: process.env.CI ? 1 : 0,
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.{ts,tsx}', 'stand-ins/**/*.test.ts'],
          exclude: ['src/**/*.browser.test.{ts,tsx}'],
          environment: 'node',
          pool: 'threads',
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
        plugins: [react()],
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
            screenshotFailures: false,
            viewport: { width: 1366, height: 768 },
            locators: { testIdAttribute: 'data-test' },
            provider: playwright({
              launchOptions: { executablePath: findBrowser(), args: browserArgs },
              actionTimeout: 10_000,
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          globalSetup: 'e2e/build.ts',
          testTimeout: 180_000,
          hookTimeout: 120_000,
          // Each starts a register with a browser of its own: after the others, and only a few at once.
          sequence: { groupOrder: 1 },
          maxWorkers: 4,
        },
      },
    ],
  },
});
