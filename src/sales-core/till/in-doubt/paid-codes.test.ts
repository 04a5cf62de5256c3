/*
 * Runs the handling of paid codes against the real payment model and page store, with the QR
 * service, the journal and the cashier replaced by fakes. `openTill` stands for one run of the
 * program, and a second one over the same `kept` map for the run after a restart. `open` starts
 * the payment of a receipt, and what becomes of a code shows in `sold`, `owed`, `warnings` and
 * `kept`. The spies on the service are shared, and an answer set in one test lasts until another
 * replaces it, so some tests depend on their order.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { GiftcardClient } from '#api/clients/giftcard.ts';
import { DravikError } from '#api/errors.ts';
import { qrClient } from '#api/page/clients.ts';
import { giftCardSlice } from '#payments/giftcards/state.ts';
import { $stage, closePayment, openPayment, payWithEchequeFx, resetPayment } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import { Quantity } from '#receipt/counters.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { qrPaymentActions } from '#screens/sale/payment/qr/state/qr-payment.ts';
import { kopecks } from '#shared/domain/money.ts';
import { appStore } from '#shared/page/store/store.ts';
import type { AskCashier } from '../../ask-cashier.ts';
import type { KeptCode } from '../../journal/open-codes.ts';
import { OrderSold } from '../follow-order.ts';
import { createPaidCodes } from './paid-codes.ts';

const { showQr, pollStatus, cancel, reset } = qrPaymentActions;

/**
 * `kept` is the stored state that outlives a run. `reopen` is awaited before a kept code is sold,
 * so a test can hold that sale up for ever or make it fail.
 */
function openTill(
  kept = new Map<string, KeptCode>(),
  isShiftOpen = true,
  reopen: () => Promise<unknown> = async () => {},
) {
  const warnings = new Set<string>();
  // Both hold transaction ids: `sold` of codes that have paid for a receipt, with 'cash' for a
  // sale without one, and `owed` of those whose money is to go back.
  const [sold, owed]: string[][] = [[], []];
  const totals: number[] = [];
  const askCashier = vi.fn<AskCashier>(async () => undefined);
  const codes = createPaidCodes({
    codes: {
      all: async () => [...kept.values()],
      find: async (id) => kept.get(id),
      forget: async (id) => void kept.delete(id),
      // A code kept here gets `at` 0, which `mayReturn` below turns down. Tests that need a
      // customer who may come back put codes with `at` 1 into the map themselves.
      keep: async (code) => void kept.set(code.operationId, { ...code, at: 0 }),
      leave: async (id, draft) => void kept.set(id, { ...kept.get(id)!, draft, isSeenPaid: true }),
      confirm: async (payment) =>
        void kept.set(payment.uuid, { ...kept.get(payment.uuid)!, payment, isSeenPaid: true }),
      missPayment: async ({ operationId }) => void kept.delete(operationId),
      owe: async ({ transactionId }) => void owed!.push(transactionId),
    },
    askCashier,
    warnOfOpenCode: ({ operationId }) => void warnings.add(operationId),
    withdrawCodeWarning: (operationId) => void warnings.delete(operationId),
    tellOfSold() {},
    untilFree: async () => {},
    // The sale is noted only after `reopen` has succeeded; when it rejects, `sold` stays as it was
    // and the error reaches the code under test.
    async sellKept({ parts }) {
      await reopen();
      sold!.push(parts.qr!.transactionId);
      return undefined;
    },
    putAside: async () => {},
    isShiftOpen: () => isShiftOpen,
    mayReturn: async ({ at }) => at > 0,
    showNotices: async () => {},
  });
  /** The payment of one receipt, by QR code. */
  const open = (receiptId: string) =>
    openPayment(
      paymentOrder({
        // A sale with a QR payment is recorded at once. One without it has to get past
        // `obstacleFor` first, whose advice, if any, refuses the sale before anything is noted.
        async sell({ qr, paidSum }, report) {
          const receipt = { id: receiptId, positions: [] } as unknown as OpenReceipt;
          const advice = qr ? undefined : await codes.obstacleFor(receipt, report, async () => {});
          if (advice !== undefined) return { kind: 'refused', advice };
          sold!.push(qr?.transactionId ?? 'cash');
          totals.push(paidSum.total.toNumber());
          return { kind: 'done', isDemand: true, sum: kopecks(5000), change: kopecks(0) };
        },
        qr: {
          hasQrPrepayment: false,
          hasNonQrPrepayment: false,
          hasSeveralTaxSystems: false,
          receipt: { receiptId, rowIds: [] },
          checkGoods: async () => {},
          seePaid: async () => {},
          seeUnpaid() {},
          // The small amounts that tests show serve as ids, so the receipt's 5000 is kept instead.
          // Beside a gift card the code pays only a part, and its own amount has to stay.
          keepCode: (code) =>
            codes.keep({ ...code, amount: code.giftCards ? code.amount : 5000, receiptId, rowIds: [] }, ''),
        },
      }),
    );
  return { askCashier, isUnpaid: codes.isUnpaid, kept, warnings, follow: codes.follow, sold, owed, totals, open };
}

