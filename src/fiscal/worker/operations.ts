/*
 * Builds the table through which the worker answers the bus. Connecting and searching go to the
 * current provider, and the driver they yield is stored in the registry; most other operations
 * unpack their request into that driver's positional arguments or read one of its properties.
 * Provider and driver are looked up at each call, so one table serves every later connection. A
 * maker has to be chosen first, then a register connected; an operation that comes too early
 * throws.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import type { FiscalOperations } from '../operations.ts';
import type { FiscalConnection } from './fiscal-driver.ts';
import type { FRProvider } from './registry.ts';
import { FrSettingsFile } from './test-register/settings-file.ts';

/** The operations as the worker runs them: an answer may come at once. */
export type OperationTable = {
  /**
   * Where the bus promises a string, the worker may return either the string or a promise of it.
   */
  [Name in keyof FiscalOperations]: (
    ...args: Parameters<FiscalOperations[Name]>
  ) => ReturnType<FiscalOperations[Name]> | Awaited<ReturnType<FiscalOperations[Name]>>;
};

export interface OperationsNeed {
  registry: FRProvider;
  makeFRprovider: OperationTable['makeFRprovider'];
  /** The workstation's serial ports, each a record whose one key is the port's name. */
  getCOMPortList(): Promise<Record<string, string>[] | undefined>;
}

/** Sends each operation to the current provider or driver, with its arguments in the driver's order. */
export function fiscalOperations({ registry, makeFRprovider, getCOMPortList }: OperationsNeed): OperationTable {
  // A function and not a stored value: the registry's driver changes with each connection, and
  // asking while there is none throws.
  const driver = () => registry.getDriver();
  const provider = () => registry.getProvider();

  // Null means that no register was found: the earlier driver then stays in place and the caller
  // gets null.
  function use<T extends FiscalConnection | null>(connection: T) {
    if (connection) registry.setDriver(connection.driver);
    return connection?.device ?? null;
  }

  return {
    makeFRprovider,
    // `void` drops the device, so the caller learns only that the connection succeeded.
    connect: async ({ port, speed, config }) => void use(await provider().connectTS(port, speed, config)),
    connectTCP: async ({ address, port }) => void use(await provider().connectTCPFromTS(address, port)),
    connectUSB: async ({ config }) => void use(await provider().connectUSBFromTS(config)),
    connectAsync: async (connection) => use(await provider().connectAsync(connection))!,
    async findFR({ speed, ports, ofdConnectionType }) {
      // Taken before the wait for the port list: a missing provider fails at once, and a change of
      // maker meanwhile does not redirect this search.
      const current = provider();
      // Missing or empty ports mean all that the system lists: [{ COM1: 'x' }, { COM3: 'y' }]
      // becomes ['COM1', 'COM3'].
      const names = ports?.length ? ports : ((await getCOMPortList()) ?? []).flatMap(Object.keys);
      // Without a single name the provider is not asked at all.
      return names.length > 0 ? use(await current.findTS(speed, names, ofdConnectionType)) : null;
    },
    findTCP: async ({ address, port }) => use(await provider().findTCPFromTS(address, port)),
    findUSB: async ({ ofdConnection }) => use(await provider().findUSBFromTS(ofdConnection)),
    sendLogs: ({ since }) => provider().sendLogs(since),
    loadFrSettingsFile: ({ settingsFile }) => FrSettingsFile.load(settingsFile),
    // After this both lookups throw until a maker is chosen and a register connected again, so
    // frClose has to come before it.
    disconnectFR() {
      registry.cleanProvider();
      registry.cleanDriver();
    },

    // Nobody waits for these two, but a driver that can't do them says so at once.
    frClose: () => runInBackground(Promise.resolve(driver().close()), 'ККТ не закрыла соединение'),
    // The driver's method runs before Promise.resolve gets its result, so a throw reaches the
    // caller, while a later rejection is left to runInBackground.
    keepConnection: () => runInBackground(Promise.resolve(driver().keepConnection()), 'ККТ не удержала соединение'),

    shift: ({ cashier }) => driver().shift(cashier),
    ensureShift: ({ cashier }) => driver().ensureShift(cashier),
    printX: ({ cashier }) => driver().x(cashier),
    printZ: ({ cashier }) => driver().z(cashier),
    checkReceipt: ({ rec }) => driver().checkReceipt(rec),
    receipt: ({ rec }) => driver().receipt(rec),
    // Prices and quantities arrive as text and become Decimal, so that '0.001' stays exact. The
    // items are copied, and the request itself is left as it was.
    createExpenseReceipt({ formData, cashier, defaultTaxSystem }) {
      const receiptItems = formData.receiptItems.map((item) => ({
        ...item,
        price: new Decimal(item.price),
        quantity: new Decimal(item.quantity),
      }));
      return driver().createExpenseReceipt({ ...formData, receiptItems }, cashier, defaultTaxSystem);
    },
    correct: ({ corr }) => driver().correct(corr),
    cash: ({ cash }) => driver().cash(cash),
    accounting: ({ cashier }) => driver().accounting(cashier),

    demo: ({ header, footer }) => driver().demo(header, footer),
    printPreReceipt: ({ preReceipt, cashier }) => driver().printPreReceipt(preReceipt, cashier),
    slip: ({ str, cashier }) => driver().slip(str, cashier),
    qr: ({ data }) => driver().qr(data),
    infoCheque: () => driver().infoCheque,
    // A property read, not a call: what the driver's member yields is the answer, and a promise is
    // passed on as it is.
    continuePrint: () => driver().continuePrint,

    beginMarkingCodeValidation: ({ mark, cashier, quantity, isRefund, uom, packQuantity }) =>
      driver().beginMarkingCodeValidation(mark, cashier, quantity, isRefund, uom, packQuantity),
    checkMarkingCodeValidationStatus: () => driver().checkMarkingCodeValidationStatus(),
    acceptMarkingCode: () => driver().acceptMarkingCode(),
    cancelMarkingCodeValidation: () => driver().cancelMarkingCodeValidation(),
    clearMarkingCodeValidationResult: () => driver().clearMarkingCodeValidationResult(),
    setKKTValidationStatus: (status) => driver().setKKTValidationStatus(status),
    // Switching on and off share one driver method and differ only in the number passed.
    activateEmergencyMode: () => driver().toggleEmergencyMode(0),
    deactivateEmergencyMode: () => driver().toggleEmergencyMode(5),

    readVersion: () => driver().version,
    firmwareVersion: () => driver().firmwareVersion,
    readSn: () => driver().sn,
    readFiscal: () => driver().fiscal,
    fnNumber: () => driver().fnNumber,
    fiscalValidityDate: () => driver().fiscalValidityDate,
    isOfflineMode: () => driver().isOfflineMode,
    shiftExceeds24Hours: () => driver().shiftExceeds24Hours,
    taxationTypes: () => driver().taxationTypes,
    isOpenedShift: () => driver().isOpenedShift,
    frDate: () => driver().frDate,
    ffd: () => driver().ffd,
    memstate: () => driver().memstate,
    docqueue: () => driver().docqueue,
    // A method on the driver, unlike the properties above, hence the call.
    is54fz: () => driver().is54fz(),
  };
}
