import { getCOMPortList } from '#shared/serial-ports/main/list.ts';
import type { FrWorkerData } from '../worker-data.ts';
import { fiscalOperations, type OperationTable } from './operations.ts';
import { FRProvider, vendorSwitch } from './registry.ts';

/** The operations over all drivers. It is loaded apart: a vendor's library may fail as soon as it is loaded. */
export function makeOperations(workerData: FrWorkerData): OperationTable {
  const registry = new FRProvider();
  return fiscalOperations({ registry, makeFRprovider: vendorSwitch(registry, workerData), getCOMPortList });
}
