/*
 * Puts a ScalesDriver on the worker's bus and logs how each call ends.
 */
import type { Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { utilityProcessTransport } from '#bus/worker/process.ts';
import { logger } from '#shared/logger/logger.ts';
import { SCALES_WORKER_BUS_CHANNEL, type ScalesDriver } from '../driver.ts';

/**
 * Receives a call that has already begun and hands back the same result or the same failure, so
 * logging changes nothing for the caller.
 */
async function tell<Answer>(operation: string, answer: Promise<Answer>): Promise<Answer> {
  try {
    const result = await answer;
    logger.debug('[SCALES_WORKER_BUS] Результат от весов', operation, result);
    return result;
  } catch (failure) {
    logger.error('[SCALES_WORKER_BUS] Ошибка весов', operation, failure);
    // Without this the caller would get undefined as if the call had succeeded.
    throw failure;
  }
}

/** Serves one pair of scales to the main process. */
export function registerScalesWorkerBus(scales: ScalesDriver) {
  const handlers: Handlers<ScalesDriver> = {
    connect: (port) => tell('connect', scales.connect(port)),
    getWeight: () => tell('getWeight', scales.getWeight()),
    closeConnection: () => tell('closeConnection', scales.closeConnection()),
  };
  createBus(SCALES_WORKER_BUS_CHANNEL, handlers, utilityProcessTransport).register();
}
