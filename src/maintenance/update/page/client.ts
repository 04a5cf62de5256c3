import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { UPDATE_APP_BUS_CHANNEL } from '../bus.ts';

export const updateAppBusClient = createBusClient(UPDATE_APP_BUS_CHANNEL, createWindowTransport());
