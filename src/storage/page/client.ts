import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { DB_BUS_CHANNEL } from '../contract.ts';

export const dbBusClient = createBusClient(DB_BUS_CHANNEL, createWindowTransport());
