/*
 * Runs closeShift against hand-made edges and checks what the cashier is asked or told, and what
 * becomes of the receipt, the waiting goods and the payout. The tests spread DESK, and CALM where
 * the close gets past its first question, then replace the members under study. Where a question
 * is due, the close is started without awaiting it, the question is taken from the shared
 * questionStore and answered, and then the close is awaited; awaiting it first would hang.
 */
import { expect, test, vi } from 'vitest';
import { openPayment, payWithEchequeFx } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { kopecks } from '#shared/domain/money.ts';
import { questionStore } from '../../ask-cashier.ts';
import { closeShift } from './close-shift.ts';

/**
 * One position that isn't held makes askOfUnpaid ask before the close begins. An empty object will
 * do, as only the length is read.
 */
const OPEN = { getState: () => ({ positions: [{}] }), isHeld: () => false };
const DESK = {
  receipt: { getState: () => ({ positions: [] }), isHeld: () => false },
  // With no positions and no waiting goods, askOfUnpaid asks nothing and the close goes on.
  leaveWaiting: (): (() => void) | undefined => undefined,
  whileShiftCloses: (close: () => Promise<void>) => close(),
};
/**
 * Has no `close`, so a test that gets that far brings its own. As counting changes nothing here,
 * namePayout asks once.
 */
const CALM = {
  beginCloseAnew: async () => {},
  countDrawer: async () => {},
  upToDate: async () => {},
  settle: async () => {},
  isOpen: () => true,
};
/**
 * Answers 0, not undefined: undefined would end closeWith before the shift is closed.
 */
const nothing = async () => 0 as never;
/**
 * The rejection makes waitFor try again while no question is there.
 */
const nextQuestion = () => vi.waitFor(() => questionStore.state.asked[0] ?? Promise.reject(new Error()));

test('a shift does not end before the cashier has read what an unpaid receipt has brought, also when its payment is still open', async () => {
  openPayment(paymentOrder({ sell: async () => ({ kind: 'refused', advice: 'Нет бумаги' }) }));
  // 6000 kopecks are the 60,00 looked for in the question's details.
  await payWithEchequeFx({ cash: 6000, noncash: 0, debtSum: 0 });
  const edges = {
    getDesk: () => ({ ...DESK, receipt: OPEN, checkout: { prepareLeaving: async () => undefined } }),
    shiftManager: { store: { state: {} } },
    showReceipt: vi.fn(),
  } as unknown as Parameters<typeof closeShift>[0];
  const closed = closeShift(edges, nothing);
  const asked = await nextQuestion();
  expect(asked?.question.details).toContain('60,00');
  // Going back ends closeShift before closeWith, so these edges need neither `recover` nor
  // `close`.
  asked?.answer(true as never);
  await closed;
  expect(edges.showReceipt).toHaveBeenCalled();
});

test('whoever closes the shift before a sale has its end sees what that lacks', async () => {
  // False makes closeWith show the receipt and return before any payout is asked for.
  const checkout = { finishBeforeClose: async () => false };
  const shiftManager = { ...CALM, store: { state: {} } };
  const edges = { getDesk: () => ({ ...DESK, checkout }), recover: async () => {}, shiftManager, showReceipt: vi.fn() };
  await closeShift(edges as unknown as Parameters<typeof closeShift>[0], nothing);
  expect(edges.showReceipt).toHaveBeenCalled();
});

test('whoever has taken the cash for a close that fails hears that it is taken', async () => {
  // `paidOut` is what the state says was taken, `payout` what is named now, and `unclear` the cash
  // moves still open.
  const close = (paidOut: number, payout = 0, unclear: object[] = []) =>
    closeShift(
      {
        getDesk: () => ({
          ...DESK,
          checkout: { finishBeforeClose: async () => true },
        }),
        journal: { openCashMoves: async () => unclear },
        recover: async () => {},
        shiftManager: { ...CALM, close: () => Promise.reject(new Error('нет связи')), store: { state: { paidOut } } },
      } as unknown as Parameters<typeof closeShift>[0],
      async () => kopecks(payout),
    );
  await expect(close(0)).rejects.toThrow(/^нет связи$/);
  // What the state holds as paid out takes precedence over a missing payout. The dot matches
  // whatever character parts the thousands.
  await expect(close(122_600)).rejects.toThrow(/нет связи.*1.226,00 вы уже забрали/);
  await expect(close(0, 50_000)).rejects.toThrow(/нет связи.*500,00 не проведена/);
  // An open cash move leaves the payout in doubt, so the failure is passed on unchanged.
  await expect(close(0, 50_000, [{}])).rejects.toThrow(/^нет связи$/);
});

