import { build } from '#shared/run/build.ts';
import { registry } from '#shared/run/registry.ts';
import { type Breadcrumb, KEPT_BREADCRUMBS } from './event.ts';
import { readReportInstallationEnv } from './installation.ts';

/** A screen that fails at each drawing must not fill the line. */
const MOST_IN_MINUTE = 20;
const MINUTE = 60_000;

export type Reporter = {
  process: 'main' | 'renderer' | 'worker';
  /** Asked at each report: without an address nothing leaves the process. */
  getAddress: () => string | undefined;
  /** What this process meets every day and mends by itself. */
  isExpected?: (error: unknown) => boolean;
  post: (
    address: string,
    request: { method: string; headers: Record<string, string>; body: string },
  ) => Promise<unknown>;
};

let reporter: Reporter | undefined;
const breadcrumbs: Breadcrumb[] = [];
/** Its own breadcrumb is soon pushed out by the requests. */
let screen: unknown;
let sent: number[] = [];

/** Until a process has called this, it reports nothing. */
export function startErrorReports(given: Reporter | undefined) {
  reporter = given;
}

const seconds = () => Date.now() / 1000;

/** What happened before an error: the last steps go along with its report. */
export function leaveBreadcrumb(category: string, data: Record<string, unknown>) {
  if (category === 'app.screen') screen = data.screen;
  breadcrumbs.push({ category, timestamp: seconds(), data });
  if (breadcrumbs.length > KEPT_BREADCRUMBS) breadcrumbs.shift();
}

/** Where an error has happened, and after what. */
export const circumstances = () => ({ process: reporter?.process, screen, breadcrumbs });

export const isEverydayError = (error: unknown) => reporter?.isExpected?.(error) ?? false;

/** Hands one event on; its fate is nobody's business. */
export function post(event: object) {
  const address = reporter?.getAddress();
  if (!reporter || !address) return;
  sent = sent.filter((time) => performance.now() - time < MINUTE);
  if (sent.length >= MOST_IN_MINUTE) return;
  sent.push(performance.now());
  const headers = { 'Content-Type': 'application/json' };
  reporter.post(address, { method: 'POST', headers, body: JSON.stringify(event) }).catch(() => {});
}

/** What every event tells of the register. */
export const header = () => {
  const { installationId: id } = readReportInstallationEnv();
  return {
    event_id: crypto.randomUUID().replaceAll('-', ''),
    timestamp: seconds(),
    release: build.VERSION,
    environment: build.ENV_NAME,
    user: { id },
    contexts: { installation: { id }, device: { arch: registry.arch }, os: { version: registry.release } },
  };
};

/** A finished metric, which holds our own words and numbers alone. */
export const reportTransaction = (event: { type: 'transaction' }) => post({ ...header(), ...event });
