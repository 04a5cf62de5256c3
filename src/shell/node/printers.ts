import { execFile } from 'node:child_process';
import { readdir, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import type { PrintJob } from '../print-job.ts';
import { withFolder } from './files.ts';
import { printToPdf } from './pdf.ts';
import { serveRequest } from './requests.ts';
import { windowsPrinters } from './windows-printers.ts';

/** How long one document may take, from its text to the printer's yes. */
const PRINT_LIMIT = 60_000;

type Paper = { tapeWidth?: number; signal: AbortSignal };

/** A way to reach printers. */
export type Printers = {
  names(): Promise<string[]>;
  /** Settles when the printer has taken the document, and fails with the reason of its refusal. */
  print(printer: string, address: string, paper: Paper): Promise<void>;
};

type Options = {
  /** The program that draws the documents. */
  browser: string;
  /** A folder that stands in for every printer. */
  getFolder: () => string | undefined;
  /** Hears why the printers can't be listed. */
  onUnlisted: (failure: unknown) => void;
};

/** Lets our pages print without a question. */
export function servePrinters({ browser, getFolder, onUnlisted }: Options) {
  const system = process.platform === 'win32' ? windowsPrinters(browser) : cupsPrinters(browser);
  const find = () => {
    const folder = getFolder();
    return folder ? folderPrinter(browser, folder) : system;
  };
  // A computer without a printing service has no printers, and that is no error.
  serveRequest('shell:printers', () =>
    find()
      .names()
      .catch((failure) => {
        onUnlisted(failure);
        return [];
      }),
  );
  let last = Promise.resolve();
  serveRequest('shell:print', ([job]) => {
    // One after another, as they were asked for: so they lie in the printer's tray, too.
    const printed = last.then(() => print(find(), job as PrintJob));
    last = printed.catch(() => {});
    return printed;
  });
}

/** Our pages name an address of the web or hold the text itself: nothing that lies on this machine. */
const PRINTABLE = /^(https?|data):/i;

async function print(printers: Printers, { printer, document, tapeWidth }: PrintJob) {
  const paper = { tapeWidth, signal: AbortSignal.timeout(PRINT_LIMIT) };
  if ('address' in document) {
    if (!PRINTABLE.test(document.address)) throw new Error(`Not a document to print: ${document.address}`);
    return printers.print(printer, document.address, paper);
  }
  await withFolder(async (folder) => {
    // The browser refuses an address that holds a text of some megabytes.
    const path = join(folder, 'document.html');
    await writeFile(path, `<!doctype html><meta charset="utf-8">${NO_SCRIPTS}${document.html}`);
    await printers.print(printer, pathToFileURL(path).href, paper);
  });
}

/** Switched off in the browser itself, they would hold the printing up for ever. */
const NO_SCRIPTS = `<meta http-equiv="Content-Security-Policy" content="script-src 'none'">`;

const run = promisify(execFile);

/** The printers of Linux and macOS. */
const cupsPrinters = (browser: string): Printers => ({
  async names() {
    const { stdout } = await run('lpstat', ['-e']);
    return stdout.split('\n').filter(Boolean);
  },
  async print(printer, address, { tapeWidth, signal }) {
    const { data, height } = await printToPdf(browser, address, { tapeWidth, signal });
    // On its usual paper the printer would shrink the whole tape to one sheet.
    const media = tapeWidth ? ['-o', `media=Custom.${tapeWidth}x${Math.ceil(height)}mm`] : [];
    await withFolder(async (folder) => {
      const path = join(folder, 'document.pdf');
      await writeFile(path, data);
      await run('lp', ['-d', printer, ...media, path], { signal });
    });
  },
});

/** Keeps what is printed as numbered files. */
const folderPrinter = (browser: string, folder: string): Printers => ({
  names: async () => [basename(folder)],
  async print(_, address, paper) {
    const number = (await readdir(folder)).length + 1;
    const { data } = await printToPdf(browser, address, paper);
    await writeFile(join(folder, `${String(number).padStart(3, '0')}.pdf`), data);
  },
});
