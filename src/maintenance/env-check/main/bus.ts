import { join } from 'node:path';
import type { Handlers } from '#bus/contract.ts';
import { createBus, createBusClient } from '#bus/core.ts';
import { createProcessHost, type ProcessHost } from '#bus/main/process-host.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { createUtilityProcessTransport, startWorkerProcess } from '#bus/main/worker-process.ts';
import { getAppPath, registry } from '#shared/run/registry.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import {
  ENV_CHECK_BUS_CHANNEL,
  ENV_CHECK_WORKER_BUS_CHANNEL,
  type EnvCheckOperations,
  type EnvCheckResult,
} from '../bus.ts';

type Addresses = Pick<RetailSettings, 'envCheckConfigUrl' | 'geolocationUrl'>;

/** The check in a process of its own: started by the first call, kept for the next ones. */
export const createEnvCheckWorkerClient = (host: ProcessHost) => ({
  async check() {
    const transport = createUtilityProcessTransport(await host.getWorker());
    const answer = await createBusClient(ENV_CHECK_WORKER_BUS_CHANNEL, transport).check();
    // A failure of the worker travels on as the answer that it is: the page's client fails with it.
    return answer as EnvCheckResult | undefined;
  },
});

/** Checks the workstation's environment for the pages; `getAddresses` tells whom the check asks on the network. */
export function createEnvCheckBus(getAddresses: () => Addresses) {
  const host = createProcessHost(() => {
    const { envCheckConfigUrl, geolocationUrl } = getAddresses();
    return startWorkerProcess(join(getAppPath(), 'envCheckWorker.js'), [envCheckConfigUrl, geolocationUrl]);
  }, 'проверки окружения');
  const worker = createEnvCheckWorkerClient(host);
  const handlers: Handlers<EnvCheckOperations> = {
    check: async () => (registry.isWin32 ? worker.check() : undefined),
  };
  return {
    envCheckBus: createBus(ENV_CHECK_BUS_CHANNEL, handlers, createWindowTransport(), { serializeErrors: true }),
    resetEnvCheckWorker: () => host.reset(),
  };
}
