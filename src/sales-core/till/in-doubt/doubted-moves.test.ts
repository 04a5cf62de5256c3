/*
 * Checks what `settle` does with a planned card payment while earlier operations are in doubt: it
 * gives back a sale to be played, a text for the cashier, or nothing. `create` sets it over a
 * journal that hands out fixed notices and drops commits, and over edges that do nothing unless a
 * test replaces them. So what one `settle` learns reaches the next only through the object that
 * `create` returned, and the order of calls on it matters.
 */
import { expect, it, vi } from 'vitest';
import type { PaymentProgress } from '#payments/model/contract.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { DoubtedMove } from '../../journal/notices.ts';
import type { Sale } from '../../journal/sale.ts';
import { createDoubtedMoves } from './doubted-moves.ts';

const request = { id: 'a', sum: kopecks(10_000), direction: 'take' } as const;
const doubted: DoubtedMove = { kind: 'doubted', request, at: 0, name: '' };
type Edges = Parameters<typeof createDoubtedMoves>[0];

const create = (notices: readonly DoubtedMove[], edges: Pick<Edges, 'getTerminal' | 'askCashier'> & Partial<Edges>) =>
  createDoubtedMoves({
    journal: {
      notices: async () => notices.map((notice) => ({ ...notice, id: notice.request.id })),
      recentCardPayments: async () => [],
      recentDoubts: async () => [],
      recentSales: async () => [],
      openSales: async () => [],
      comparedReturns: async () => [],
      newestShifts: async () => [],
      findDone: async () => undefined,
      saleWithReturns: async () => undefined,
      repaymentsAfter: async () => [],
      commit: async () => {},
      answerNotice: async () => {},
    },
    showNotices: async () => {},
    isAside: () => false,
    isShiftOpen: () => true,
    dropAside: async () => {},
    reloadAside: async () => {},
    putAside: async () => {},
    sellKept: async () => undefined,
    repayDebt: async () => {},
    untilFree: async () => {},
    tellFailure() {},
    readTotals: async () => {},
    tellOfSold() {},
    ...edges,
  });

it('a terminal that doesn’t tell of an earlier payment can be left, however often the next one is begun', async () => {
  const ask = vi.fn(() => new Promise<never>(() => {}));
  const moves = create([doubted], {
    getTerminal: () => (report) => {
      const answer = () => {
        // The report must come before the silence: the waiting payment is offered its cancel only
        // along with some progress.
        report({ text: '' });
        return ask();
      };
      return { move: answer, ask: answer };
    },
    askCashier: async () => undefined,
  });
  const payments = [{ id: 'b', way: 'card', sum: kopecks(10_000), state: { kind: 'planned' } }] as const;
  for (const _ of ['first', 'second']) {
    const settled = vi.fn();
    const cancel = new Promise<() => void>((resolve) => {
      const report = (progress: PaymentProgress) => progress.cancel && resolve(progress.cancel);
      void moves.settle({ direction: 'sale', payments } as unknown as Sale, report).then(settled);
    });
    (await cancel)();
    await vi.waitFor(() => expect(settled).toHaveBeenCalledWith(undefined));
  }
  // The second payment joins the question still pending from the first, and gets its cancel from
  // the progress remembered then.
  expect(ask).toHaveBeenCalledTimes(1);
});

it('a card is not charged again unasked because of an old slip, unless the terminal still shows that', async () => {
  const slip = { receiptData: 'ОПЛАТА 5.00' };
  const silent = { kind: 'unknown', advice: '', isUnderWay: true } as const;
  const payments = [{ id: 'b', way: 'card', sum: request.sum, state: { kind: 'planned' } }];
  const sale = { direction: 'sale', payments } as unknown as Sale;
  // With `slipThen` known, a terminal that answers with its last slip would have shown a newer
  // one, so nobody is asked. Without a slip, `isUnderWay` leaves the operation untold: the cashier
  // is asked once, and a no lets the sale through unchanged.
  for (const [answer, questions] of [
    [{ ...silent, lastSlip: slip, isOfAny: true }, 0],
    [silent, 1],
  ] as const) {
    const askCashier = vi.fn(async () => false);
    const { settle } = create([{ ...doubted, slipThen: slip.receiptData }], {
      getTerminal: () => () => ({ move: vi.fn(), ask: async () => answer }),
      askCashier,
    });
    expect(await settle(sale, vi.fn())).toBe(sale);
    expect(askCashier).toHaveBeenCalledTimes(questions);
  }
});

it.each([
  ['may be', { isForgotten: true }],
  ['is', { slip: {} }],
] as const)(
  'each sum that %s back from a payment is looked at before a return of it that was begun anew',
  async (_, told) => {
    const give = (id: string, sum: number, transactionId = 'paid'): DoubtedMove => {
      const request = { id, sum: kopecks(sum), direction: 'give', origin: { transactionId } } as const;
      return { ...doubted, request, ...told };
    };
    // Of 'a' and 'c', equal in sum and payment, only the later 'c' is asked about. 'd' names
    // another payment and is left out. 'b' has the card's own sum and comes first.
    const denied = [give('a', 1320), give('b', 4661), give('c', 1320), give('d', 500, 'another')];
    const asked: string[] = [];
    // Used up across three runs: no and no, then no and yes, then yes.
    const answers = [false, false, false, true, true];
    const { settle } = create(denied, {
      getTerminal: () => () => ({ move: vi.fn(), ask: vi.fn() }),
      askCashier: async ({ title }) => {
        asked.push(/[\d,]+/.exec(title)![0]);
        return answers.shift();
      },
    });
    const origin = { transactionId: 'paid' };
    const card = { id: 'e', way: 'card', sum: kopecks(4661), origin, state: { kind: 'planned' } };
    const sale = { direction: 'return', payments: [card] } as unknown as Sale;
    // The terminal's own word needs no cashier.
    if ('slip' in told) {
      expect(await settle(sale, vi.fn())).toMatchObject({ payments: [{ id: 'b', state: { kind: 'moved' } }] });
      return expect(asked).toEqual([]);
    }
    expect(await settle(sale, vi.fn())).toBe(sale);
    // The yes is to 13,20, which isn't the sum to go back now, so a text for the cashier comes
    // instead of a sale.
    expect(await settle(sale, vi.fn())).toContain('13,20');
    // This yes is to 46,61 itself: the card payment takes over the id 'b' as moved, and 13,20
    // isn't reached.
    expect(await settle(sale, vi.fn())).toMatchObject({ payments: [{ id: 'b', state: { kind: 'moved' } }] });
    expect(asked).toEqual(['46,61', '13,20', '46,61', '13,20', '46,61']);
  },
);
