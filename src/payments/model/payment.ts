import { combine, createEffect, createEvent, createStore, sample } from 'effector';
import { calcGiftCardsSum, prepareGiftCardsForPayment } from '#shared/domain/gift-cards.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { appStore } from '#shared/page/store/store.ts';
import type { CardType } from '../content/card-type.ts';
import { $giftCard, giftCardSelectors, giftCardSlice } from '../giftcards/state.ts';
import { paymentTxt } from '../texts.ts';
import { cashObstacle, withoutCoins } from './cash-obstacle.ts';
import {
  type PaidReceipt,
  type PaymentOrder,
  type PaymentResult,
  type PaymentScreen,
  type PaymentStage,
  type UnfinishedPayment,
  unfinishedOf,
  unneededCard,
} from './contract.ts';
import * as echeque from './echeque.ts';
import { toPayCode } from './eps.ts';
import { endCodeFx } from './qr-code.ts';
import { type NoncashWay, type PaymentParts, type SalePayment, toPaidSum } from './sale-payment.ts';
import { isPaidOtherwise } from './withdrawal.ts';

/** Shows the payment of the current receipt. */
export const openPayment = createEvent<PaymentOrder>();
/** Back to the receipt, or on to the next customer. A running payment stays. */
export const closePayment = createEvent();
/** Shows a payment that an earlier run of the program has left. */
export const showUnfinished = createEvent<UnfinishedPayment>();
export const goToScreen = createEvent<PaymentScreen>();
export const cashInputChanged = createEvent<number>();
/** `true`: without a fiscal receipt. */
export const payCash = createEvent<true | undefined>();
export const payNoncash = createEvent<NoncashWay>();
export const payDebt = createEvent();
/** A sum is typed where the customer gets the money: whoever does so takes the return for a sale. */
export const sumTypedInReturn = createEvent();
/** Tells which goods can't be sold, or nothing once all of them can. */
export const goodsJudged = createEvent<string | undefined>();
/** Whose card pays: Uzbekistan asks for that before a card payment. */
export const setCardType = createEvent<CardType>();
/** The next receipt is another buyer's: neither the contact nor the gift card of this one goes with it. */
export const forgetBuyer = createEvent();
/** Another customer has come and gone since the last payment: its change lies on no counter any more. */
export const forgetChange = createEvent();
/** Shows a payment that has ended elsewhere: in an earlier run of the program, or in a window of its own. */
export const recallPaid = createEvent<PaidReceipt>();
/** The cashier has said that this part of a return's payment is with the customer. */
export const givenBack = createEvent<string>();
/** The state in which the program begins: for tests, which play several programs on one page. */
export const resetPayment = createEvent();

const stageChanged = createEvent<PaymentStage>();

const withoutOwed = <Paid extends PaidReceipt>(paid: Paid, id: string): Paid =>
  paid.owedId === id ? { ...paid, owedAt: undefined } : paid;

/** Where the cashier begins to choose: as the order says, unless some of the goods can't be sold. */
const toChoice = ({ advice, mustChoose }: PaymentOrder, onGoods: string | undefined) =>
  onGoods === undefined
    ? ({ kind: 'choosing', advice, isRefused: mustChoose } as const)
    : ({ kind: 'choosing', advice: onGoods, isRefused: true, isOnGoods: true } as const);

export const $stage = createStore<PaymentStage>({ kind: 'closed' })
  .on(stageChanged, (_, stage) => stage)
  .on(showUnfinished, (stage, unfinished) => (stage.kind === 'running' ? stage : unfinished))
  .on(openPayment, (stage, order) => {
    if (stage.kind === 'running' || stage.kind === 'unfinished') return stage;
    const isLate = stage.kind === 'choosing';
    return (stage.kind === 'closed' && stage.waiting) || { ...toChoice(order, order.onGoods), isLate };
  })
  .on(sumTypedInReturn, (stage) =>
    stage.kind === 'choosing' && !stage.isOnGoods
      ? { kind: 'choosing', advice: paymentTxt('payment.is-return'), isRefused: true }
      : stage,
  )
  .on(closePayment, (stage) => {
    // A payment that waits on the closed window is still to be finished.
    if (stage.kind === 'running' || stage.kind === 'closed') return stage;
    return stage.kind === 'unfinished' ? { kind: 'closed', waiting: stage } : { kind: 'closed' };
  })
  .on(givenBack, (stage, id) => (stage.kind === 'thanks' ? withoutOwed(stage, id) : stage))
  .reset(resetPayment);

