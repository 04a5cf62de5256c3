/*
 * Boils the errors of a whole diagnostic down to one sentence. The mapper gathers the failures of
 * the three sources into one list; a single failure with a known status may get a sentence of its
 * own, and anything less clear gets the general one. Failures of the orchestrator are told apart
 * further by method and status.
 */
import type { CheckError, OrchestratorMethod } from './check-error.ts';
import { PIoTDiagnosticTxt } from './texts.ts';

type Failure = Partial<CheckError> & { method?: OrchestratorMethod };
type Source = 'env' | 'esm' | 'orchestrator';
/** How each check of a diagnostic went, as far as its errors go. */
export type CheckOutcomes = {
  readonly [Name in Source]?: { status: string; error?: Failure | readonly Failure[] };
};

/**
 * These three lists name the methods for which the statuses 204, 400 and 500, in this order, have
 * a special sentence.
 */
const REGISTERED = ['status', 'instanceInfo', 'lm'];
const UPDATED = [...REGISTERED, 'settings'];
const WORTH_ANOTHER_TRY = ['instanceInfo', 'lm', 'dkktList'];

function textOfOrchestrator({ httpStatus, method, message }: Failure): string {
  // A failure without a method belongs to no list and so ends at the general sentence.
  const isOneOf = (methods: readonly string[]) => method !== undefined && methods.includes(method);
  const text = message?.trim();
  if (httpStatus === 204 && isOneOf(REGISTERED)) return PIoTDiagnosticTxt('check-error.kkt-not-registered');
  if (httpStatus === 400 && isOneOf(UPDATED)) return PIoTDiagnosticTxt('check-error.update-required');
  // Has to do with "status" alone, which is in no list for 500; a message of mere spaces counts as
  // none.
  if (httpStatus === 500 && method === 'status') {
    return text
      ? PIoTDiagnosticTxt('check-error.esp-status', { text })
      : PIoTDiagnosticTxt('check-error.esp-status-empty');
  }
  if (httpStatus === 500 && isOneOf(WORTH_ANOTHER_TRY)) return PIoTDiagnosticTxt('check-error.retry');
  return PIoTDiagnosticTxt('check-error.execution');
}

/** The one sentence that a whole diagnostic has for its errors; nothing when there were none. */
export function piotDiagnosticErrorToTextMapper(result: CheckOutcomes): string | undefined {
  const errors = (['env', 'esm', 'orchestrator'] as const).flatMap((source) => {
    // The default keeps an error status without details in the count, as an empty failure.
    const { status, error = {} } = result[source] ?? {};
    if (status !== 'error') return [];
    // Makes a list of one out of a single failure and leaves a list as it is.
    const failures = [error].flat();
    // An empty list still means that the check failed, so an empty failure takes its place.
    return (failures.length > 0 ? failures : [{}]).map((failure: Failure) => ({ source, failure }));
  });
  const [first, ...others] = errors;
  if (!first) return undefined;
  const { source, failure } = first;
  // Comes before the timeout, so an environment check that ran out of time gets the general
  // sentence too.
  if (others.length > 0 || source === 'env' || failure.httpStatus === undefined) {
    return PIoTDiagnosticTxt('check-error.execution');
  }
  if (failure.httpStatus === -1) return PIoTDiagnosticTxt('check-error.timeout');
  if (source === 'orchestrator') return textOfOrchestrator(failure);
  return PIoTDiagnosticTxt(failure.httpStatus === 500 ? 'check-error.esm' : 'check-error.execution');
}
