import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from './browser.ts';
import type { DevtoolsPipe, Params } from './devtools-pipe.ts';

/** Sizes in inches; without them an A4 sheet with small margins. */
export type Paper = { paperWidth?: number; paperHeight?: number; marginTop?: number; marginBottom?: number };

const LOADED = `new Promise((resolve) => {
  if (document.readyState === 'complete') resolve();
  else addEventListener('load', resolve);
})`;

/** Gives a document as the pages of a PDF. A browser with a display prints in sight alone, so another one does it. */
export async function printToPdf(browser: string, address: string, paper: Paper = {}): Promise<Buffer> {
  const profile = await mkdtemp(join(tmpdir(), 'print-'));
  const { pipe, session, ended } = await openHiddenPage(browser, profile);
  const ask = (method: string, params?: Params) => pipe.send(method, params, session);
  try {
    const { errorText } = await ask('Page.navigate', { url: address });
    if (errorText) throw new Error(`Nothing to print: ${errorText}`);
    await ask('Runtime.evaluate', { expression: LOADED, awaitPromise: true });
    const { data } = await ask('Page.printToPDF', { printBackground: true, ...paper });
    return Buffer.from(data as string, 'base64');
  } finally {
    pipe.send('Browser.close').catch(() => {});
    await ended;
    await rm(profile, { recursive: true, force: true });
  }
}

function openHiddenPage(path: string, profile: string) {
  return new Promise<{ pipe: DevtoolsPipe; session: string; ended: Promise<unknown> }>((resolve, reject) => {
    const { pipe, ended } = startBrowser({ path, profile, isHeadless: true }, ({ method, params }) => {
      const { sessionId, targetInfo } = params as { sessionId: string; targetInfo?: { type: string } };
      if (method === 'Target.attachedToTarget' && targetInfo?.type === 'page')
        resolve({ pipe, session: sessionId, ended });
    });
    ended
      .then(({ lastWords }) => reject(new Error(`The browser ${path} has not started.\n${lastWords}`)))
      .catch(reject);
    pipe.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true }).catch(reject);
  });
}
