import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { logger } from '#shared/logger/logger.ts';
import { getAppPath } from '#shared/run/registry.ts';
import type { FrWorkerData } from '../worker-data.ts';

const TERMINATION_LIMIT = 3000;

const startThread = (workerData: FrWorkerData) => new Worker(join(getAppPath(), 'frWorker.js'), { workerData });

/** The fiscal worker thread: started by the first call, and by the next one after it has ended. */
export function createFrWorkerHost(start: (workerData: FrWorkerData) => Worker = startThread) {
  let running: Worker | undefined;

  function getWorkerInstance(workerData: FrWorkerData): Worker {
    if (running) return running;
    const worker = start(workerData);
    worker.on('error', (error) => logger.error('WORKER ERROR', error));
    worker.on('exit', (code) => {
      logger.info('WORKER EXIT', code);
      if (running === worker) running = undefined;
    });
    running = worker;
    return worker;
  }

  /** Waits for the end of the thread, but not for ever. */
  async function terminateWorker(): Promise<void> {
    if (!running) return;
    const ended = running
      .terminate()
      .then(() => logger.info('Воркер успешно завершён'))
      .catch((error) => logger.error('Ошибка при завершении воркера', error));
    await Promise.race([ended, delay(TERMINATION_LIMIT, undefined, { ref: false })]);
  }

  return { getWorkerInstance, terminateWorker };
}
