/*
 * Collects metric events in the main process, whether marked here or received over the bus. Both
 * ways meet in one handler, which finds the recorder by metric id. Building the metrics registers
 * their recorders at load, before the bus is created. A finished run goes on to the reporter.
 */
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { logger } from '#shared/logger/logger.ts';
import { PERFORMANCE_METRICS_BUS_CHANNEL } from '../bus.ts';
import { METRICS, type MetricDefinition, type MetricId, type Summary } from '../definitions.ts';
import { createMarker, createMetrics, type Metric, type MetricEvent, type Recorder } from '../metrics.ts';
import { createMetricCollector } from './collector.ts';
import { sendMetricToReporter } from './reporter.ts';

const START_VARIABLE = 'APP_PROCESS_START_MS';

/**
 * An unset, unreadable or zero variable falls back to the clock less the uptime.
 */
const startOfProcess = () => Number(process.env[START_VARIABLE]) || Math.round(Date.now() - process.uptime() * 1000);

/**
 * One recorder per id; registering again replaces the former.
 */
const recorders = new Map<MetricId, Recorder>();

/** Has the events of a metric, from whatever process, go to this recorder. */
export const registerMetricRecorder = (id: MetricId, recorder: Recorder) => void recorders.set(id, recorder);

export function handleMetricBusEvent(event: MetricEvent) {
  const record = recorders.get(event.metric);
  if (record) record(event);
  else logger.error(`[${event.metric}] нет коллектора для события ${event.type}`);
}

type MetricOptions = MetricDefinition & { id: MetricId; resolveOriginMs?: (begunAt: number) => number };

/** Collects a metric here and reports it when it has finished. */
export function createPerformanceMetric({ id, resolveOriginMs, ...definition }: MetricOptions): Metric {
  const report = (summary: Summary) => sendMetricToReporter(id, definition, summary);
  registerMetricRecorder(id, createMetricCollector(id, definition, report, resolveOriginMs));
  // Local marks take the same path as those from the bus.
  return createMarker(id, handleMetricBusEvent);
}

/**
 * Only the start-up shifts its origin; the others count from their begin event.
 */
const metrics = createMetrics((id) =>
  createPerformanceMetric({ id, ...METRICS[id], resolveOriginMs: id === 'startup' ? startOfProcess : undefined }),
);
export const { authMetric, syncMetric, piotDiagnosticMetric } = metrics;

export const startupMetric = {
  ...metrics.startupMetric,
  /** Begins with the process, and with the one that started it for us, if there was one. */
  begin(now?: number) {
    // Set only when empty, so a start inherited through the environment stays the origin. It is
    // written before begin, which reads it to place the run's origin.
    process.env[START_VARIABLE] ||= String(startOfProcess());
    metrics.startupMetric.begin(now);
  },
};

export const performanceMetricsBus = createBus(
  PERFORMANCE_METRICS_BUS_CHANNEL,
  { recordMetricEvent: (event) => handleMetricBusEvent(event) },
  createWindowTransport(),
);
