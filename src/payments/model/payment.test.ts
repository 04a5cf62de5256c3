/*
 * Drives the payment model through its events and effects and looks at the stores afterwards. The
 * till is a stub: `sell` of the order answers with prepared results, so a test decides whether an
 * attempt is refused, done or left unfinished. Sums in the stores are kopecks, while the cash
 * inside `paidSum` is in whole units, a hundredth as large. The stores, the settings and the gift
 * card live outside the tests, so the order of the calls in a test matters, and so does the reset
 * before it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { kopecks } from '#shared/domain/money.ts';
import { applySettings, createRetailSettings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { giftCardSlice } from '../giftcards/state.ts';
import { cashObstacle } from './cash-obstacle.ts';
import type { PaymentOrder, PaymentResult } from './contract.ts';
import {
  $cash,
  $cashLeft,
  $error,
  $order,
  $requiredSum,
  $screen,
  $stage,
  cashBrought,
  cashInputChanged,
  closePayment,
  finishFx,
  forgetBuyer,
  goodsJudged,
  goToScreen,
  openPayment,
  payCash,
  payWithEchequeFx,
  resetPayment,
  showUnfinished,
} from './payment.ts';
import { paymentOrder } from './payment-order.fixture.ts';
import { endCodeFx } from './qr-code.ts';
import type { PaymentParts, SalePayment } from './sale-payment.ts';
import { withdrawDemand } from './withdrawal.ts';

beforeEach(() => {
  resetPayment();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

const done: PaymentResult = { kind: 'done', isDemand: true, sum: kopecks(5000), change: kopecks(0) };
const refused: PaymentResult = { kind: 'refused', advice: 'Нет бумаги' };
const qr = { amount: 5000, uuid: 'u', transactionId: 't', acquiringType: 'SBP', externalOperationId: 'e' };
const byQr = { cash: 0, noncash: 0, debtSum: 0, qr } as const;

const qrTerms = (receiptId: string) => ({
  ...{ hasQrPrepayment: false, hasNonQrPrepayment: false, hasSeveralTaxSystems: false },
  ...{
    receipt: { receiptId, rowIds: [] },
    checkGoods: async () => {},
    keepCode: async () => {},
    seePaid: async () => {},
    seeUnpaid() {},
  },
});

/** The till answers these one after another; the kinds of payment that it got come back. */
function open(...answers: PaymentResult[]) {
  // Handed out while still empty and filled as `sell` is called, so a test can look at it again
  // after each step.
  const kinds: string[] = [];
  openPayment(
    paymentOrder({
      async sell({ paidSum }: SalePayment) {
        kinds.push(paidSum.paymentType.kind);
        // Keeps the till busy for a moment, in which a second payment can arrive.
        await new Promise((resolve) => setTimeout(resolve, 5));
        // One answer is used up by each call; a test has to name as many as the sales it causes.
        return answers.shift()!;
      },
    }),
  );
  return kinds;
}

test('what the customer has paid by QR code waits for its turn and is kept until it has a receipt', async () => {
  const kinds = open(refused, refused, done);
  // Not awaited: the QR payment has to come while the cash is still being sold. Cash gets the
  // first refusal, the QR payment the second, and its money turns the stage to `unfinished`
  // instead of back to `choosing`.
  payCash();
  await payWithEchequeFx(byQr);
  expect([kinds, $stage.getState().kind]).toEqual([['cash', 'qr'], 'unfinished']);
  await finishFx('goOn');
  expect([kinds, $stage.getState().kind]).toEqual([['cash', 'qr', 'qr'], 'thanks']);
});

test('a QR payment whose sale could not be written down is sold, not asked for again', async () => {
  // Its own `goOn` is refused, so the payment still has no receipt. The first `finishFx` therefore
  // adds no sale, and only the second one calls `sell` again, with the same QR payment.
  const lost: PaymentResult = { kind: 'unfinished', advice: 'Диск полон', goOn: async () => refused };
  const kinds = open(lost, done);
  await payWithEchequeFx(byQr);
  await finishFx('goOn');
  expect([kinds, $stage.getState().kind]).toEqual([['qr'], 'unfinished']);
  await finishFx('goOn');
  expect([kinds, $stage.getState().kind]).toEqual([['qr', 'qr'], 'thanks']);
});

