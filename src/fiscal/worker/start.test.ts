/*
 * Runs the worker's bus over a transport that merely stores its handlers, so that a test can call
 * an operation by name and see what comes back. Most tests start the worker with a table of one
 * operation, `readSn`, and follow its result or failure to the caller; the last registers the bus
 * directly to watch the tracking.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { BusApi } from '#bus/contract.ts';
import type { BusServer } from '#bus/core.ts';
import { logger } from '#shared/logger/logger.ts';
import { FR_DRIVER_METHOD_NAMES, getErrorSerializer } from '../channel.ts';
import { DeviceNotFound, FRDriverException, FRException, NativeLibraryError } from '../errors.ts';
import type { OperationTable } from './operations.ts';
import { registerFrWorkerBus } from './register-bus.ts';
import { startFrWorker } from './start.ts';

const handlers = new Map<string, (...args: unknown[]) => Promise<unknown>>();
const transport: BusServer = {
  busType: 'test',
  // A later registration replaces the handler of the same name, which lets one test start the
  // worker several times.
  handle: (subChannel, handler) => void handlers.set(subChannel, handler as (...args: unknown[]) => Promise<unknown>),
};
const call = (name: string, api: Partial<BusApi> = {}) => handlers.get(`fr-driver:${name}`)!({ logger, ...api });
/** The failure as the page gets it back. */
const failure = (name: string) =>
  call(name).catch(({ message }) => getErrorSerializer()?.fromString(message) ?? message);
afterEach(() => handlers.clear());

/**
 * The third argument takes the place of the real bundle, so no driver is loaded.
 */
const withOperation = (readSn: () => unknown) =>
  startFrWorker(transport, {}, async () => ({ makeOperations: () => ({ readSn }) as unknown as OperationTable }));
/**
 * Throws the value as given, also one that is not an `Error`.
 */
const raising = (error: unknown) => () => {
  throw error;
};

it('tells on every call why the drivers did not load', async () => {
  await startFrWorker(transport, {}, () => Promise.reject(new Error('нет библиотеки')));
  // Even without drivers each method name has its handler, in the order of the list.
  expect([...handlers.keys()]).toEqual(FR_DRIVER_METHOD_NAMES.map((name) => `fr-driver:${name}`));
  expect(await failure('readSn')).toEqual(new FRDriverException('Драйверы ККТ не загружены. Error: нет библиотеки'));
});

it('brings a fiscal error back as what it was, and any other with the name of the operation', async () => {
  await withOperation(raising(DeviceNotFound));
  // `toBe` asks for the same object, not a copy, so a caller may compare with the constant.
  expect(await failure('readSn')).toBe(DeviceNotFound);
  await withOperation(raising(new NativeLibraryError(15, 'Закройте смену')));
  const native = await failure('readSn');
  expect(native).toBeInstanceOf(NativeLibraryError);
  expect(native).toMatchObject({ code: 15, message: 'Закройте смену' });
  await withOperation(raising(new FRException('x')));
  expect(await failure('readSn')).toBeInstanceOf(FRException);
  // A thrown string is kept as the reason, while the number below gives way to a general text.
  await withOperation(raising('порт занят'));
  expect(await failure('readSn')).toBe('Неизвестная ошибка метода readSn: порт занят');
  await withOperation(raising(5));
  expect(await failure('readSn')).toBe('Неизвестная ошибка метода readSn: Неизвестная ошибка ККТ');
  // With the global serializer gone, an ordinary failure must still arrive with the same text.
  vi.stubGlobal('FRExceptionSerializer', undefined);
  expect(await failure('readSn')).toBe('Неизвестная ошибка метода readSn: Неизвестная ошибка ККТ');
  vi.unstubAllGlobals();
});

it('answers what no log line can hold', async () => {
  // `JSON.stringify` throws on a bigint; a result that can't be written out that way must still
  // reach the caller.
  await withOperation(() => ({ sum: 5n }));
  expect(await call('readSn')).toEqual({ sum: 5n });
});

it('tracks the commands of a correlated call alone', async () => {
  // Passes the operation through, so the call ends as it would untracked.
  const trackOperation = vi.fn((_area: string, _name: string, operation: () => Promise<unknown>) => operation());
  const onTrackedCommand = vi.fn();
  const table = { readSn: () => 'SN', fnNumber: raising('x') } as unknown as OperationTable;
  registerFrWorkerBus(table, transport, { trackOperation, onTrackedCommand });
  expect(await call('readSn')).toBe('SN');
  expect(trackOperation).not.toHaveBeenCalled();
  // The operation fails here on purpose: a failed command is tracked and reported like any other.
  await expect(call('fnNumber', { meta: { correlationId: 'id' } })).rejects.toThrow('fnNumber');
  expect(trackOperation).toHaveBeenCalledWith('fr_command', 'fnNumber', expect.anything(), 'id');
  expect(onTrackedCommand).toHaveBeenCalledWith('fnNumber');
});
