/*
 * Connects the page to the sync channel; an error arrives as text and `failureFromText` makes a
 * failure of it.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { failureFromText } from '../../errors.ts';
import { SYNC_BUS_CHANNEL } from '../contract.ts';

export const syncBusClient = createBusClient(
  SYNC_BUS_CHANNEL,
  createWindowTransport({ errorSerializer: () => ({ fromString: failureFromText }) }),
);