/** In milliseconds. Most payments are over sooner, and drawing them on their way would only hold up their end. */
const LONG_PAYMENT = 300;
const takesLong = createEvent();

/** The stage as it is drawn: a payment on its way appears only when it takes a while. */
export const $shownStage = createStore<PaymentStage>($stage.getState())
  .on($stage, (shown, stage) => (stage.kind === 'running' && shown.kind !== 'running' ? shown : stage))
  .on(sample({ clock: takesLong, source: $stage }), (_, stage) => stage);
$stage
  .map(({ kind }) => kind)
  .updates.watch((kind) => {
    if (kind === 'running') setTimeout(takesLong, LONG_PAYMENT);
  });

/** The last customer's receipt, until the next one pays: his change may still lie on the counter. */
export const $lastPaid = createStore<PaidReceipt | null>(null)
  .on(stageChanged, (last, stage) => (stage.kind === 'thanks' ? stage : last))
  .on(recallPaid, (last, paid) => last ?? paid)
  .on(givenBack, (last, id) => last && withoutOwed(last, id))
  .reset(openPayment, forgetChange);

const closed = sample({
  clock: closePayment,
  source: $stage,
  filter: (stage) => stage.kind === 'closed' && !stage.waiting,
});

/** The receipt that is being paid. */
export const $order = createStore<PaymentOrder | null>(null)
  .on(openPayment, (_, order) => order)
  .reset(closed, resetPayment);

const judged = sample({ clock: goodsJudged, source: $order, fn: (order, onGoods) => ({ order, onGoods }) });
$stage.on(judged, (stage, { order, onGoods }) => {
  if (stage.kind !== 'choosing' || !order) return stage;
  const isKnown = onGoods === (stage.isOnGoods ? stage.advice : undefined);
  return isKnown ? stage : { ...toChoice(order, onGoods), isLate: true };
});

/** What the gift card pays of the receipt; nothing without a card, or where none is taken. */
export const $giftCards = combine($order, $giftCard, (order, card) =>
  order?.isDemand && !order.prepaidSum && card ? (prepareGiftCardsForPayment([card], order.sum) ?? null) : null,
);
export const $giftCardSum = $giftCards.map((cards) => (cards ? calcGiftCardsSum(cards).toNumber() : null));
// Each card pays for one receipt, however often its payment is opened. While that payment runs, the card is still shown.
const gone = sample({ clock: forgetBuyer, source: $stage, filter: ({ kind }) => kind !== 'running' });
const paid = stageChanged.filter({ fn: ({ kind }) => kind === 'thanks' });
for (const end of [gone, paid, resetPayment])
  end.watch(() => void appStore.dispatch(giftCardSlice.actions.clearGiftCard()));

/** Cash that was given for a receipt that never came out, or for a part of one when the card didn't pay the other. */
export const cashBrought = createEvent<number>();
/** What a card was charged on a terminal that the register doesn't know, as far as the cashier has got there. */
export const cardCharged = createEvent<number>();
/** All that was given waits with its receipt, which was put aside. */
export const moneyPutAside = createEvent();
/** The cash that lies in the drawer for this receipt: the next try is for the whole sum again. */
export const $cashTaken = createStore(kopecks(0))
  // The cashier may count less of it next time.
  .on(cashBrought, (taken, cash) => kopecks(Math.max(taken, cash)))
  .reset(gone, paid, moneyPutAside, resetPayment);
export const $cardTaken = createStore(kopecks(0))
  .on(cardCharged, (_, sum) => kopecks(sum))
  .reset(gone, paid, moneyPutAside, resetPayment);

/**
 * Cash that was typed for an attempt that came to nothing: as long as it stands in its field, the next try counts it there.
 */
const changeRefused = createEvent<number>();
const $typed = createStore(0)
  .on(changeRefused, (_, cash) => cash)
  .reset(gone, paid, moneyPutAside, resetPayment);
/** The cash for this receipt that is in the cashier's hands, whether the payment is left or not. */
export const $cashInHand = combine($cashTaken, $typed, (taken, typed) => kopecks(Math.max(taken, typed)));

/** What was taken, while the receipt lies there and nobody pays it. */
const whileLeft = (taken: typeof $cashTaken) =>
  combine($stage, taken, (stage, sum) => (stage.kind === 'closed' && !stage.waiting ? sum : kopecks(0)));
export const $cashLeft = whileLeft($cashTaken);
export const $cardLeft = whileLeft($cardTaken);

openPayment.watch(({ spentCards = {} }) => void appStore.dispatch(giftCardSlice.actions.setSpent(spentCards)));

