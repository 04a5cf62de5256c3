/*
 * Checks that each operation reaches the right member of a driver or provider with its arguments
 * in the right order. Tables of expected calls drive the parametrised tests, and proxies that
 * answer with the name and arguments of a call take the place of real registers. The first test
 * compares the tables with the bus's list of names, so a new operation fails until it is listed
 * here. All tests share one registry, which is emptied before each.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { FR_DRIVER_METHOD_NAMES } from '../channel.ts';
import { DriverNotFoundException, ProviderNotFoundException } from '../errors.ts';
import type { FiscalDriver, FiscalProvider } from './fiscal-driver.ts';
import { fiscalOperations } from './operations.ts';
import { FRProvider, vendorSwitch } from './registry.ts';

/** Answers the name and the arguments of whatever is asked of it. */
function echo<T extends object>(own: Partial<T> = {}): T {
  // Own members win; any other name yields a function, so echo().shift('C') gives ['shift', 'C'].
  // That holds for `then` too: awaiting an echo itself would never settle, so hand one over inside
  // another object, as the connections below do.
  return new Proxy(own as T, {
    get: (target, name) => Reflect.get(target, name) ?? ((...args: unknown[]) => [String(name), ...args]),
  });
}

const registry = new FRProvider();
/**
 * Only the keys matter, as they are the port names; the values are there to be ignored.
 */
const getCOMPortList = vi.fn(async (): Promise<Record<string, string>[] | undefined> => [{ COM1: 'x' }, { COM3: 'y' }]);
const table = fiscalOperations({ registry, makeFRprovider: vendorSwitch(registry, {}), getCOMPortList });
/**
 * The cast to one operation only satisfies the compiler; the name is looked up at run time.
 */
const call = (name: string, ...args: unknown[]) =>
  (table[name as 'receipt'] as (...args: unknown[]) => unknown)(...args);

// The parametrised tests first expect a failure for want of a driver or provider, so nothing may
// remain from the test before.
beforeEach(() => {
  registry.cleanProvider();
  registry.cleanDriver();
});

/**
 * What follows the request has the shape of an echo's answer, member first and then arguments, so
 * a row can be compared with the result as a whole.
 */
const DRIVER_CALLS: [operation: string, request: unknown, member: string, ...args: unknown[]][] = [
  ['accounting', { cashier: 'C' }, 'accounting', 'C'],
  ['acceptMarkingCode', undefined, 'acceptMarkingCode'],
  [
    'beginMarkingCodeValidation',
    { mark: 'M', cashier: 'C', quantity: '1', isRefund: true, uom: 'шт', packQuantity: 2 },
    'beginMarkingCodeValidation',
    'M',
    'C',
    '1',
    true,
    'шт',
    2,
  ],
  ['cancelMarkingCodeValidation', undefined, 'cancelMarkingCodeValidation'],
  ['cash', { cash: 'cash' }, 'cash', 'cash'],
  ['checkMarkingCodeValidationStatus', undefined, 'checkMarkingCodeValidationStatus'],
  ['clearMarkingCodeValidationResult', undefined, 'clearMarkingCodeValidationResult'],
  ['correct', { corr: 'corr' }, 'correct', 'corr'],
  ['demo', { header: 'H', footer: 'F' }, 'demo', 'H', 'F'],
  ['ensureShift', { cashier: 'C' }, 'ensureShift', 'C'],
  ['printPreReceipt', { preReceipt: 'P', cashier: 'C' }, 'printPreReceipt', 'P', 'C'],
  ['printX', { cashier: 'C' }, 'x', 'C'],
  ['printZ', { cashier: 'C' }, 'z', 'C'],
  ['qr', { data: 'D' }, 'qr', 'D'],
  ['checkReceipt', { rec: 'R' }, 'checkReceipt', 'R'],
  ['receipt', { rec: 'R' }, 'receipt', 'R'],
  ['shift', { cashier: 'C' }, 'shift', 'C'],
  ['slip', { str: 'S', cashier: 'C' }, 'slip', 'S', 'C'],
  ['setKKTValidationStatus', 'SUCCESS', 'setKKTValidationStatus', 'SUCCESS'],
  ['activateEmergencyMode', undefined, 'toggleEmergencyMode', 0],
  ['deactivateEmergencyMode', undefined, 'toggleEmergencyMode', 5],
  ['is54fz', undefined, 'is54fz'],
];
/**
 * Operation on the left, driver property on the right. These are read and not called, even
 * continuePrint and infoCheque.
 */
