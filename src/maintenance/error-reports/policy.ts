import { DravikError } from '#api/errors.ts';
import { logger } from '#shared/logger/logger.ts';
import { registry } from '#shared/run/registry.ts';
import { isAbortedError } from '#shared/utils/request-errors.ts';
import type { ExceptionValue, ReportEvent } from './event.ts';
import { identify, type ReportType } from './identify.ts';
import { readReportInstallationEnv } from './installation.ts';
import { prepareLegacyErrorEvent } from './legacy-errors.ts';
import { redactErrorEvent } from './redact.ts';
import { circumstances, header, isEverydayError, leaveBreadcrumb, post } from './reporter.ts';
import { stackOf } from './stack.ts';
import { POLICY_SYSTEMS } from './vocabulary.ts';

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
  isEverydayError(error) || isAbortedError(error) || (error instanceof DravikError && error.kind !== 'unknown-error');

function describe(error: unknown, { isUnhandled = false, operation, correlationId, frVendor }: Details): ReportEvent {
  const [type, ...causes] = flatten(identify(error));
  const mechanism = { type: isUnhandled ? 'global' : 'generic', handled: !isUnhandled };
  const values: ExceptionValue[] = [
    ...causes.map((cause) => ({ type: cause })),
    { type, mechanism, stacktrace: stackOf(error) },
  ];
  const { process, screen, breadcrumbs } = circumstances();
  const { contexts, ...common } = header();
  const { country } = readReportInstallationEnv();
  return {
    ...common,
    platform: 'javascript',
    exception: { values },
    breadcrumbs,
    tags: { process, platform: registry.platform, country, operation, screen, fr_vendor: frVendor },
    contexts: {
      ...contexts,
      operation: { correlation_id: correlationId },
      error_policy: { codes: codesOf(error, frVendor) },
    },
  };
}

/** Whoever reports has trouble enough: this never fails. */
function report(build: () => ReportEvent, originalException?: unknown) {
  try {
    post(redactErrorEvent(prepareLegacyErrorEvent(build(), { originalException })));
  } catch (failure) {
    logger.error('Отчёт об ошибке не составлен', failure);
  }
}

/** Reports an error that was caught, and goes on: what was thrown is its caller's business. */
export function reportException(error: unknown, details: Details = {}) {
  if (details.isUnhandled || !isExpected(error)) report(() => describe(error, details), error);
}

/** How a process of the browser has ended. */
export type CrashDetails = { type: string; reason?: string; exitCode?: number };

/** Reports a process that has died and can't speak for itself. */
export function reportCrash(details: CrashDetails) {
  report(() => {
    const { contexts, ...common } = header();
    const tags = { 'event.process': details.type, platform: registry.platform };
    return { ...common, platform: 'native', level: 'fatal', tags, contexts: { ...contexts, shell: { details } } };
  });
}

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
