/*
 * Creates a buyer while the service answers 503, so a new one has to be committed to the journal.
 * The mocked search returns the same two rows whatever is sought, which leaves the telephone
 * comparison to `create`.
 */
import { expect, test, vi } from 'vitest';
import { DravikError } from '#api/errors.ts';
import { createCounterpartyManager } from './counterparty-manager.ts';

const known = {
  id: 'M_81df86b0-780b-54f6-ac14-184f95c2003d_Counterparty',
  name: 'Зайцев',
  phone: '+7 (900) 000-00-08',
};
/**
 * Listed first and one digit longer: taking the first row, or matching by prefix, would pick him
 * instead of the exact 9000000008.
 */
const longer = { ...known, name: 'Белов', phone: '+7 900 000-00-081' };

// Vitest hoists this mock above the constants; they are read only once `search` runs.
vi.mock('#storage/page/daos.ts', () => ({
  buyers: { countOwn: async () => 0, search: async () => ({ totalCount: 2, data: [longer, known] }) },
}));
vi.mock('#api/page/http-client.ts', () => ({
  httpClient: { fetch: () => Promise.reject(new DravikError([], 503)) },
}));

test.each([
  ['the one who has his telephone already', '89000000008', true, 'Зайцев', 0],
  ['a new one with the same telephone, if the cashier says so', '9000000008', false, 'Новый', 1],
  ['a new one with another telephone', '9000000009', undefined, 'Новый', 1],
])('a new buyer becomes %s', async (_, phone, isSame, name, created) => {
  const commit = vi.fn();
  const askCashier = vi.fn(async () => isSame);
  const journal = { commit } as unknown as Parameters<typeof createCounterpartyManager>[0]['journal'];
  const edges = { journal, askCashier, deliver: async () => {}, getDiscount: () => undefined };
  const { create } = await createCounterpartyManager(edges);
  const buyer = await create(
    '2f6c2f0e-3f0e-4e1c-9d5b-0f3f3a4f5b6c',
    'Новый',
    phone,
    '',
    '',
    '',
    '',
    '',
    '',
    '',
    '',
    'UNCHECKED',
  );
  expect(buyer.name).toBe(name);
  expect(commit).toHaveBeenCalledTimes(created);
  expect(askCashier).toHaveBeenCalledTimes(isSame === undefined ? 0 : 1);
});