/** What is due now, beside the gift card. */
export const $requiredSum = combine($order, $giftCardSum, (order, paid) => kopecks((order?.sum ?? 0) - (paid ?? 0)));

/** The way that may have paid already, on a terminal that the register doesn't know, is offered before all others. */
export const $wayToRepeat = combine($order, $requiredSum, $cardTaken, (order, due, card) => {
  if (!order?.isDemand || card === 0 || card > due) return null;
  // Beside cash a connected terminal would charge the card itself.
  return card === due ? 'card' : order.hasTerminal ? null : 'mixed';
});

/** What the customer has still to give where he pays in cash; below zero when too much was taken. */
export const $cashDue = combine($requiredSum, $cashTaken, (due, taken) => due - taken);

/** As long as the service is asked for a gift card nobody knows what is due beside it. */
const isCardAsked = () => giftCardSelectors.isPendingGiftcardRequest(appStore.getState());

/** A window that asks for money opens only where a payment may begin. */
const windowAsked = sample({
  clock: goToScreen,
  source: { stage: $stage, isContactRight: echeque.$noEchequeError },
  filter: ({ stage, isContactRight }, screen) =>
    screen === 'MAIN' || (stage.kind === 'choosing' && isContactRight && !isCardAsked()),
  fn: (_, screen) => screen,
});
// The cash field shows another sum from here on, or none.
sample({ clock: [closed, openPayment, $requiredSum.updates, windowAsked], source: $typed, target: cashBrought });
sample({
  clock: goToScreen,
  source: echeque.$noEchequeError,
  filter: (isContactRight, screen) => screen !== 'MAIN' && !isContactRight,
  fn: () => {},
  target: echeque.contactMissing,
});

export const $screen = createStore<PaymentScreen>('MAIN')
  .on(windowAsked, (_, screen) => screen)
  // A payment that runs, and its end, are shown on the main screen; after an application's code that was refused the next
  // one is asked for.
  .on(stageChanged, (screen, { kind }) =>
    screen === 'EPS' && (kind === 'running' || kind === 'choosing') ? screen : 'MAIN',
  )
  .reset(openPayment, closed);

/** The cash that the customer gives now, beside what was taken: the exact sum until the cashier types another. */
export const $cash = createStore(0)
  .on(sample({ clock: [openPayment, $cashDue], source: $cashDue }), (_, due) => Math.max(due, 0))
  .on(cashInputChanged, (_, sum) => sum);

const $cardType = createStore<CardType | null>(null)
  .on(setCardType, (_, type) => type)
  .reset(openPayment);

/** The payment that runs, whichever way it is made. */
let running: Promise<void> | undefined;

/** Does nothing while a payment runs: Enter held down, a second click, another way of paying. */
async function runAlone(work: () => Promise<void>): Promise<void> {
  if (running) return;
  running = Promise.resolve()
    .then(work)
    .finally(() => {
      running = undefined;
    });
  await running;
}

type Run = UnfinishedPayment['goOn'];

/** The payment that was asked for last. `cash`: what the customer has given for it, or is told to get back by a notice. */
let attempt: { readonly order: PaymentOrder; readonly parts: PaymentParts; readonly cash: number } | undefined;
/** An attempt that has come to nothing, since the customer may be paying in another way: its cash lies on the counter. */
let heldUp: typeof attempt;

/** The customer pays once: a demand for money in another way is over before this one begins. */
const afterWithdrawal =
  (sell: Run): Run =>
  async (report) => {
    heldUp = attempt;
    if (await isPaidOtherwise(attempt?.order.qr?.receipt, report)) return { kind: 'refused', advice: '' };
    const result = await sell(report);
    if (result.kind !== 'refused') heldUp = undefined;
    return result;
  };

function toRefusal(failure: unknown): PaymentResult {
  logger.error('Оплата не началась', failure);
  return { kind: 'refused', advice: wordsForCashier(failure) };
}

/**
 * What the customer has paid already can't be refused any more: it waits for its receipt, and is sold anew if it must; or
 * it goes back.
 */
const untilSold =
  (sell: Run, giveBack: Run, run = sell): Run =>
  async (report) => {
    const result = await run(report).catch(toRefusal);
    if (result.kind === 'done' || result.kind === 'waiting') return result;
    if (result.kind === 'unfinished') return { ...result, goOn: untilSold(sell, giveBack, result.goOn) };
    return { kind: 'unfinished', advice: result.advice, goOn: untilSold(sell, giveBack), giveBack };
  };

/** An application's code that pays, or has paid what is shown: scanners read a telephone twice. */
export const isPayingCode = (code: string): boolean =>
  !['closed', 'choosing'].includes($stage.getState().kind) && attempt?.parts.eps?.qrToken === toPayCode(code);

