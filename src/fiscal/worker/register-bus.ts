import type { BusApi, Handlers } from '#bus/contract.ts';
import { type BusServer, createBus } from '#bus/core.ts';
import { CHANNEL_NAME, FR_DRIVER_METHOD_NAMES, getErrorSerializer } from '../channel.ts';
import type { FiscalOperationName, FiscalOperations } from '../operations.ts';

type Operation = (...args: unknown[]) => unknown;

export interface FrWorkerBusOptions {
  /** Runs a command that belongs to a correlated call, for error reports. */
  trackOperation?: (
    area: string,
    name: string,
    operation: () => Promise<unknown>,
    correlationId: string,
  ) => Promise<unknown>;
  onTrackedCommand?: (name: FiscalOperationName) => void;
}

/** Serves every operation of `fr-driver` from the table, which is read at each call. */
export function registerFrWorkerBus(
  operations: { [Name in FiscalOperationName]: (...args: never[]) => unknown },
  transport: BusServer,
  { trackOperation = (_area, _name, operation) => operation(), onTrackedCommand }: FrWorkerBusOptions = {},
): void {
  const handlers = FR_DRIVER_METHOD_NAMES.map((name) => [
    name,
    async (...args: unknown[]) => {
      const busApi = args.pop() as BusApi;
      const { logger, meta } = busApi;
      logger.debug('[FR_DRIVER_BUS] Запрос в ККТ', name, args);
      try {
        const run = async () => (operations[name] as Operation)(...args);
        const result = meta
          ? await trackOperation('fr_command', name, run, meta.correlationId).finally(() => onTrackedCommand?.(name))
          : await run();
        // A register's log is its paper, and that names the buyers.
        logger.debug('[FR_WORKER_BUS] Результат от ККТ', name, name === 'sendLogs' ? '…' : result);
        return result;
      } catch (error) {
        logger.error('[FR_WORKER_BUS] Ошибка ККТ', name, error);
        throw serializeWorkerError(name, error, busApi);
      }
    },
  ]);
  createBus(CHANNEL_NAME, Object.fromEntries(handlers) as Handlers<FiscalOperations>, transport).register();
}

/** The failure as it crosses the bus: a fiscal error keeps its kind, any other names the operation. */
export function serializeWorkerError(method: FiscalOperationName, error: unknown, { logger }: BusApi): Error {
  try {
    const text = getErrorSerializer()!.toString(error);
    if (text) return new Error(text);
  } catch (reason) {
    logger.error('[FR_WORKER_BUS] Не удалось сериализовать ошибку ККТ', method, reason);
  }
  const message = error instanceof Error ? error.message : typeof error === 'string' ? error : 'Неизвестная ошибка ККТ';
  return new Error(`Неизвестная ошибка метода ${method}: ${message}`);
}