const FACTS = {
  readVersion: 'version',
  readSn: 'sn',
  readFiscal: 'fiscal',
  firmwareVersion: 'firmwareVersion',
  fnNumber: 'fnNumber',
  fiscalValidityDate: 'fiscalValidityDate',
  isOfflineMode: 'isOfflineMode',
  shiftExceeds24Hours: 'shiftExceeds24Hours',
  taxationTypes: 'taxationTypes',
  isOpenedShift: 'isOpenedShift',
  frDate: 'frDate',
  ffd: 'ffd',
  memstate: 'memstate',
  docqueue: 'docqueue',
  infoCheque: 'infoCheque',
  continuePrint: 'continuePrint',
};
/**
 * The second findFR row gives no ports, so the names must come from the mocked system list: COM1
 * and COM3.
 */
const PROVIDER_CALLS: [operation: string, request: unknown, member: keyof FiscalProvider, ...args: unknown[]][] = [
  ['connect', { port: 'COM1', speed: '9600', config: 'K' }, 'connectTS', 'COM1', '9600', 'K'],
  ['connectTCP', { address: 'A', port: 1 }, 'connectTCPFromTS', 'A', 1],
  ['connectUSB', { config: 'K' }, 'connectUSBFromTS', 'K'],
  ['connectAsync', { address: 'A' }, 'connectAsync', { address: 'A' }],
  ['findFR', { speed: '9600', ports: ['COM5'], ofdConnectionType: 'O' }, 'findTS', '9600', ['COM5'], 'O'],
  ['findFR', { speed: '9600', ports: [] }, 'findTS', '9600', ['COM1', 'COM3'], undefined],
  ['findTCP', { address: 'A', port: 1 }, 'findTCPFromTS', 'A', 1],
  ['findUSB', { ofdConnection: 'O' }, 'findUSBFromTS', 'O'],
];
/**
 * Operations that fit none of the tables above, listed so that the coverage check finds their
 * names.
 */
const ELSEWHERE = [
  'createExpenseReceipt',
  'frClose',
  'keepConnection',
  'sendLogs',
  'makeFRprovider',
  'disconnectFR',
  'loadFrSettingsFile',
];

it('has every operation of the bus, and this test tries each', () => {
  const tried = [...DRIVER_CALLS, ...PROVIDER_CALLS].map(([name]) => name);
  // Sets, because findFR has two rows. Equality works both ways: it catches an operation without a
  // row and a row whose operation is gone.
  expect(new Set([...tried, ...Object.keys(FACTS), ...ELSEWHERE])).toEqual(new Set(FR_DRIVER_METHOD_NAMES));
  expect(Object.keys(table).sort()).toEqual([...FR_DRIVER_METHOD_NAMES].sort());
});

it.each(DRIVER_CALLS)('%s reaches the driver', (operation, request, ...asked) => {
  // The same table throws here and works two lines on, which shows that the driver is looked up at
  // each call and not when the table is built.
  expect(() => call(operation, request)).toThrow(DriverNotFoundException);
  registry.setDriver(echo<FiscalDriver>());
  expect(call(operation, request)).toEqual(asked);
});

it('reads each fact from the driver', () => {
  // Each property holds its own name as its value, so readSn has to answer 'sn'.
  registry.setDriver(Object.fromEntries(Object.values(FACTS).map((name) => [name, name])) as unknown as FiscalDriver);
  for (const [operation, fact] of Object.entries(FACTS)) expect(call(operation)).toBe(fact);
});