const isInCash = ({ noncash, debtSum, qr, eps }: PaymentParts) => !noncash && !debtSum && !qr && !eps;

/** Whether Enter alone may pay again: after another way was tried it would go that way, not the plain one. */
function isPlainWay(): boolean {
  const { order, parts } = attempt ?? {};
  if (!order || !parts || order !== $order.getState() || order.mustChoose) return false;
  if (order.back) return parts === order.back.parts;
  return isInCash(parts) && !parts.isNonFiscal;
}

/** How the payment is booked: where no terminal is connected, the card is charged on another one. */
function wayOf({ eps, noncash, way }: PaymentParts, { hasTerminal }: PaymentOrder): SalePayment['way'] {
  if (eps) return 'eps';
  if (noncash === 0 || !way) return 'cash';
  return way === 'card' && !hasTerminal ? 'recorded-card' : way;
}

/** Whether a card is to be charged, or was, on a terminal that the register doesn't know. */
const isByOtherTerminal = ({ order, parts }: NonNullable<typeof attempt>) => wayOf(parts, order) === 'recorded-card';

/**
 * Whether the cashier has chosen the separate terminal. What a return only records, and what the connected terminal has just
 * refused, goes through that one's menu.
 */
const isAtOther = (parts: PaymentParts, order: PaymentOrder) =>
  parts.way === 'recorded-card' &&
  parts !== order.back?.parts &&
  !(attempt?.order === order && attempt.parts.way === 'card');

/** What the cashier has taken and the receipt doesn't need. */
function toGiveBack({ isDemand, paidBefore }: PaidReceipt): Pick<PaidReceipt, 'cashBack' | 'cardBack'> {
  const taken = $cashTaken.getState();
  const { cash = 0 } = attempt ?? {};
  const byCard = kopecks(attempt && isByOtherTerminal(attempt) ? attempt.parts.noncash : 0);
  const cardBack = paidBefore ? kopecks(paidBefore.isByCard ? 0 : byCard) : unneededCard($cardTaken.getState(), byCard);
  // Cash that a return pays out was never taken from the customer.
  if (!paidBefore) return { cashBack: kopecks(Math.max(taken - (isDemand ? cash : 0), 0)), cardBack };
  // A return's cash lies in the drawer until "thanks" is on the screen.
  return { cashBack: kopecks(isDemand ? Math.max(taken - paidBefore.cash, cash - paidBefore.cash, 0) : 0), cardBack };
}

/** A return was to be paid out in cash, and its customer has got the money back otherwise before. */
const isCashKept = ({ isDemand, ways }: PaidReceipt) =>
  !isDemand && ways !== undefined && !ways.cash && (attempt?.parts.cash ?? 0) > 0;

/** What the customer has given for a payment that came to nothing. */
function keepMoney(given: NonNullable<typeof attempt>, isCardDeclined = false) {
  const { cash, noncash } = given.parts;
  if (noncash && cash) cashBrought(cash);
  // The exact sum needs no keeping: the field proposes it by itself.
  else if (cash) changeRefused(cash > $requiredSum.getState() ? cash : 0);
  if (!isByOtherTerminal(given)) return;
  const other = unneededCard($cardTaken.getState(), noncash);
  // Only of its own sum can the cashier say that nothing was taken.
  if (!isCardDeclined && other) given.order.tellOfOtherCharge?.(other);
  cardCharged(isCardDeclined ? other : noncash);
}

async function follow(run: Run): Promise<void> {
  const running = { kind: 'running', isInCash: attempt !== undefined && isInCash(attempt.parts) } as const;
  stageChanged(running);
  const result = await run((progress) => stageChanged({ ...running, progress })).catch(toRefusal);
  if (result.kind === 'done') {
    stageChanged({ ...result, kind: 'thanks', ...toGiveBack(result), isCashKept: isCashKept(result) });
    return;
  }
  if (result.kind === 'waiting') {
    stageChanged({ kind: 'choosing' });
    closePayment();
    forgetBuyer();
    return;
  }
  if (result.kind === 'unfinished') stageChanged(result);
  else if (!$order.getState()) stageChanged({ kind: 'closed' });
  else {
    const { advice, isOnGoods, isCardDeclined } = result;
    // The payment that has ended may be another one, which was left behind.
    if (attempt?.order.isDemand && attempt.order === $order.getState()) keepMoney(attempt, isCardDeclined);
    stageChanged({ kind: 'choosing', advice, isRefused: isOnGoods || !isPlainWay(), isOnGoods });
    if (result.isOutdated) closePayment();
  }
}

