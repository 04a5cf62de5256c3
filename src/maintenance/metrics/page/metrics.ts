/*
 * Offers the page the same metrics, but sends each event over the bus to be collected.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { PERFORMANCE_METRICS_BUS_CHANNEL } from '../bus.ts';
import { createMarker, createMetrics } from '../metrics.ts';

const client = createBusClient(PERFORMANCE_METRICS_BUS_CHANNEL, createWindowTransport());

/**
 * The marker stamps the time before sending, and callers don't wait for delivery.
 */
export const { startupMetric, authMetric, syncMetric, piotDiagnosticMetric } = createMetrics((id) =>
  createMarker(id, (event) =>
    runInBackground(client.recordMetricEvent(event), `[${id}] событие ${event.type} не записано`),
  ),
);
