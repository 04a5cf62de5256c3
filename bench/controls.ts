/*
 * Bundles the gallery's measuring module in memory, runs it in a headless browser page and turns
 * the timings it returns into two figures. The page's address is answered by an intercepting
 * route, so no server is needed. The route must stand before the navigation, and the script must
 * be added after it, because a navigation discards the globals of the page before.
 */
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { chromium } from 'playwright';
import { build, type Rolldown } from 'vite';
import { findBrowser } from '../scripts/browser.mjs';
import type { measure } from '../src/ui-kit/gallery/measure.tsx';
import type { Figure } from './figure.ts';
import { LIMITS } from './limits.ts';

/**
 * The bundle creates this global in the page through its `iife` format and `name`; in Node it
 * doesn't exist, so only code passed to `evaluate` can use it.
 */
declare const controls: { measure: typeof measure };

const ADDRESS = 'https://controls.invalid/';

async function buildPage() {
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    plugins: [react()],
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: {
        entry: join(import.meta.dirname, '../src/ui-kit/gallery/measure.tsx'),
        formats: ['iife'],
        name: 'controls',
      },
    },
  })) as Rolldown.RolldownOutput[];
  const files = built.flatMap(({ output }) => output);
  return {
    script: files.map((file) => (file.type === 'chunk' ? file.code : '')).join('\n'),
    styles: files.map((file) => (file.type === 'asset' ? String(file.source) : '')).join('\n'),
  };
}

export default async function controlsGroup(): Promise<Figure[]> {
  const { script, styles } = await buildPage();
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--disable-quic', '--no-first-run', '--disable-background-networking'],
  });
  try {
    const page = await browser.newPage({ viewport: { width: 1366, height: 768 } });
    // With a timeout of 0 this settles only on an uncaught page error, which then wins the race
    // below instead of leaving the measurement waiting.
    const failure = page.waitForEvent('pageerror', { timeout: 0 }).then((error) => Promise.reject(error));
    // A page of its own origin has a local storage, where the language stands.
    await page.route(ADDRESS, (route) => route.fulfill({ contentType: 'text/html', body: `<style>${styles}</style>` }));
    await page.goto(ADDRESS);
    await page.addScriptTag({ content: script });
    const { list, row, modal } = await Promise.race([page.evaluate(() => controls.measure()), failure]);
    // A row at 2 ms and a list at 100 ms give 0.02, within the limit of 0.022.
    return [
      {
        name: 'one changed row of 1000 against drawing the list',
        measured: row / list,
        limit: LIMITS.controls.row,
        unit: 'times',
      },
      {
        name: 'opening a window with fields over that list',
        measured: modal,
        limit: LIMITS.controls.modal,
        unit: 'ms',
      },
    ];
  } finally {
    await browser.close();
  }
}
