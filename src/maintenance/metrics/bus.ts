/*
 * Types the channel that carries metric events to the process that collects them.
 */
import type { Channel } from '#bus/contract.ts';
import type { MetricEvent } from './metrics.ts';

export interface PerformanceMetricsOperations {
  recordMetricEvent(event: MetricEvent): void;
}

export const PERFORMANCE_METRICS_BUS_CHANNEL: Channel<PerformanceMetricsOperations> = 'performanceMetricsBus';
