import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { logger } from '#shared/logger/logger.ts';
import { PERFORMANCE_METRICS_BUS_CHANNEL } from '../bus.ts';
import { METRICS, type MetricId } from '../definitions.ts';
import { createMetrics, type MetricEvent } from '../metrics.ts';
import { createMetricCollector } from './collector.ts';
import { sendMetricToReporter } from './reporter.ts';

const START_VARIABLE = 'APP_PROCESS_START_MS';

const startOfProcess = () => Number(process.env[START_VARIABLE]) || Math.round(Date.now() - process.uptime() * 1000);

const collect = (id: MetricId, originOf?: () => number) =>
  createMetricCollector(id, METRICS[id], (summary) => sendMetricToReporter(id, METRICS[id], summary), originOf);

const collectors: Record<MetricId, (event: MetricEvent) => void> = {
  startup: collect('startup', startOfProcess),
  auth: collect('auth'),
  sync: collect('sync'),
  piotDiagnostic: collect('piotDiagnostic'),
};

export function handleMetricBusEvent(event: MetricEvent) {
  if (Object.hasOwn(collectors, event.metric)) collectors[event.metric](event);
  else logger.error(`[${event.metric}] нет коллектора для события ${event.type}`);
}

const metrics = createMetrics(handleMetricBusEvent);
export const { authMetric, syncMetric, piotDiagnosticMetric } = metrics;

export const startupMetric = {
  ...metrics.startupMetric,
  /** Begins with the process, and with the one that started it for us, if there was one. */
  begin(now?: number) {
    process.env[START_VARIABLE] ||= String(startOfProcess());
    metrics.startupMetric.begin(now);
  },
};

export const performanceMetricsBus = createBus(
  PERFORMANCE_METRICS_BUS_CHANNEL,
  { recordMetricEvent: (event) => handleMetricBusEvent(event) },
  createWindowTransport(),
);
