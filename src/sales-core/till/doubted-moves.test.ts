/*
 * Plays a terminal that reports progress but never answers about a doubted payment. Each `settle`
 * has to end when the cashier cancels, and the terminal must still have been asked only once.
 */
import { expect, it, vi } from 'vitest';
import type { PaymentProgress } from '#payments/model/contract.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { KeptNotice } from '../journal/notices.ts';
import type { Sale } from '../journal/sale.ts';
import { createDoubtedMoves } from './doubted-moves.ts';

it('a terminal that doesn’t tell of an earlier payment can be left, however often the next one is begun', async () => {
  const request = { id: 'a', sum: kopecks(10_000), direction: 'take' } as const;
  const doubted: KeptNotice = { kind: 'doubted', id: 'a', request, at: 0, name: '' };
  const ask = vi.fn(() => new Promise<never>(() => {}));
  const moves = createDoubtedMoves({
    journal: {
      notices: async () => [doubted],
      recentCardSales: async () => [],
      recentDoubts: async () => [],
      recentSales: async () => [],
      commit: async () => {},
      answerNotice: async () => {},
    },
    getTerminal: () => (report) => {
      const answer = () => {
        // `settle` passes this on with `cancel` added; without a report the cashier would have
        // nothing to leave by.
        report({ text: '' });
        return ask();
      };
      return { move: answer, ask: answer };
    },
    askCashier: async () => undefined,
    showNotices: async () => false,
  });
  const payments = [{ id: 'b', way: 'card', sum: kopecks(10_000), state: { kind: 'planned' } }] as const;
  // The second round brings no new report from the terminal: its `cancel` comes with the progress
  // kept from the first.
  for (const _ of ['first', 'second']) {
    const settled = vi.fn();
    const cancel = new Promise<() => void>((resolve) => {
      const report = (progress: PaymentProgress) => progress.cancel && resolve(progress.cancel);
      void moves.settle({ direction: 'sale', payments } as unknown as Sale, report).then(settled);
    });
    (await cancel)();
    await vi.waitFor(() => expect(settled).toHaveBeenCalledWith(undefined));
  }
  // The second `settle`, and the checks that go on after each cancel, join the question still
  // open.
  expect(ask).toHaveBeenCalledTimes(1);
});
