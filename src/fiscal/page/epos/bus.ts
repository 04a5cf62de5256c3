import type { Channel, Handlers } from '#bus/contract.ts';
import { createBus, createBusClient } from '#bus/core.ts';
import { createDirectCallTransport } from '#bus/direct-call.ts';
import type { FiscalOperationName, FiscalOperations } from '../../operations.ts';
import type { FiscalReceiptRecord } from '../../records.ts';
import { UzEposApiClient, UzEposHttpClient } from './client.ts';
import { eposError } from './errors.ts';
import { UzEposFiscalApiClient } from './receipt.ts';

const CHANNEL: Channel<FiscalOperations> = 'uzEposBus';

/** What the callers of a register want to know, and the module doesn't tell. */
export const UZ_EPOS_DEFAULT_VALUES = {
  readSn: '123123123',
  isOfflineMode: Promise.resolve(false),
  // Each tax system counts as known then.
  taxationTypes: [],
  frDate: Promise.resolve(null),
  // With a newer format each marking code would be checked by the register.
  ffd: { device: '1.00', memory: '1.00', vatFlag: false },
  memstate: Promise.resolve({ documentNumber: 0, fiscalParams: {} }),
  docqueue: Promise.resolve(0),
  is54fz: false,
};

const ignore = () => {};
const refuse = () => {
  throw new Error('Method not implemented.');
};

/** The module itself refuses goods without a class code only after the customer has paid. */
function checkReceipt({ rec }: { rec: FiscalReceiptRecord }) {
  if (rec.positions.some(({ positionDetails }) => !positionDetails?.classCode)) throw eposError('INCORRECT_CLASSCODE');
}

/** The operations of a fiscal register as the module answers them; some answers are absent that others give. */
export const eposOperations = (register: UzEposFiscalApiClient) =>
  ({
    findTCP: register.findTCP,
    printZ: register.printZ,
    receipt: register.receipt,
    shift: register.shift,
    readVersion: register.readVersion,

    readSn: () => UZ_EPOS_DEFAULT_VALUES.readSn,
    isOfflineMode: () => UZ_EPOS_DEFAULT_VALUES.isOfflineMode,
    taxationTypes: () => UZ_EPOS_DEFAULT_VALUES.taxationTypes,
    frDate: () => UZ_EPOS_DEFAULT_VALUES.frDate,
    ffd: () => UZ_EPOS_DEFAULT_VALUES.ffd,
    memstate: () => UZ_EPOS_DEFAULT_VALUES.memstate,
    docqueue: () => UZ_EPOS_DEFAULT_VALUES.docqueue,
    is54fz: () => UZ_EPOS_DEFAULT_VALUES.is54fz,

    checkReceipt,
    ensureShift: ignore,
    cancelMarkingCodeValidation: ignore,
    cash: ignore,
    clearMarkingCodeValidationResult: ignore,
    connect: ignore,
    connectTCP: ignore,
    connectUSB: ignore,
    loadFrSettingsFile: ignore,
    activateEmergencyMode: ignore,
    deactivateEmergencyMode: ignore,
    makeFRprovider: ignore,
    disconnectFR: ignore,
    fnNumber: ignore,
    fiscalValidityDate: ignore,
    firmwareVersion: ignore,
    frClose: ignore,

    acceptMarkingCode: refuse,
    accounting: refuse,
    beginMarkingCodeValidation: refuse,
    createExpenseReceipt: refuse,
    checkMarkingCodeValidationStatus: refuse,
    correct: refuse,
    demo: refuse,
    connectAsync: refuse,
    findFR: refuse,
    findUSB: refuse,
    printPreReceipt: refuse,
    printX: refuse,
    qr: refuse,
    slip: refuse,
    isOpenedShift: refuse,
    shiftExceeds24Hours: refuse,
    readFiscal: refuse,
    continuePrint: refuse,
    infoCheque: refuse,
    keepConnection: refuse,
    sendLogs: refuse,
    setKKTValidationStatus: refuse,
  }) satisfies Record<FiscalOperationName, (request: never) => unknown> as unknown as Handlers<FiscalOperations>;

const uzEposBusHandlers = eposOperations(new UzEposFiscalApiClient(new UzEposApiClient(new UzEposHttpClient())));

const uzEposTransport = createDirectCallTransport();
createBus(CHANNEL, uzEposBusHandlers, uzEposTransport).register();

/** Answers the operations of a fiscal register in Uzbekistan, within the page. */
export const uzEposBusClient = createBusClient(CHANNEL, uzEposTransport);
