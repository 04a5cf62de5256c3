/*
 * Brings up the worker's side of the fiscal driver: loads the bundle, makes the table of
 * operations from it and registers that table on the bus. If loading or making fails, a table with
 * the known method names takes its place, and its operations throw the reason.
 */
import type { BusServer } from '#bus/core.ts';
import { trackOperation } from '#maintenance/error-reports/policy.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { logger } from '#shared/logger/logger.ts';
import { FR_DRIVER_METHOD_NAMES } from '../channel.ts';
import { FRDriverException, installFiscalErrors } from '../errors.ts';
import type { FrWorkerData } from '../worker-data.ts';
import type { OperationTable } from './operations.ts';
import { registerFrWorkerBus } from './register-bus.ts';

type DriverBundle = { makeOperations(workerData: FrWorkerData): OperationTable };

/** Serves `fr-driver` in this thread. Calls that come meanwhile wait until the first handler is registered. */
export async function startFrWorker(
  transport: BusServer,
  workerData: FrWorkerData = {},
  loadBundle: () => Promise<DriverBundle> = () => import('./bundle.ts'),
): Promise<void> {
  installFiscalErrors();
  marksService.updateCountryInstance(workerData.country ?? 'ru');
  const operations = await loadBundle()
    .then(({ makeOperations }) => makeOperations(workerData))
    .catch(operationsWithoutDrivers);
  let vendor: string | undefined;
  const { makeFRprovider } = operations;
  // The original is taken out of the table first, or the wrapper would call itself. The vendor is
  // noted before the provider is made, so a failed switch counts under the vendor that was asked
  // for.
  operations.makeFRprovider = (request) => {
    vendor = request.vendorType;
    return makeFRprovider(request);
  };
  registerFrWorkerBus(operations, transport, {
    // Handed over as a function because the vendor is still undefined at registration and may
    // change later.
    trackOperation: (area, name, run, id) => trackOperation(area, name, run, id, () => vendor),
  });
}

/** Every call tells why there are no drivers; unanswered, it would wait for ever. */
function operationsWithoutDrivers(reason: unknown): OperationTable {
  logger.error('Драйверы ККТ не загружены', reason);
  const fail = () => {
    throw new FRDriverException(`Драйверы ККТ не загружены. ${reason}`);
  };
  return Object.fromEntries(FR_DRIVER_METHOD_NAMES.map((name) => [name, fail])) as unknown as OperationTable;
}
