import type { Channel } from '#bus/contract.ts';
import type { FRExceptionSerializer } from './errors.ts';
import type { FiscalOperationName, FiscalOperations } from './operations.ts';

export const CHANNEL_NAME: Channel<FiscalOperations> = 'fr-driver';

/** Handlers are registered in this order in the worker and in the main process. */
export const FR_DRIVER_METHOD_NAMES = [
  'accounting',
  'clearMarkingCodeValidationResult',
  'checkMarkingCodeValidationStatus',
  'cancelMarkingCodeValidation',
  'cash',
  'createExpenseReceipt',
  'beginMarkingCodeValidation',
  'ensureShift',
  'acceptMarkingCode',
  'connect',
  'connectTCP',
  'connectUSB',
  'connectAsync',
  'correct',
  'demo',
  'disconnectFR',
  'findFR',
  'findTCP',
  'findUSB',
  'makeFRprovider',
  'printPreReceipt',
  'printX',
  'printZ',
  'qr',
  'receipt',
  'shift',
  'slip',
  'readVersion',
  'firmwareVersion',
  'frClose',
  'readSn',
  'infoCheque',
  'readFiscal',
  'fnNumber',
  'fiscalValidityDate',
  'isOfflineMode',
  'shiftExceeds24Hours',
  'taxationTypes',
  'continuePrint',
  'isOpenedShift',
  'frDate',
  'ffd',
  'memstate',
  'docqueue',
  'keepConnection',
  'is54fz',
  'sendLogs',
  'loadFrSettingsFile',
  'setKKTValidationStatus',
  'activateEmergencyMode',
  'deactivateEmergencyMode',
  'checkReceipt',
] as const satisfies readonly FiscalOperationName[];

/** The serialiser of this process at the moment; it may come after the transport that asks for it. */
export function getErrorSerializer(): FRExceptionSerializer | undefined {
  return (globalThis as { FRExceptionSerializer?: FRExceptionSerializer }).FRExceptionSerializer;
}
