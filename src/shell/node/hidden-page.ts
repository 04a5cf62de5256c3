/*
 * Runs a piece of work on one document in a browser started for it alone, whose profile is a
 * temporary folder. `prepare` fills that folder first; then the browser starts, its page is
 * attached and navigated, and the work begins once the document has loaded. However that goes, the
 * browser has ended before the folder is removed.
 */
import { startBrowser } from './browser.ts';
import type { DevtoolsPipe, Params } from './devtools-pipe.ts';
import { withFolder } from './files.ts';

export type HiddenPage = {
  ask(method: string, params?: Params): Promise<Params>;
  evaluate(expression: string): Promise<unknown>;
};

type Options = {
  /** The browser's program. */
  browser: string;
  signal: AbortSignal;
  /** A browser that speaks to printers itself needs a window; it stands out of sight. */
  hasWindow?: boolean;
  args?: readonly string[];
  /** Fills the browser's new profile before it starts. */
  prepare?: (profile: string) => Promise<void>;
};

/**
 * A document that is already complete fires no further load event, so waiting for one alone could
 * last forever.
 */
const LOADED = `new Promise((resolve) => {
  if (document.readyState === 'complete') resolve();
  else addEventListener('load', resolve);
})`;

/** Opens a document in a browser of its own, which ends with the work on it. */
export const withHiddenPage = <T>(address: string, options: Options, work: (page: HiddenPage) => Promise<T>) =>
  withFolder(async (profile) => {
    try {
      await options.prepare?.(profile);
      return await openIn(profile, address, options, work);
    } catch (failure) {
      // An abort kills the browser, which shows up here as some other failure; the caller gets the
      // signal's own reason.
      options.signal.throwIfAborted();
      throw failure;
    }
  });

async function openIn<T>(
  profile: string,
  address: string,
  { browser, signal, hasWindow = false, args }: Options,
  work: (page: HiddenPage) => Promise<T>,
) {
  let attach: (session: string) => void;
  const attached = new Promise<string>((resolve) => {
    attach = resolve;
  });
  const { pipe, ended } = startBrowser(
    { path: browser, profile, isHeadless: !hasWindow, args, signal },
    ({ method, params }) => {
      const { sessionId, targetInfo } = params as { sessionId: string; targetInfo?: { type: string } };
      if (method === 'Target.attachedToTarget' && targetInfo?.type === 'page') attach(sessionId);
    },
  );
  // Never fulfils, and rejects after an orderly end too; by then the race is settled and ignores
  // it.
  const failed = ended.then(({ lastWords }) => {
    throw new Error(`The browser ${browser} has ended.\n${lastWords}`);
  });
  try {
    return await Promise.race([failed, load(pipe, attached, address).then(work)]);
  } finally {
    // Fails where the browser is gone already, which is just as good.
    pipe.send('Browser.close').catch(() => {});
    await ended;
  }
}

async function load(pipe: DevtoolsPipe, attached: Promise<string>, address: string): Promise<HiddenPage> {
  // Sent without a session, to the browser itself; the session that all later commands carry comes
  // with the event that this sets off.
  await pipe.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
  const session = await attached;
  const ask = (method: string, params?: Params) => pipe.send(method, params, session);
  const evaluate = async (expression: string) => {
    const { result } = await ask('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    return (result as { value?: unknown }).value;
  };
  const { errorText } = await ask('Page.navigate', { url: address });
  if (errorText) throw new Error(`Nothing to print: ${errorText}`);
  await evaluate(LOADED);
  return { ask, evaluate };
}
