import { execFile } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { withHiddenPage } from './hidden-page.ts';
import type { Printers } from './printers.ts';

const LIST = '[Console]::OutputEncoding = [Text.Encoding]::UTF8; (Get-Printer).Name';

async function names() {
  const options = ['-NoProfile', '-NonInteractive', '-Command', LIST];
  const { stdout } = await promisify(execFile)('powershell', options, { windowsHide: true });
  return stdout.split(/\r?\n/).filter(Boolean);
}

/** The choice that a person would have made last in the browser's print window. */
const preferences = (printer: string) => ({
  printing: {
    print_preview_sticky_settings: {
      appState: JSON.stringify({
        version: 2,
        recentDestinations: [{ id: printer, origin: 'local', account: '' }],
        selectedDestinationId: printer,
        isHeaderFooterEnabled: false,
        isCssBackgroundEnabled: true,
      }),
    },
  },
});

const PRINTED = `new Promise((resolve) => {
  addEventListener('afterprint', resolve, { once: true });
  print();
})`;

/** Windows has no command that prints a PDF: a browser does, which asks nothing and prints on the printer of its profile. */
export const windowsPrinters = (browser: string): Printers => ({
  names,
  async print(printer, address, { signal }) {
    // The browser would take the system's standard printer instead.
    if (!(await names()).includes(printer)) throw new Error(`No such printer: ${printer}`);
    await withHiddenPage(
      address,
      {
        browser,
        signal,
        hasWindow: true,
        args: ['--kiosk-printing', '--window-position=-32000,-32000'],
        async prepare(profile) {
          await mkdir(join(profile, 'Default'));
          await writeFile(join(profile, 'Default', 'Preferences'), JSON.stringify(preferences(printer)));
        },
      },
      ({ evaluate }) => evaluate(PRINTED),
    );
  },
});