// `isOver` is what the withdrawal ends with. On true the cash pays; on false the QR code pays, and
// the 6000 typed as cash are reported once.
test.each<[string, isOver: boolean, kinds: string[], back: number[][]]>([
  ['over: he pays in the new way', true, ['cash'], []],
  ['paid: it pays for the receipt, and the cash goes back', false, ['qr'], [[6000]]],
])('the customer may be paying a code that the cashier has given up; it is %s', async (_, isOver, expected, back) => {
  const kinds = open(done);
  const tellOfOtherMoney = vi.fn();
  openPayment({ ...$order.getState()!, tellOfOtherMoney, qr: qrTerms('coffee') });
  cashInputChanged(6000);
  let answer = (_isOver: boolean) => {};
  const end = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  withdrawDemand({ receipt: { receiptId: 'coffee', rowIds: [] }, end });
  payCash();
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect([kinds, $stage.getState().kind]).toEqual([[], 'running']);
  answer(isOver);
  if (!isOver) await payWithEchequeFx({ ...byQr, isQrLate: true });
  await vi.waitFor(() => expect([kinds, $stage.getState().kind]).toEqual([expected, 'thanks']));
  expect(tellOfOtherMoney.mock.calls).toEqual(back);
});

test('a customer pays at once while the code of another one is still being cancelled', async () => {
  const kinds = open(done);
  openPayment({ ...$order.getState()!, qr: qrTerms('tea') });
  // This `end` never settles, so the test could not finish if the payment of 'tea' waited for
  // 'coffee'.
  withdrawDemand({ receipt: { receiptId: 'coffee', rowIds: [] }, end: new Promise(() => {}) });
  payCash();
  await vi.waitFor(() => expect([kinds, $stage.getState().kind]).toEqual([['cash'], 'thanks']));
});

// Of the 1000 taken first, the part that the second payment uses as cash isn't given back: 1000 -
// 0, 1000 - 400, and nothing where 5000 in cash cover it.
test.each<[string, Pick<PaymentParts, 'cash' | 'noncash'>, number]>([
  ['the card pays all', { cash: 0, noncash: 5000 }, 1000],
  ['it counts for less', { cash: 400, noncash: 4600 }, 600],
  ['it counts whole', { cash: 5000, noncash: 0 }, 0],
])('cash taken beside a declined card is told when the payment is left, and at its end: %s', async (_, parts, back) => {
  open(refused, done);
  const told = vi.fn();
  const forget = $cashLeft.updates.watch(told);
  await payWithEchequeFx({ cash: 1000, noncash: 4000, way: 'card', debtSum: 0 });
  const order = $order.getState()!;
  closePayment();
  closePayment();
  openPayment(order);
  await payWithEchequeFx({ ...parts, way: 'card', debtSum: 0 });
  expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: back });
  closePayment();
  forget();
  expect(told.mock.calls).toEqual([[1000], [0]]);
});

// The last sum counts, not the largest: 60,000 is replaced by 5000, exactly what is due, and then
// nothing is remembered.
test.each([
  [[6000], 6000],
  [[60_000, 5000], 0],
])('of banknotes %j that came to nothing %i is remembered when the payment is left', async (typed, left) => {
  open(...typed.map(() => refused));
  for (const cash of typed) {
    cashInputChanged(cash);
    await payWithEchequeFx({ cash, noncash: 0, debtSum: 0 });
    expect([$stage.getState().kind, $cash.getState()]).toEqual(['choosing', cash]);
  }
  closePayment();
  expect($cashLeft.getState()).toBe(left);
});

// The cash in the second payment comes out of the 6000: 1000 of it leaves 5000 to hand back. When
// cash pays the whole sum, `cashBack` is 0, not 1000.
test.each<[string, Partial<PaymentParts>, back: number]>([
  ['by card', { noncash: 5000, way: 'card' }, 6000],
  ['by an application', { eps: { type: 'PAYME', qrToken: '1' } }, 6000],
  ['by QR code', { qr }, 6000],
  ['partly in cash', { cash: 1000, noncash: 4000, way: 'card' }, 5000],
  ['in cash', { cash: 5000 }, 0],
])(
  'a banknote that came to nothing goes back as far as the customer pays %s in the same window',
  async (_, way, back) => {
    open(refused, done);
    await payWithEchequeFx({ cash: 6000, noncash: 0, debtSum: 0 });
    await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, ...way } as PaymentParts);
    expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: back });
  },
);

// The first charge is 5000. It is settled only by a card part of the same sum; with 4000 the whole
// 5000 has to go back, not the difference.
test.each<[string, Partial<PaymentParts>, sum: number, back: number]>([
  ['by the same slip', { noncash: 5000, way: 'recorded-card' }, 5000, 0],
  ['by another one, without the refused goods', { noncash: 4000, way: 'recorded-card' }, 4000, 5000],
  ['by the same slip beside cash', { cash: 1000, noncash: 5000, way: 'recorded-card' }, 6000, 0],
  ['in cash', { cash: 5000 }, 5000, 5000],
])(
  'what another terminal has charged for a refused receipt is told once that is paid %s',
  async (_, way, sum, back) => {
    const pay = (parts: Partial<PaymentParts>) =>
      payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, ...parts } as PaymentParts);
    open(refused, { kind: 'refused', advice: '', isCardDeclined: true }, done);
    await pay({ noncash: 5000, way: 'recorded-card' });
    openPayment({ ...$order.getState()!, sum: kopecks(sum) });
    // That the terminal has declined another sum says nothing of the first.
    await pay({ noncash: 3000, way: 'recorded-card' });
    await pay(way);
    expect($stage.getState()).toMatchObject({ kind: 'thanks', cardBack: back });
  },
);