// The amount becomes the payment id: `showQr(3)` later appears as '3' in `sold` or `owed`. Amounts
// therefore differ from test to test.
vi.spyOn(qrClient, 'requestQr').mockImplementation(async ({ amount }) => {
  return { paymentId: String(amount), data: 'pay', acquiringType: 'SBP' };
});
const cancelQr = vi.spyOn(qrClient, 'cancelQr');
// Unless a test says otherwise, a code that is asked about has been paid.
vi.spyOn(qrClient, 'requestQrStatus').mockResolvedValue({ status: 'SUCCESS', externalOperationId: '1' });

// Store and payment belong to the module, not to a till, so a window left open would reach into
// the next test.
afterEach(() => {
  appStore.dispatch(reset());
  resetPayment();
});

test('a code is sold as soon as it is paid, and forgotten when it can’t be', async () => {
  const { kept, sold, open } = openTill();
  open('coffee');
  cancelQr.mockResolvedValue(undefined);
  await appStore.dispatch(showQr(1));
  expect(kept.size).toBe(1);
  await appStore.dispatch(cancel());
  expect([kept.size, sold]).toEqual([0, []]);
  await appStore.dispatch(showQr(2));
  await appStore.dispatch(pollStatus());
  await vi.waitFor(() => expect([sold, $stage.getState().kind]).toEqual([['2'], 'thanks']));
});

// The cancelling fails because the code is already paid, but that is learnt only when the window
// has gone and another may be open. Code 3 finds its own receipt there and is sold; code 4 finds
// tea instead of coffee, and its money is owed.
test('a code that is found paid after its window was closed pays for no other receipt', async () => {
  const { sold, owed, open } = openTill();
  cancelQr.mockRejectedValue(new Error('уже оплачен'));
  for (const [amount, next] of [
    [3, 'coffee'],
    [4, 'tea'],
  ] as const) {
    open('coffee');
    await appStore.dispatch(showQr(amount));
    // Not awaited yet: the window must close and the next receipt open while the cancelling is
    // still under way.
    const cancelled = appStore.dispatch(cancel());
    appStore.dispatch(reset());
    closePayment();
    open(next);
    await cancelled;
    // Waiting for either list lets a code that went the wrong way fail at the comparison below,
    // not by a timeout here.
    await vi.waitFor(() => expect([...sold!, ...owed!]).toContain(String(amount)));
  }
  expect([sold, owed]).toEqual([['3'], ['4']]);
});

test('the warning of a code that could not be cancelled goes as soon as its end is known', async () => {
  const { warnings, follow, open } = openTill();
  cancelQr.mockRejectedValue(new Error('нет связи'));
  // Only one request for the status fails; later ones fall back to the success set at the top,
  // which ends the warning.
  vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValueOnce(new Error('нет связи'));
  open('coffee');
  await appStore.dispatch(showQr(5));
  appStore.dispatch(reset());
  await follow();
  expect(warnings.size).toBe(1);
  await follow();
  expect(warnings.size).toBe(0);
});

