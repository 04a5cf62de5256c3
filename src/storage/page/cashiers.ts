/*
 * Gives page code a bus client for the cashiers channel over the window transport.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { CASHIERS_BUS_CHANNEL } from '../contract.ts';

export const cashiersApiClient = createBusClient(CASHIERS_BUS_CHANNEL, createWindowTransport());