// With the gift card 1000 is due, less than the 2000 brought, and the field holds 1000. Without it
// 5000 is due, and the field holds what is missing beside the 2000.
test('a banknote that came to nothing beside a gift card counts for the whole sum without it', async () => {
  open(refused);
  applyGiftCard(4000);
  await payWithEchequeFx({ cash: 2000, noncash: 0, debtSum: 0 });
  expect($cash.getState()).toBe(1000);
  appStore.dispatch(giftCardSlice.actions.clearGiftCard());
  expect($cash.getState()).toBe(3000);
});

test('what one customer has paid is not kept for the next one, in whose payment another has come to nothing', async () => {
  open(done);
  await payWithEchequeFx({ cash: 6000, noncash: 0, debtSum: 0 });
  closePayment();
  open();
  showUnfinished({ kind: 'unfinished', advice: '', goOn: async () => refused });
  await finishFx('goOn');
  closePayment();
  expect($cashLeft.getState()).toBe(0);
});

test('goods that can be sold after all leave the payment as it was opened', () => {
  const terms = { advice: 'Нет бумаги', mustChoose: true };
  openPayment(paymentOrder({ ...terms, sell: async () => done }));
  const opened = $stage.getState();
  goodsJudged('Код уже продан');
  expect($stage.getState()).toMatchObject({ advice: 'Код уже продан', isOnGoods: true });
  goodsJudged(undefined);
  // `toEqual` takes an absent field and an undefined one as equal, so the goods' advice must be
  // gone and the first advice back.
  expect($stage.getState()).toEqual({ ...opened, isLate: true });
});

test('cash taken beside a declined card counts for what the customer gives next', async () => {
  const given: number[] = [];
  const results = [refused, done];
  openPayment(
    paymentOrder({
      async sell({ paidSum }) {
        given.push(paidSum.cash.toNumber());
        return results.shift()!;
      },
    }),
  );
  await payWithEchequeFx({ cash: 1000, noncash: 4000, way: 'card', debtSum: 0 });
  // 5000 less the 1000 that was taken already. Typing 3900 therefore makes 4900, which is 1,00
  // short, and 10,000 makes 11,000, which `sell` sees as 110.
  expect($cash.getState()).toBe(4000);
  cashInputChanged(3900);
  payCash();
  expect($error.getState()).toBe('Не хватает 1,00');
  cashInputChanged(10_000);
  payCash();
  await vi.waitFor(() => expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: 0 }));
  expect(given).toEqual([10, 110]);
});

test.each([
  ['costs far less by now', 5000, 9000, 0],
  ['costs nothing beside a gift card', 0, 0, 900_000],
])('cash that was taken beside a declined card is enough for a receipt that %s', async (_, sum, given, cashBack) => {
  const sell = vi.fn<PaymentOrder['sell']>(async () => done);
  openPayment(paymentOrder({ sum: kopecks(sum), sell }));
  // A typed sum with so much change would raise a question first; for cash taken before, one
  // `payCash` is enough. Of the 900,000 all goes to the till for a sum of 5000, and nothing for a
  // sum of 0.
  cashBrought(900_000);
  payCash();
  await vi.waitFor(() => expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack }));
  expect(sell.mock.calls[0]![0].paidSum.cash.toNumber()).toBe(given);
});

test('a QR payment that comes to a paid receipt is told, not lost', async () => {
  const surplus = vi.fn();
  endCodeFx.use(surplus);
  const kinds = open(done);
  // Again not awaited: the cash is sold first, and the QR payment finds the receipt paid, so
  // `endCodeFx` gets it instead of `sell`.
  payCash();
  await payWithEchequeFx(byQr);
  expect([kinds, surplus.mock.calls]).toEqual([['cash'], [[{ operationId: qr.uuid, payment: qr }]]]);
});