test('cash for a receipt whose code could not be cancelled is taken only when nobody has paid the code', async () => {
  const { askCashier, sold, open } = openTill();
  const payCash = () => payWithEchequeFx({ cash: 5000, noncash: 0, debtSum: 0 });
  cancelQr.mockRejectedValue(new Error('нет связи'));
  const askStatus = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
  // Leaves a code behind that belongs to this receipt and could be neither cancelled nor asked
  // about.
  const leaveCode = async (amount: number, receipt: string) => {
    open(receipt);
    await appStore.dispatch(showQr(amount));
    appStore.dispatch(reset());
    closePayment();
  };
  await leaveCode(6, 'coffee');
  for (const [receipt, answer] of [
    ['tea', undefined],
    ['coffee', undefined],
    ['coffee', false],
    ['coffee', true],
  ] as const) {
    askCashier.mockResolvedValueOnce(answer);
    open(receipt);
    await payCash();
    closePayment();
    // Tea has no code of its own, so its answer isn't used up. Left in the queue, it would shift
    // the answers for coffee by one, and the last would never be given. The reset also starts the
    // count of questions anew.
    if (receipt === 'tea') askCashier.mockReset();
  }
  // Four tries bring two sales in cash, one for tea and one for coffee, and the three questions
  // are those about coffee.
  expect([sold, askCashier.mock.calls.length]).toEqual([['cash', 'cash'], 3]);

  await leaveCode(7, 'cake');
  // Now the service can tell that code 7 was paid: the receipt is sold by the code, not by the
  // cash offered, and the count of questions stays at 3.
  askStatus.mockResolvedValue({ status: 'SUCCESS', externalOperationId: '1' });
  open('cake');
  await payCash();
  await vi.waitFor(() => expect(sold).toEqual(['cash', 'cash', '7']));
  expect(askCashier).toHaveBeenCalledTimes(3);
});

// The card covers 3000 and the code 2000 of the 5000 kopecks. A total of 50 roubles shows that the
// card was still counted after its window had closed; the code alone would give 20.
test('a code that is found paid for what a gift card has left brings the card along', async () => {
  const { totals, open } = openTill();
  cancelQr.mockRejectedValue(new Error('уже оплачен'));
  open('coffee');
  const card = { name: '1', status: 'CAN_BE_USED', currentBalance: kopecks(3000) };
  // Set on the prototype, so it works for whichever instance the page uses.
  vi.spyOn(GiftcardClient.prototype, 'getGiftcardDetailsByName').mockResolvedValue(card);
  await appStore.dispatch(giftCardSlice.actions.getGiftCardDetails('1'));
  appStore.dispatch(giftCardSlice.actions.acceptGiftCard());
  await appStore.dispatch(showQr(2000));
  const cancelled = appStore.dispatch(cancel());
  appStore.dispatch(reset());
  closePayment();
  open('coffee');
  await cancelled;
  await vi.waitFor(() => expect(totals).toEqual([50]));
});

test('a code that the run before has left is asked about at once, not only when it could not be cancelled again', async () => {
  const before = openTill();
  cancelQr.mockRejectedValue(new Error('нет связи'));
  vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
  before.open('coffee');
  await appStore.dispatch(showQr(8));
  appStore.dispatch(reset());
  closePayment();
  // The new run knows of the code only through the map, as nothing was shown in it.
  const { askCashier, sold, open } = openTill(before.kept);
  for (const receipt of ['coffee', 'tea']) {
    open(receipt);
    await payWithEchequeFx({ cash: 5000, noncash: 0, debtSum: 0 });
    closePayment();
  }
  // The cashier gives no answer about coffee, which is refused; tea is sold without a question.
  expect([sold, askCashier.mock.calls.length]).toEqual([['cash'], 1]);
  // The service has told by itself while he was being asked.
  askCashier.mockImplementationOnce(async () => {
    before.kept.clear();
    return true;
  });
  open('coffee');
  await payWithEchequeFx({ cash: 5000, noncash: 0, debtSum: 0 });
  // The size of 0 shows that his late answer doesn't write the forgotten code back.
  expect([askCashier.mock.calls.length, before.kept.size]).toEqual([2, 0]);
});

