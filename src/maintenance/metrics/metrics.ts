import type { Extra, MetricId, Values } from './definitions.ts';

export type MetricEvent = {
  metric: MetricId;
  /** Taken where it happened: the way to the main process must not count. */
  at: number;
} & (
  | { type: 'begin' }
  | { type: 'mark'; name: string; extra?: Extra }
  | { type: 'value'; name: string; value: number | string }
  | { type: 'finish'; values?: Values }
);

export type Recorder = (event: MetricEvent) => void;
export type Metric = ReturnType<typeof createMarker>;

/** How a metric is marked, in whatever process. */
export function createMarker(id: MetricId, record: Recorder) {
  return {
    begin: (now = Date.now()) => record({ metric: id, type: 'begin', at: now }),
    mark: (name: string, extra?: Extra) => record({ metric: id, type: 'mark', at: Date.now(), name, extra }),
    /** Kept until the metric finishes. */
    value: (name: string, value: number | string) => record({ metric: id, type: 'value', at: Date.now(), name, value }),
    finish: ({ values }: { values?: Values } = {}) => record({ metric: id, type: 'finish', at: Date.now(), values }),
  };
}

/** A metric that may end without a result: a sign-in that the cashier gives up. */
function cancellable({ begin, mark, finish }: Metric) {
  let isActive = false;
  return {
    begin(now?: number) {
      isActive = true;
      begin(now);
    },
    mark(name: string, extra?: Extra) {
      if (isActive) mark(name, extra);
    },
    finish(params?: { values?: Values }) {
      if (!isActive) return;
      isActive = false;
      finish(params);
    },
    cancel() {
      isActive = false;
    },
  };
}

/** The register's metrics, the same in every process; the main process collects what all of them record. */
export const createMetrics = (create: (id: MetricId) => Metric) => ({
  startupMetric: create('startup'),
  authMetric: cancellable(create('auth')),
  syncMetric: create('sync'),
  piotDiagnosticMetric: create('piotDiagnostic'),
});