// A sum of 0,99 is missing. That is less than the smallest coin under the rules of 'uz', so the
// whole sum counts as given; under 'ru' it isn't.
test.each([
  ['ru', 'Не хватает 0,99', undefined],
  ['uz', undefined, 9_185_184.99],
] as const)('who lacks less than the smallest coin of %s: %s', async (country, told, paid) => {
  applySettings(createRetailSettings({ country }));
  const sell = vi.fn<PaymentOrder['sell']>(async () => done);
  openPayment(paymentOrder({ sum: kopecks(918_518_499), sell }));
  cashInputChanged(918_518_400);
  payCash();
  await vi.waitFor(() => expect($stage.getState().kind).toBe(paid ? 'thanks' : 'choosing'));
  expect([$error.getState()?.replaceAll('\u00a0', ' '), sell.mock.calls[0]?.[0].paidSum.cash.toNumber()]).toEqual([
    told,
    paid,
  ]);
  // The settings outlive the test, and the next one counts on the default banknote.
  applySettings(createRetailSettings());
});

test('a sum that would leave a whole banknote as change, or what was due, is taken for cash at the second word, and a code never', async () => {
  // Who pays millions brings them by the bundle.
  expect([cashObstacle(1_500_000_000, 1_442_630_000, null), cashObstacle(3_000_000, 1_500_000, null)]).toEqual([
    null,
    expect.stringContaining('Сдача'),
  ]);
  // Due are 5000, so 505,000 leaves 500,000 as change and raises the question, while 504,999 below
  // leaves one kopeck less and is taken at once.
  const kinds = open(done);
  cashInputChanged(505_000);
  payCash();
  expect([$stage.getState().kind, $error.getState()?.replaceAll('\u00a0', ' ')]).toEqual([
    'choosing',
    expect.stringContaining('Сдача 5 000,00?'),
  ]);
  cashInputChanged(460_000_130_000);
  // Pressing twice would confirm a question; a sum as long as a barcode gets an error, which no
  // repetition overcomes.
  for (const _ of 'ab') payCash();
  expect([kinds, $error.getState()]).toEqual([[], expect.stringContaining('Введите')]);
  cashInputChanged(504_999);
  payCash();
  await vi.waitFor(() => expect([kinds, $stage.getState().kind]).toEqual([['cash'], 'thanks']));
  const confirmed = open(done);
  cashInputChanged(505_000);
  payCash();
  expect($stage.getState().kind).toBe('choosing');
  payCash();
  await vi.waitFor(() => expect([confirmed, $stage.getState().kind]).toEqual([['cash'], 'thanks']));
});

/**
 * Puts the card into the store as a finished request would, without asking the service. The order
 * is fixed: accepting takes the card that was loaded before.
 */
function applyGiftCard(balance: number) {
  const card = { name: '1', status: 'CAN_BE_USED', currentBalance: kopecks(balance) } as GiftcardDetails;
  const { getGiftCardDetails, acceptGiftCard } = giftCardSlice.actions;
  appStore.dispatch(getGiftCardDetails.fulfilled(card, '', '1'));
  appStore.dispatch(acceptGiftCard());
}

test('a gift card pays for one receipt, however often its payment is opened', async () => {
  const order = paymentOrder({ sell: async () => done });
  const due = (change: Partial<typeof order> = {}) => {
    closePayment();
    openPayment({ ...order, ...change });
    return $requiredSum.getState();
  };
  due();
  applyGiftCard(3000);
  // 5000 - 3000 and 9000 - 3000: the card survives the reopening. For a return it doesn't count,
  // and the full 5000 stands.
  expect([due(), due({ sum: kopecks(9000) }), due({ isDemand: false })]).toEqual([2000, 6000, 5000]);
  forgetBuyer();
  expect(due()).toBe(5000);
  applyGiftCard(3000);
  payCash();
  await vi.waitFor(() => expect($stage.getState().kind).toBe('thanks'));
  expect(due()).toBe(5000);
});

test('cash that was refused is no longer missing once a gift card pays the rest', () => {
  open();
  cashInputChanged(300);
  payCash();
  expect($error.getState()).toContain('Не хватает');
  // 5000 from the card leave nothing due, so the old message about the missing 4700 must go by
  // itself.
  applyGiftCard(5000);
  expect([$requiredSum.getState(), $error.getState()]).toEqual([0, null]);
});

test('while a gift card is asked about, nothing is paid and no other window opens', async () => {
  const { getGiftCardDetails } = giftCardSlice.actions;
  const kinds = open(done);
  // Only `pending` is dispatched, so the request stays open until `rejected` below; after that the
  // payment works again, though no card was found.
  appStore.dispatch(getGiftCardDetails.pending('', '1'));
  payCash();
  goToScreen('MIXED');
  await new Promise(setImmediate);
  expect([$stage.getState().kind, $screen.getState()]).toEqual(['choosing', 'MAIN']);
  appStore.dispatch(getGiftCardDetails.rejected(new Error('нет такой'), '', '1'));
  payCash();
  await vi.waitFor(() => expect(kinds).toEqual(['cash']));
});