test.each([
  ['wait for their code', true, 'Это тот покупатель'],
  ['have a code that nobody could cancel', false, 'Заплатил ли покупатель'],
])(
  'goods that %s are not paid again by the customer who has scanned them anew, and only he is asked for',
  async (_, isSeenPaid, asked) => {
    const item = product({});
    // Each call opens a new shop, so the receipts have the same goods but are different receipts.
    const scanned = async () => {
      const shop = openShop();
      await shop.addPosition(item, new Quantity(decimal(1)));
      return shop.receipt() as OpenReceipt;
    };
    const code = { operationId: '9', amount: 5000, isSeenPaid, rowIds: [], draft: writeReceipt(await scanned()) };
    const qrData = { paymentId: '9', acquiringType: 'SBP', data: 'pay' };
    // Since the first of them somebody has bought.
    const kept = new Map<string, KeptCode>(
      [0, 1].map((at) => [`${at}`, { ...code, operationId: `${at}`, qrData, at }]),
    );
    // Nothing is set for the service here: `cancelQr` and the status still fail as in the test
    // before, which keeps these codes from being settled on the way.
    const { askCashier, isUnpaid } = openTill(kept);
    const takeOut = vi.fn(async () => {});
    const [his, other] = [await scanned(), await scanned()];
    // With no answer as with a yes the goods mustn't be paid again, yet only one of the two calls
    // takes them out, as the count at the end shows.
    for (const answer of [undefined, true]) {
      askCashier.mockResolvedValueOnce(answer);
      expect(await isUnpaid(his, takeOut)).toBe(false);
    }
    askCashier.mockResolvedValueOnce(false);
    // The second call gets the same result without a question: a no is remembered for that
    // receipt.
    expect([await isUnpaid(other, takeOut), await isUnpaid(other, takeOut)]).toEqual([true, true]);
    // One that has waited itself comes back to be sold with its own code.
    const waited = await scanned();
    kept.set('2', { ...code, operationId: '2', qrData, at: 1, draft: writeReceipt(waited) });
    expect(await isUnpaid(waited, takeOut)).toBe(true);
    // One that was put aside has a customer who goes on with it.
    kept.clear();
    kept.set('3', { ...code, operationId: '3', qrData, at: 1, asideAt: 1 });
    expect(await isUnpaid(his, takeOut)).toBe(true);
    // Nor is anybody asked about one that the service can cancel by now.
    kept.set('4', { ...code, operationId: '4', qrData, at: 1, isSeenPaid: false });
    cancelQr.mockResolvedValueOnce(undefined);
    // The array is filled from left to right, so the map is looked at only after the code was
    // cancelled.
    expect([await isUnpaid(his, takeOut), kept.has('4')]).toEqual([true, false]);
    expect(askCashier.mock.calls[0]![0].title).toContain(asked);
    expect([askCashier.mock.calls.length, takeOut.mock.calls.length]).toEqual([3, 1]);
  },
);

