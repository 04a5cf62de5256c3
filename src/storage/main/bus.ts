import { createBus, createBusClient } from '#bus/core.ts';
import { mainInProcessTransport } from '#bus/main/in-process.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { DB_BUS_CHANNEL } from '../contract.ts';
import { dbBusHandlers } from './handlers.ts';

export const dbBus = createBus(DB_BUS_CHANNEL, dbBusHandlers, createWindowTransport(), { serializeErrors: true });

mainInProcessTransport.setHandlers(dbBusHandlers);

/** The same handlers for code of the main process, without a page. */
export const dbBusClientMain = createBusClient(DB_BUS_CHANNEL, mainInProcessTransport);