it.each(PROVIDER_CALLS)(
  '%s keeps the register that it finds, and the earlier one when it finds none',
  async (operation, request, member, ...args) => {
    // The async wrapper makes a rejection of any failure, whether thrown at once or later.
    await expect(async () => call(operation, request)).rejects.toBe(ProviderNotFoundException);
    const earlier = echo<FiscalDriver>();
    const found = echo<FiscalDriver>();
    registry.setDriver(earlier);
    // Null is a provider's way to say that it found nothing.
    const ask = vi.fn((..._args: unknown[]): unknown => null);
    registry.setProvider(echo<FiscalProvider>({ [member]: ask }));
    // A search may come back empty: the null must reach the caller and the earlier driver must
    // stay in use.
    if (operation.startsWith('find')) {
      expect(await call(operation, request)).toBeNull();
      expect(registry.getDriver()).toBe(earlier);
    }
    ask.mockReturnValue({ driver: found, device: 'device' });
    // Searches and connectAsync tell the page the device; the other three connecting operations
    // answer nothing.
    expect(await call(operation, request)).toBe(/find|Async/.test(operation) ? 'device' : undefined);
    expect(registry.getDriver()).toBe(found);
    expect(ask).toHaveBeenCalledWith(...args);
  },
);

it('searches no port where the system tells none', async () => {
  registry.setProvider(echo<FiscalProvider>());
  // An empty list and a missing one are both treated as no ports. Each value serves one call,
  // after which the mock gives its usual two ports again.
  for (const list of [[], undefined]) {
    getCOMPortList.mockResolvedValueOnce(list);
    expect(await call('findFR', { speed: '9600', ports: [] })).toBeNull();
  }
});

it('turns the texts of an expense receipt into decimals', () => {
  registry.setDriver(echo<FiscalDriver>());
  // Amounts cross the bus as text; the fields beside them must come through unchanged.
  const formData = { comment: 'x', receiptItems: [{ name: 'Такси', price: '1234.5', quantity: '0.001' }] };
  const receiptItems = [{ name: 'Такси', price: new Decimal('1234.5'), quantity: new Decimal('0.001') }];
  expect(call('createExpenseReceipt', { formData, cashier: 'C', defaultTaxSystem: 'osn' })).toEqual([
    'createExpenseReceipt',
    { comment: 'x', receiptItems },
    'C',
    'osn',
  ]);
});

it('lets nobody wait for a driver that closes badly, but says at once when it cannot', async () => {
  const unhandled = vi.fn();
  process.once('unhandledRejection', unhandled);
  registry.setDriver(echo<FiscalDriver>({ close: () => Promise.reject(new Error('late')) }));
  expect(call('frClose')).toBeUndefined();
  // Gives Node time to report a rejection that nobody handled, before the next line checks that
  // there was none.
  await new Promise(setImmediate);
  expect(unhandled).not.toHaveBeenCalled();
  registry.setDriver(
    echo<FiscalDriver>({
      // This throws at once instead of returning a rejected promise, so the error has to reach the
      // caller.
      keepConnection: () => {
        throw new Error('never');
      },
    }),
  );
  expect(() => call('keepConnection')).toThrow('never');
});

it('chooses a maker, or says why not and keeps the earlier one', () => {
  call('makeFRprovider', { vendorType: 'test', libpaths: [] });
  const chosen = registry.getProvider();
  // Three different refusals: a maker not supported yet, one without library paths, and an unknown
  // name.
  expect(() => call('makeFRprovider', { vendorType: 'shtrikh', libpaths: [] })).toThrow('ещё не умеет');
  expect(() => call('makeFRprovider', { vendorType: 'atol', libpaths: [] })).toThrow('Пустой список библиотек');
  expect(() => call('makeFRprovider', { vendorType: 'VIKI', libpaths: [] })).toThrow('unknown vendor type: VIKI');
  // The same object as before: a refused choice must not replace or clear the provider.
  expect(registry.getProvider()).toBe(chosen);
  call('disconnectFR');
  expect(() => registry.getProvider()).toThrow('Провайдер не найден');
});