test.each([
  ['goes with the shift, as its question says', {}, true],
  ['stays while the shift is open', { close: () => Promise.reject(new Error('нет связи')) }, false],
  ['stays where the shift was too old to sell in', { store: { state: { isOld: true } } }, false],
])('an unpaid receipt %s', async (_, shift, isGone) => {
  const leave = vi.fn(async () => {});
  const closed = closeShift(
    {
      getDesk: () => ({
        ...DESK,
        receipt: OPEN,
        checkout: { prepareLeaving: async () => leave, finishBeforeClose: async () => true },
      }),
      recover: async () => {},
      shiftManager: { ...CALM, close: async () => {}, store: { state: { paidOut: 0 } }, ...shift },
    } as unknown as Parameters<typeof closeShift>[0],
    nothing,
  ).catch(() => {});
  const { question, answer } = await nextQuestion();
  // Only the row of the old shift brings its own `store`; there `leave` stays undefined, which
  // picks the other text.
  expect(question.text.includes('чек очистится')).toBe(!('store' in shift));
  // Must be exactly false: undefined counts as going back.
  answer(false as never);
  await closed;
  expect(leave).toHaveBeenCalledTimes(Number(isGone));
});

test.each([
  ['has paid', [], true, 1],
  ['has not paid', [{}], true, 1],
  ['has not paid, and the cashier goes back', [{}], false, 0],
])('what waits behind an unfinished payment goes with the shift: it %s', async (_, positions, isClosing, gone) => {
  // Held at first, so closeShift puts the question off until finishBeforeClose has released the
  // receipt.
  let isHeld = true;
  const leaveGoods = vi.fn();
  const close = vi.fn(async () => {});
  const finishBeforeClose = async () => {
    isHeld = false;
    return true;
  };
  const closed = closeShift(
    {
      getDesk: () => ({
        ...DESK,
        receipt: { getState: () => ({ positions: isHeld ? [{}] : positions }), isHeld: () => isHeld },
        checkout: { prepareLeaving: async () => async () => {}, finishBeforeClose },
        leaveWaiting: () => leaveGoods,
      }),
      recover: async () => {},
      showReceipt: () => {},
      shiftManager: { ...CALM, close, store: { state: { paidOut: 0 } } },
    } as unknown as Parameters<typeof closeShift>[0],
    nothing,
  );
  const { answer } = await nextQuestion();
  expect(isHeld).toBe(false);
  answer(!isClosing as never);
  await closed;
  // In the first row no position is left, yet the waiting goods alone bring up the question.
  expect([leaveGoods.mock.calls.length, close.mock.calls.length]).toEqual([gone, gone]);
});

test('the cashier names what he takes for the drawer that holds all of the shift, and anew where it changes meanwhile', async () => {
  const state = { drawer: 100_000, paidOut: 0 };
  const told: [drawer: number, news?: string][] = [];
  const close = vi.fn(async () => {});
  await closeShift(
    {
      getDesk: () => ({
        ...DESK,
        checkout: {
          finishBeforeClose: async () => {
            // Changes before the first count, so the first question already sees 105,000.
            state.drawer = 105_000;
            return true;
          },
        },
      }),
      recover: async () => {},
      shiftManager: { ...CALM, close, store: { state } },
    } as unknown as Parameters<typeof closeShift>[0],
    async (news) => {
      told.push([state.drawer, news]);
      const payout = state.drawer;
      // The count after the answer finds 85,000 instead of 105,000, so the payout is asked for
      // again with news. The second time the drawer stays at 85,000 and the loop ends.
      state.drawer = 85_000;
      return payout as never;
    },
  );
  expect(told).toEqual([
    [105_000, undefined],
    [85_000, expect.stringMatching(/теперь 850,00/)],
  ]);
  expect(close.mock.calls).toEqual([[85_000]]);
});

test('no cash is named for a shift whose close has succeeded without an answer', async () => {
  let isOpen = true;
  const askPayout = vi.fn(nothing);
  // Once settle has ended the shift, closeWith skips the payout and goes straight to the end of
  // the receipt.
  const settle = async () => {
    isOpen = false;
  };
  await closeShift(
    {
      getDesk: () => ({
        ...DESK,
        checkout: { finishBeforeClose: async () => true },
      }),
      recover: async () => {},
      shiftManager: { ...CALM, settle, isOpen: () => isOpen, store: { state: {} } },
    } as unknown as Parameters<typeof closeShift>[0],
    askPayout,
  );
  expect(askPayout).not.toHaveBeenCalled();
});
