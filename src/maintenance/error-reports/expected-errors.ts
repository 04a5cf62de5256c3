import { pick, wholeNumber } from './safe-values.ts';

type Fields = Record<string, unknown>;

/** Counts of the errors that the policy expects, as the crash-report service gets them. */
export type ExpectedErrorMetric = {
  event_id?: string;
  release?: string;
  environment?: string;
  dist?: string;
  start_timestamp?: number;
  timestamp?: number;
  tags?: Fields;
  contexts?: { trace?: Fields };
  measurements?: { expected_error_total?: { value?: unknown } };
  spans?: { data?: Fields }[];
};

const OPERATION = 'app.expected_errors';
const OTHER_RULE = 'SERR-31';

const word = (value: unknown) => pick(/^[a-z_]{1,40}$/, value) ?? 'unknown';
const count = (value: unknown) => wholeNumber(value, 0) ?? 0;

/** The safe copy of an expected-error metric. */
export function redactExpectedErrorMetric(event: ExpectedErrorMetric) {
  const { event_id, release, environment, dist, start_timestamp, timestamp } = event;
  const trace_id = pick(/^[0-9a-f]{32}$/, event.contexts?.trace?.trace_id) ?? '0'.repeat(32);
  const parent_span_id = trace_id.slice(0, 16);
  const total = count(event.measurements?.expected_error_total?.value);
  return {
    event_id,
    release,
    environment,
    dist,
    start_timestamp,
    timestamp,
    type: 'transaction',
    transaction: OPERATION,
    tags: { process: word(event.tags?.process) },
    contexts: { trace: { trace_id, span_id: parent_span_id, op: OPERATION, status: 'ok' } },
    measurements: { expected_error_total: { value: total, unit: 'none' } },
    spans: (event.spans ?? []).map(({ data = {} }, index) => ({
      trace_id,
      span_id: (index + 1).toString(16).padStart(16, '0'),
      parent_span_id,
      op: 'expected_error',
      start_timestamp,
      timestamp,
      data: {
        rule: pick(/^SERR-(0[1-9]|[12]\d|3[01])$/, data.rule) ?? OTHER_RULE,
        operation: word(data.operation),
        outcome: word(data.outcome),
        count: count(data.count),
      },
    })),
  };
}
