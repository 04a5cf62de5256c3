/*
 * Lets a page call the environment check that the main process serves.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { ENV_CHECK_BUS_CHANNEL } from '../bus.ts';

export const envCheckBusClient = createBusClient(ENV_CHECK_BUS_CHANNEL, createWindowTransport());
