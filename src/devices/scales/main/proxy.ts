/*
 * Makes a scales driver whose calls are carried out by a separate worker process. Each call waits
 * for the one before it, asks the host for the current worker, and gets a limited time to answer.
 * A timeout, a rejection or an answer that carries an error ends that worker, and the caller gets
 * the error. The connection dies with the process, so after a failure the scales have to be
 * connected again before they can weigh.
 */
import { join } from 'node:path';
import { createBusClient } from '#bus/core.ts';
import { createProcessHost, type ProcessHost } from '#bus/main/process-host.ts';
import { createUtilityProcessTransport, startWorkerProcess } from '#bus/main/worker-process.ts';
import { logger } from '#shared/logger/logger.ts';
import { getAppPath } from '#shared/run/registry.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import { SCALES_WORKER_BUS_CHANNEL, type ScalesDriver } from '../driver.ts';

/** A driver that hangs takes its whole process along: in milliseconds, how long each call may take. */
const LIMITS = { connect: 7000, getWeight: 4000, closeConnection: 4000 };

/**
 * Proxies made without a host of their own share this one, and with it the process.
 */
export const scalesProcess = createProcessHost(
  () => startWorkerProcess(join(getAppPath(), 'scalesWorker.js')),
  'весов',
);

/** Scales whose driver runs in a process of its own. One call at a time; a call that fails ends the process. */
export function createScalesWorkerProxy(host: ProcessHost = scalesProcess, limits = LIMITS): ScalesDriver {
  // One queue for all three operations of a proxy; a second proxy on the same host has its own and
  // does not wait for this one.
  const inTurn = oneByOne();

  async function ask<Name extends keyof ScalesDriver>(
    name: Name,
    args: Parameters<ScalesDriver[Name]>,
  ): Promise<Awaited<ReturnType<ScalesDriver[Name]>>> {
    // Asked for at each call, since the failure of an earlier call may have ended the process it
    // used.
    const worker = await host.getWorker();
    const client = createBusClient(SCALES_WORKER_BUS_CHANNEL, createUtilityProcessTransport(worker));
    try {
      const call = client[name] as (...args: unknown[]) => Promise<object | string | undefined>;
      const answer = await within(limits[name], call(...args));
      // A failure can also arrive as an ordinary answer with an `error` field. It is thrown inside
      // the `try` so that it ends the process like any other. `closeConnection` answers
      // `undefined`, which the type test lets through.
      if (typeof answer === 'object' && 'error' in answer) throw new Error(String(answer.error));
      return answer as Awaited<ReturnType<ScalesDriver[Name]>>;
    } catch (failure) {
      // Names the call that hung; other errors pass on unchanged.
      const error = failure instanceof TimeLimitError ? new Error(`Таймаут вызова весов «${name}»`) : failure;
      logger.error('Ошибка весов, перезапуск процесса', name, error);
      // Naming the worker keeps a late failure from ending a newer process. The wait comes before
      // the throw, so the next call in the queue does not meet the dying one.
      await host.reset(worker);
      throw error;
    }
  }

  const call =
    <Name extends keyof ScalesDriver>(name: Name) =>
    (...args: Parameters<ScalesDriver[Name]>) =>
      inTurn(() => ask(name, args));

  return {
    connect: call('connect'),
    getWeight: call('getWeight'),
    closeConnection: call('closeConnection'),
  };
}
