/*
 * Shapes a finished summary into a transaction and gives it to a sender that is configured at run
 * time. Marks that were never set are left out rather than sent as gaps. A failure while building
 * or sending is logged and goes no further, so it can't disturb the code that finished the metric.
 */
import { logger } from '#shared/logger/logger.ts';
import type { MetricDefinition, Summary } from '../definitions.ts';

/** A finished metric as the crash-report service takes it; times are milliseconds from the metric's origin. */
export type ReportTransaction = {
  type: 'transaction';
  /** The metric's id, with its variant after a dot. */
  transaction: string;
  measurements: Record<string, number>;
  spans: { name: string; start: number; end: number }[];
  extra: Record<string, unknown>;
};

type Sender = (event: ReportTransaction) => void;
let send: Sender | undefined;

/** Without a sender the metrics stand in the log alone. */
export function configurePerformanceMetricsReporter(sender: Sender | undefined) {
  send = sender;
}

export function buildReportTransaction(
  id: string,
  { measurements, durations, pairs, variant }: MetricDefinition,
  summary: Summary,
): ReportTransaction {
  const { metrics, values, extra, rssMb } = summary;
  const steps = [
    ...Object.entries(durations),
    ...pairs.map((pair) => [pair[0].replace(/_started$/, ''), pair] as const),
  ];
  // The map merges steps of one name: sync appears in both lists of the start-up but gives one
  // span.
  const spans = [...new Map(steps)].flatMap(([name, pair]) => {
    const [start, end] = pair.map((mark) => metrics[mark]);
    // Zero is a valid time, hence the comparison with undefined.
    return start === undefined || end === undefined ? [] : { name, start, end };
  });
  // No variant, or an empty one, leaves the bare id.
  const variantName = variant?.(summary);
  // On equal names extras win over values, and rssMb over both.
  return {
    type: 'transaction',
    transaction: variantName ? `${id}.${variantName}` : id,
    measurements: Object.fromEntries(
      measurements.flatMap((name) => (metrics[name] === undefined ? [] : [[name, metrics[name]]])),
    ),
    spans,
    extra: { ...values, ...extra, rssMb },
  };
}

export function sendMetricToReporter(id: string, definition: MetricDefinition, summary: Summary) {
  try {
    send?.(buildReportTransaction(id, definition, summary));
  } catch (error) {
    logger.error(`[${id}] не удалось отправить метрики в сервис отчётов об ошибках: ${(error as Error).message}`);
  }
}