/** Pays the current receipt, together with the choice of the electronic receipt. */
export const payWithEchequeFx = createEffect(async (parts: PaymentParts): Promise<void> => {
  const { qr } = parts;
  while (qr && running) await running;
  await runAlone(async () => {
    const order = $order.getState();
    if (!order || $stage.getState().kind !== 'choosing') {
      if (qr) runInBackground(endCodeFx({ operationId: qr.uuid, payment: qr }), 'Не ясно, что с оплатой по QR-коду');
      return;
    }
    if (!qr && isCardAsked()) return;
    // Money that has moved is worth more than a typing error.
    if (!qr && !echeque.$noEchequeError.getState()) {
      echeque.contactMissing();
      return;
    }
    const otherCash = parts.isQrLate && heldUp?.order === order ? heldUp.parts.cash : 0;
    if (parts.isQrLate) order.tellOfOtherMoney?.(kopecks(otherCash));
    // Cash that a notice tells of isn't told twice.
    if (!isInCash(parts) && !otherCash) cashBrought($typed.getState());
    const chosen = { way: wayOf(parts, order), isAtOther: isAtOther(parts, order) };
    attempt = { order, parts, cash: parts.cash + otherCash };
    // An application's payment and a debt are for the whole sum; a code that was paid says itself what goes with it.
    const isWhole = parts.eps || parts.debtSum > 0;
    const giftCards = qr ? parts.giftCards : isWhole ? undefined : ($giftCards.getState() ?? undefined);
    const payment: SalePayment = {
      ...parts,
      paidSum: toPaidSum({ ...parts, giftCards }, order.sum, order.isDemand),
      requiredSum: fromKopecks(order.sum),
      ...chosen,
      cardType: $cardType.getState() ?? undefined,
      electronicCheck: echeque.$echequeTarget.getState() ?? undefined,
      print: echeque.$print.getState(),
    };
    const sell: Run = (report) => order.sell(payment, report);
    const giveBack: Run = (report) =>
      order.giveBack(qr!).then(
        () => ({ kind: 'refused', advice: '' }),
        // It is still the customer's money: the receipt takes it, or it goes back at the next attempt.
        (failure) => untilSold(sell, giveBack, () => Promise.reject(failure))(report),
      );
    await follow(qr ? untilSold(sell, giveBack) : afterWithdrawal(sell));
  });
});

/** Brings an unfinished payment to its end, one way or the other; also one whose window is closed. */
export const finishFx = createEffect((way: 'goOn' | 'giveBack') =>
  runAlone(async () => {
    const run = unfinishedOf($stage.getState())?.[way];
    if (run) await follow(run);
  }),
);

export const $error = createStore<string | null>(null);
const cashAsked = sample({
  clock: payCash,
  source: { cash: $cash, taken: $cashTaken, due: $cashDue, shown: $error },
  fn: ({ cash: given, taken, due, shown }, isNonFiscal) => {
    const cash = withoutCoins(given, due);
    return {
      // Where gift cards pay all of it, the fiscal register is told of no cash that would only go back.
      cash: due + taken > 0 ? cash + taken : cash,
      // More may have been taken than is due by now: that is no typing error.
      error: cashObstacle(cash, Math.max(due, 0), shown),
      isNonFiscal: isNonFiscal === true,
    };
  },
});
$error
  .on(cashAsked, (_, { error }) => error)
  // With another sum due the cash that was refused may be enough.
  .reset(cashInputChanged, openPayment, $requiredSum.updates);
/** The last attempt has come to nothing, and no other sum was typed since: nobody gets its change. */
export const $isUnpaid = createStore(false)
  .on(stageChanged, (_, stage) => stage.kind === 'choosing' && stage.advice !== undefined)
  .reset(cashInputChanged, openPayment);
sample({
  clock: cashAsked,
  filter: ({ error }) => error === null,
  fn: ({ cash, isNonFiscal }): PaymentParts => ({ cash, noncash: 0, debtSum: 0, isNonFiscal }),
  target: payWithEchequeFx,
});
sample({
  clock: payNoncash,
  source: $requiredSum,
  fn: (due, way): PaymentParts => ({ cash: 0, noncash: due, way, debtSum: 0 }),
  target: payWithEchequeFx,
});
sample({
  clock: payDebt,
  source: $requiredSum,
  fn: (due): PaymentParts => ({ cash: 0, noncash: 0, debtSum: due }),
  target: payWithEchequeFx,
});
sample({ clock: [forgetBuyer, resetPayment], target: echeque.reset });
