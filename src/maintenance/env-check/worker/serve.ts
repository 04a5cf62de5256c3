import type { Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { utilityProcessTransport } from '#bus/worker/process.ts';
import { logger } from '#shared/logger/logger.ts';
import { build } from '#shared/run/build.ts';
import { registry } from '#shared/run/registry.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import { ENV_CHECK_WORKER_BUS_CHANNEL, type EnvCheckOperations, type EnvCheckResult } from '../bus.ts';
import type { EnvCheckServiceConfigProvider } from './config.ts';
import { checkCountry } from './country.ts';
import { checkDrivers } from './drivers.ts';
import { checkPrograms } from './programs.ts';
import { checkServices } from './services.ts';

const ENV_CHECK_TIMEOUT_MS = 5000;

export const realRuntime = {
  isWindows: registry.isWin32,
  isProd: build.IS_PROD,
  checkServices,
  checkCountry,
  checkPrograms,
  checkDrivers,
};
type Runtime = typeof realRuntime;

/** Nothing for a check that fails or takes too long. */
async function runCheck<T>(name: string, check: () => Promise<T>): Promise<T | undefined> {
  try {
    return await within(ENV_CHECK_TIMEOUT_MS, check());
  } catch (failure) {
    const isLate = failure instanceof TimeLimitError;
    const error = isLate ? new Error(`Таймаут проверки ${ENV_CHECK_TIMEOUT_MS} мс`) : failure;
    logger.error(`Проверка ${name} не удалась`, error);
    return undefined;
  }
}

export function createEnvCheck(
  provider: EnvCheckServiceConfigProvider,
  runtime: Runtime = realRuntime,
): Handlers<EnvCheckOperations> {
  return {
    async check() {
      if (!runtime.isWindows) return undefined;
      const config = await provider.getConfig(runtime.isProd);
      if (!config) {
        logger.info('Отсутствует конфиг сервиса проверки окружения - пропускаем проверку');
        return undefined;
      }
      logger.info('Начата проверка окружения', config);
      const [country, services, programs, drivers] = await Promise.all([
        runCheck('страны', () => runtime.checkCountry()),
        runCheck('служб', () => runtime.checkServices(config.services)),
        runCheck('программ', () => runtime.checkPrograms(config.programs)),
        runCheck('драйверов', () => runtime.checkDrivers(config.drivers)),
      ]);
      const result: EnvCheckResult = {
        ...(country && { country }),
        ...(services && { services }),
        ...(programs && { programs }),
        ...(drivers && { drivers }),
      };
      logger.info('Завершена проверка окружения', result);
      return result;
    },
  };
}

/** Serves the check to the main process. */
export function registerEnvCheckWorkerBus(provider: EnvCheckServiceConfigProvider, runtime?: Runtime) {
  createBus(ENV_CHECK_WORKER_BUS_CHANNEL, createEnvCheck(provider, runtime), utilityProcessTransport).register();
}
