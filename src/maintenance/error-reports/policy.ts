import { DravikError } from '#api/errors.ts';
import { build } from '#shared/run/build.ts';
import { registry } from '#shared/run/registry.ts';
import { isAbortedError } from '#shared/utils/request-errors.ts';
import type { Breadcrumb, ExceptionValue, ReportEvent } from './event.ts';
import { identify, type ReportType } from './identify.ts';
import { readReportInstallationEnv } from './installation.ts';
import { prepareLegacyErrorEvent } from './legacy-errors.ts';
import { redactErrorEvent } from './redact.ts';
import { stackOf } from './stack.ts';
import { POLICY_SYSTEMS } from './vocabulary.ts';

const KEPT_BREADCRUMBS = 50;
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

/** Hands one event on; its fate is nobody's business. */
function post(event: object) {
  const address = reporter?.getAddress();
  if (!reporter || !address) return;
  sent = sent.filter((time) => Date.now() - time < MINUTE);
  if (sent.push(Date.now()) > MOST_IN_MINUTE) return;
  const headers = { 'Content-Type': 'application/json' };
  reporter.post(address, { method: 'POST', headers, body: JSON.stringify(event) }).catch(() => {});
}

const header = () => {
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

const flatten = ({ type, causes = [] }: ReportType): string[] => [type, ...causes.flatMap(flatten)];

type Details = {
  /** Nobody has caught it. */
  isUnhandled?: boolean;
  operation?: string;
  correlationId?: string;
  /** The maker of the fiscal register that was at work. */
  frVendor?: string;
};

/** The code of a maker's library tells more than any text, and names nobody. */
function codesOf(error: unknown, frVendor = '') {
  const system = POLICY_SYSTEMS.find((name) => frVendor.startsWith(name));
  const { code } = (error ?? {}) as { code?: unknown };
  return system && Number.isInteger(code) ? [{ system, code }] : [];
}

/** An outage, an expired sign-in and a work given up are no faults of the program. */
const isExpected = (error: unknown) =>
  reporter?.isExpected?.(error) ||
  isAbortedError(error) ||
  (error instanceof DravikError && error.kind !== 'unknown-error');

/** Reports an error that was caught, and goes on: what was thrown is its caller's business. */
export function reportException(error: unknown, details: Details = {}) {
  const { isUnhandled = false, operation, correlationId, frVendor } = details;
  if (!isUnhandled && isExpected(error)) return;
  const mechanism = { type: isUnhandled ? 'global' : 'generic', handled: !isUnhandled };
  const [type, ...causes] = flatten(identify(error));
  const values: ExceptionValue[] = [
    ...causes.map((cause) => ({ type: cause })),
    { type, mechanism, stacktrace: stackOf(error) },
  ];
  const { contexts, ...common } = header();
  report(
    {
      ...common,
      platform: 'javascript',
      exception: { values },
      breadcrumbs,
      tags: {
        process: reporter?.process,
        platform: registry.platform,
        country: readReportInstallationEnv().country,
        operation,
        screen,
        fr_vendor: frVendor,
      },
      contexts: {
        ...contexts,
        operation: { correlation_id: correlationId },
        error_policy: { codes: codesOf(error, frVendor) },
      },
    },
    error,
  );
}

/** How a process of the browser has ended. */
export type CrashDetails = { type: string; reason?: string; exitCode?: number };

/** Reports a process that has died and can't speak for itself. */
export function reportCrash(details: CrashDetails) {
  const { contexts, ...common } = header();
  const tags = { 'event.process': details.type, platform: registry.platform };
  report({ ...common, platform: 'native', level: 'fatal', tags, contexts: { ...contexts, shell: { details } } });
}

const report = (event: ReportEvent, originalException?: unknown) =>
  post(redactErrorEvent(prepareLegacyErrorEvent(event, { originalException })));

/** Runs a command and leaves its steps for the reports that may follow. */
export async function followOperation<T>(
  operation: string,
  command: string,
  run: () => Promise<T>,
  correlationId: string,
): Promise<T> {
  const common = { operation, command, correlation_id: correlationId };
  const start = performance.now();
  let outcome = 'error';
  leaveBreadcrumb('app.operation', { ...common, phase: 'start' });
  try {
    const result = await run();
    outcome = 'ok';
    return result;
  } finally {
    const duration_ms = Math.round(performance.now() - start);
    leaveBreadcrumb('app.operation', { ...common, phase: 'end', outcome, duration_ms });
  }
}

/** The same, and reports a failure, which stays the caller's as it was. */
export async function trackOperation<T>(
  operation: string,
  command: string,
  run: () => Promise<T>,
  correlationId: string,
  getFrVendor = (): string | undefined => undefined,
): Promise<T> {
  try {
    return await followOperation(operation, command, run, correlationId);
  } catch (failure) {
    reportException(failure, { operation, correlationId, frVendor: getFrVendor() });
    throw failure;
  }
}
