import type { Worker } from 'node:worker_threads';
import type { BusApi, Handlers } from '#bus/contract.ts';
import { type BusServer, createBus, createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { createWorkerTransport } from '#bus/main/worker-thread.ts';
import { CHANNEL_NAME, FR_DRIVER_METHOD_NAMES } from '../channel.ts';
import type { FiscalOperations } from '../operations.ts';

export const createWorkerBusClient = (worker: Worker) => createBusClient(CHANNEL_NAME, createWorkerTransport(worker));

/** Passes every fiscal call of the pages on to the worker, unchanged and at once. */
export function registerFrDriverBus(getWorker: () => Worker, transport: BusServer = createWindowTransport()): void {
  const handlers = FR_DRIVER_METHOD_NAMES.map((name) => [
    name,
    async (...args: unknown[]) => {
      const { logger, meta } = args.pop() as BusApi;
      logger.debug('[FR_DRIVER_BUS] Отправка запроса из main процесса', name, args);
      // Asked for at each call: the thread of the last one may have ended since.
      const worker = createWorkerBusClient(getWorker());
      return (worker[name].withMeta(meta) as (...args: unknown[]) => Promise<unknown>)(...args);
    },
  ]);
  createBus(CHANNEL_NAME, Object.fromEntries(handlers) as Handlers<FiscalOperations>, transport).register();
}
