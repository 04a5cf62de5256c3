/*
 * Builds the probe page with Vite into a fresh temporary folder, starts a headless shell on it and
 * joins the same browser from outside through its profile folder. A test gets the shell, its main
 * window and the driver's view of that window together, and has to call `close` at the end, which
 * stops the shell and deletes the folder.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { type ShellOptions, startShell } from '#shell/node/shell.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { buildConstants } from '../../scripts/build-constants.mjs';
import { joinBrowser } from '../register.ts';

/** Opens a shell whose pages hold the probe: "index.html", and "other.html" for a popup. */
export async function openShell(routePopup: ShellOptions['routePopup']) {
  const folder = mkdtempSync(join(tmpdir(), 'shell-'));
  const pages = join(folder, 'pages');
  await build({
    configFile: false,
    logLevel: 'error',
    define: buildConstants(),
    build: {
      outDir: pages,
      lib: { entry: join(import.meta.dirname, 'probe.ts'), formats: ['es'], fileName: 'probe' },
    },
  });
  for (const name of ['index', 'other']) {
    writeFileSync(
      join(pages, `${name}.html`),
      `<title>${name}</title><input><script type="module" src="probe.js"></script>`,
    );
  }
  const profile = join(folder, 'browser');
  const { shell, main } = await startShell({
    browser: { path: findBrowser()!, profile, isHeadless: true, args: ['--remote-debugging-port=0'] },
    pages: { folder: pages },
    main: {},
    routePopup,
  });
  main.load('index.html');
  const windows = await joinBrowser(profile);
  const page = windows.pages()[0]!;
  // The probe is a module script, which runs only after the HTML has been parsed, so a test that
  // came earlier could find no `probe`.
  await page.waitForFunction('globalThis.probe');
  return {
    shell,
    main,
    page,
    windows,
    // The browser's profile lies inside the folder, so the shell has to be closed before the
    // folder goes.
    async close() {
      await shell.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
