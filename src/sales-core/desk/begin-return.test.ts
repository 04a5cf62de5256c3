/*
 * Checks which way sellAgain and beginReturn take out of an open receipt. Each case gets a stub
 * desk with fresh mocks, and the names of those called must be exactly the expected one, so a
 * second step fails the case too.
 */
import { expect, it, vi } from 'vitest';
import { askCashier } from '../ask-cashier.ts';
import { beginReturn, sellAgain } from './begin-return.ts';

// False means that these goods come back, which leads to turn; undefined would end beginReturn
// with nothing done.
vi.mock('../ask-cashier.ts', () => ({ askCashier: vi.fn(async () => false) }));

// A found sale is set aside before returnedSaleOf looks, so the second row turns like the first.
// In the last row prepareLeaving answers undefined, and that is checked before any sale.
it.each([
  ['was scanned is for sale', {}, false, 'turn'],
  ['was scanned is for sale, though its sale was found', { returnedSaleId: 'sale', isSaleFound: true }, false, 'turn'],
  ['was taken from a past sale goes', { returnedSaleId: 'sale' }, false, 'reset'],
  ['may have been given back already waits', { returnedSaleId: 'sale', isSaleFound: true }, true, 'putAside'],
])('when the cashier sells again, what %s', async (_, fields, isBegun, expected) => {
  const [turn, reset, putAside] = [vi.fn(), vi.fn(), vi.fn()];
  await sellAgain({
    receipt: {
      getState: () => ({ kind: 'OfflineReceipt', ...fields }),
      inTurn: (change: (operations: object) => unknown) => change({ reset }),
    },
    checkout: { prepareLeaving: async () => (isBegun ? undefined : async () => {}) },
    editor: { turn },
    putAside,
  } as never);
  const called = Object.entries({ turn, reset, putAside }).filter(([, { mock }]) => mock.calls.length > 0);
  expect(called.map(([name]) => name)).toEqual([expected]);
});

// Only the first row gets as far as the question: an order skips it, and so does a prepareLeaving
// that answers undefined.
it.each([
  ['has just been scanned may come back', {}, false, 1, 'turn'],
  ['is ordered is still to be sold', { customerOrderId: 'order' }, false, 0, 'putAside'],
  ['a card may have paid is still to be sold', {}, true, 0, 'putAside'],
])('when a return begins, what %s', async (_, fields, isMaybePaid, questions, expected) => {
  const [turn, putAside] = [vi.fn(), vi.fn()];
  // The mock is shared by all rows, and calls of earlier ones would be counted.
  vi.mocked(askCashier).mockClear();
  await beginReturn({
    receipt: { getState: () => ({ kind: 'OfflineReceipt', isDemand: true, positions: [{}], ...fields }) },
    checkout: { prepareLeaving: async () => (isMaybePaid ? undefined : async () => {}) },
    editor: { turn },
    putAside,
  } as never);
  const called = Object.entries({ turn, putAside }).filter(([, { mock }]) => mock.calls.length > 0);
  const asked = vi.mocked(askCashier).mock.calls.length;
  expect([asked, called.map(([name]) => name)]).toEqual([questions, [expected]]);
});
