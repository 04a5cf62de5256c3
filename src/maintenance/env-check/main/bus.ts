import { join } from 'node:path';
import type { Handlers } from '#bus/contract.ts';
import { createBus, createBusClient } from '#bus/core.ts';
import { createProcessHost, type ProcessHost } from '#bus/main/process-host.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { createUtilityProcessTransport, startWorkerProcess } from '#bus/main/worker-process.ts';
import { getAppPath, registry } from '#shared/run/registry.ts';
import {
  ENV_CHECK_BUS_CHANNEL,
  ENV_CHECK_WORKER_BUS_CHANNEL,
  type EnvCheckOperations,
  type EnvCheckResult,
} from '../bus.ts';

const envCheckProcess = createProcessHost(
  () => startWorkerProcess(join(getAppPath(), 'envCheckWorker.js')),
  'проверки окружения',
);
export const resetEnvCheckWorker = () => envCheckProcess.reset();

/** The check in a process of its own: started by the first call, kept for the next ones. */
export const createEnvCheckWorkerClient = (host: ProcessHost = envCheckProcess) => ({
  async check() {
    const transport = createUtilityProcessTransport(await host.getWorker());
    const answer = await createBusClient(ENV_CHECK_WORKER_BUS_CHANNEL, transport).check();
    // A failure of the worker travels on as the answer that it is: the page's client fails with it.
    return answer as EnvCheckResult | undefined;
  },
});
const envCheckWorkerClient = createEnvCheckWorkerClient();

const envCheckBusHandlers: Handlers<EnvCheckOperations> = {
  check: async () => (registry.isWin32 ? envCheckWorkerClient.check() : undefined),
};

export const envCheckBus = createBus(ENV_CHECK_BUS_CHANNEL, envCheckBusHandlers, createWindowTransport(), {
  serializeErrors: true,
});
