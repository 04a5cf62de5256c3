/*
 * Takes the store through a whole search, from the cashier's choices to the outcome, and compares
 * both its state and what is left in storage. A second table tries addresses and ports against the
 * form's schema.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { connectPinpadFormSchema } from './address-form.ts';
import { PinpadStore } from './store.ts';

/**
 * Stands in for the browser's storage, so a test can read back what the store has written. It is
 * emptied before each test, or one row's address would show up in the next.
 */
const stored = new Map<string, string>();
beforeEach(() => {
  stored.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
});

const off = new Error('Нет кабеля');
const device = { posNum: '7' };
const kept = { kaspiIpAddress: '10.0.0.5', kaspiKassaName: 'Касса 1' };

// A row gives the vendor, the outcome, a part of the state and the whole storage. A device is a
// terminal found, undefined is none found, and an `Error` is a search that fails. Only the failed
// search for 'kaspi' leaves the storage empty.
test.each([
  ['kaspi', device, { step: 'CONNECTED', vendor: undefined, pinpadDevice: device, isOpenModal: false }, kept],
  [
    'unitodi',
    undefined,
    { step: 'SELECT_VENDOR', vendor: 'unitodi', bank: 'T_bank', status: { type: 'NotFound' } },
    kept,
  ],
  [
    'unitodi',
    off,
    { vendor: undefined, bank: 'another', status: { type: 'Error', message: expect.stringContaining('не отвечает') } },
    kept,
  ],
  ['sberbank', off, { step: 'SELECT_VENDOR', status: { message: 'Терминал не подключён. Нет кабеля' } }, kept],
  ['kaspi', off, { step: 'SELECT_VENDOR', ipAddress: '10.0.0.5' }, {}],
] as const)('the search for a terminal of %s', async (vendor, outcome, state, storage) => {
  const store = new PinpadStore();
  store.setIpAddress('10.0.0.5');
  store.setKassaName('Касса 1');
  store.openModal();
  store.setVendor(vendor);
  // Differs from the initial 'another', so the rows can tell a bank that was kept after 'NotFound'
  // from one that was reset after 'Error'.
  store.setBank('T_bank');
  const runSearch = vi.fn(async () => (outcome instanceof Error ? Promise.reject(outcome) : outcome));
  const connection = { ipAddress: '1.1.1.1', port: '1' };
  store.connectPinpad(runSearch, connection);
  expect(store.state.step).toBe('SEARCHING');
  expect(runSearch).toHaveBeenCalledWith(vendor, 'T_bank', connection);
  // The outcome arrives through a promise, after `connectPinpad` has returned, so the state can't
  // be compared at once.
  await vi.waitFor(() => expect(store.state.step).not.toBe('SEARCHING'));
  expect(store.state).toMatchObject(state);
  expect(Object.fromEntries(stored)).toEqual(storage);
});

test.each([
  ['192.168.1.10', '40101', true],
  ['192.168.01.10', '1', false],
  ['1.2.3.4.', '1', false],
  ['', '1', false],
  ['10.0.0.1', '65536', false],
])('the address %s with the port %s', async (ipAddress, port, isValid) => {
  expect(await connectPinpadFormSchema.isValid({ ipAddress, port })).toBe(isValid);
});