test('the decision to record what a code has paid holds when the program ends before the till is free', async () => {
  cancelQr.mockRejectedValue(new Error('уже оплачен'));
  vi.spyOn(qrClient, 'requestQrStatus').mockResolvedValue({ status: 'SUCCESS', externalOperationId: '1' });
  const qrData = { paymentId: '1', data: 'pay', acquiringType: 'SBP' };
  const draft = writeReceipt(openShop().receipt() as OpenReceipt);
  const kept = new Map<string, KeptCode>([['1', { operationId: '1', amount: 5000, qrData, rowIds: [], at: 0, draft }]]);
  // A promise that never settles stands for a till that doesn't become free before the program
  // ends. For the same reason `follow` isn't awaited below.
  const before = openTill(kept, true, () => new Promise(() => {}));
  before.askCashier.mockResolvedValueOnce(true);
  void before.follow();
  await vi.waitFor(() => expect(kept.get('1')?.payment).toBeDefined());
  // Clears the calls but keeps the failing answer, so that the 0 below counts the second run
  // alone: a confirmed payment is neither cancelled nor asked about again.
  cancelQr.mockClear();
  const { askCashier, follow, sold } = openTill(kept, true, async () => {});
  await follow();
  expect([sold, askCashier.mock.calls.length, cancelQr.mock.calls.length]).toEqual([['1'], 0, 0]);
});

test('a sale that a code has paid after the last shift is recorded in the next one', async () => {
  cancelQr.mockRejectedValue(new Error('уже оплачен'));
  vi.spyOn(qrClient, 'requestQrStatus').mockResolvedValue({ status: 'SUCCESS', externalOperationId: '1' });
  const shop = openShop();
  await shop.addPosition(product({}), new Quantity(decimal(1)));
  const draft = writeReceipt(shop.receipt() as OpenReceipt);
  const qrData = { paymentId: '1', acquiringType: 'SBP', data: 'pay' };
  const kept = new Map<string, KeptCode>([['1', { operationId: '1', amount: 5000, qrData, rowIds: [], at: 0, draft }]]);
  // With the shift closed the cashier's yes is kept but nothing is sold. The next till finds it in
  // the map and sells without asking him again.
  const ended = openTill(kept, false);
  ended.askCashier.mockResolvedValueOnce(true);
  await ended.follow();
  const next = openTill(kept);
  await next.follow();
  expect([ended.sold, next.sold, next.askCashier.mock.calls.length]).toEqual([[], ['1'], 0]);
});

// Only 412 ends the following of a code. After 401, 429 or 503 it stays kept, since these don't
// tell whether it was paid.
test.each([
  [412, 0],
  [401, 1],
  [429, 1],
  [503, 1],
])('of old codes that the service answers with %s, %s are followed on', async (status, left) => {
  const failure = new DravikError([], status);
  cancelQr.mockRejectedValue(failure);
  vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(failure);
  const qrData = { paymentId: '1', data: 'pay', acquiringType: 'SBP' };
  const kept = new Map<string, KeptCode>([['1', { operationId: '1', amount: 5000, qrData, rowIds: [], at: 0 }]]);
  await openTill(kept).follow();
  expect(kept.size).toBe(left);
});

test('a silent service is asked about all codes at once', async () => {
  cancelQr.mockClear().mockReturnValue(new Promise(() => {}));
  const code = { amount: 5000, qrData: { paymentId: '1', acquiringType: 'SBP', data: 'pay' }, rowIds: [], at: 0 };
  // Neither request is ever answered, so `follow` can't be awaited. If the codes were asked about
  // in turn, the second call would never come.
  void openTill(new Map(['1', '2'].map((id) => [id, { ...code, operationId: id }]))).follow();
  await vi.waitFor(() => expect(cancelQr).toHaveBeenCalledTimes(2));
});

// The payment is confirmed already, so `follow` can end although `cancelQr` still never answers
// since the test before. `OrderSold` from the sale then sends the money to `owed`.
test('what a code has paid for an order that another till has sold goes back', async () => {
  const payment = { uuid: 'code', amount: 50, transactionId: 'late' } as KeptCode['payment'];
  const code = { operationId: 'code', amount: 50, draft: 'order', isSeenPaid: true, payment, rowIds: [], at: 1 };
  const kept = new Map([['code', code as unknown as KeptCode]]);
  const { follow, owed, sold } = openTill(kept, true, () => Promise.reject(new OrderSold()));
  await follow();
  expect([owed, sold]).toEqual([['late'], []]);
});
