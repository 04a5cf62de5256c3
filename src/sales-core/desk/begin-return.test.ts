import { expect, it, vi } from 'vitest';
import { sellAgain } from './begin-return.ts';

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
