/*
 * Checks which statements judgeByNumbers draws from the numbers of neighbouring receipts. Each
 * case gives the number of the current sale and the deals before it, newest first, and counts the
 * statements.
 */
import { expect, test } from 'vitest';
import type { FiscalData, Sale } from '../../journal/sale.ts';
import { judgeByNumbers } from './judge-by-numbers.ts';

function saleOf(told: number | 'nothing' | 'refused'): Sale {
  const lastdoc = typeof told === 'number' ? { fnNumber: 'UZ21', num: String(told) } : undefined;
  const fiscal = { lastdoc, isRefused: told === 'refused' || undefined } as FiscalData;
  const receipt = { total: 9999, record: { receiptDetails: {}, positions: [] }, state: { kind: 'printed', fiscal } };
  return { receipts: [receipt], shiftId: '', at: 0, body: { document: {} } } as unknown as Sale;
}

test.each([
  ['that leaves it no room', 2, ['nothing', 1], 1],
  ['that leaves it room', 3, ['nothing', 1], 0],
  ['after a refusal that he has heard of', 2, ['refused', 1], 0],
  ['without one before', 2, ['nothing'], 0],
] as const)(
  'a receipt that the cashier has said to be there is missed by a number %s',
  async (_, now, before, told) => {
    // Without notices, only an unnumbered deal can yield a statement: 2 - 1 - 1 = 0 leaves it no
    // room, 3 - 1 - 1 = 1 does.
    const journal = { notices: async () => [], recentDeals: async () => before.map(saleOf) };
    expect(await judgeByNumbers(journal, saleOf(now))).toHaveLength(told);
  },
);
