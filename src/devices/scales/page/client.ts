/*
 * Gives the page a client for the scales' operations, with failures from the main process
 * translated on arrival.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { SCALES_BUS_CHANNEL } from '../bus.ts';
import { translateFailure } from '../texts.ts';

export const scalesBusClient = createBusClient(
  SCALES_BUS_CHANNEL,
  createWindowTransport({ errorSerializer: () => ({ fromString: translateFailure }) }),
);
