import type { FiscalReceiptRecord, ReceiptResult } from '#fiscal/records.ts';
import { type Brought, bringAgain, getBrought, tellBrought } from '#payments/model/brought.ts';
import type { PaidReceipt, PaymentOrder, PaymentResult, ReportProgress } from '#payments/model/contract.ts';
import { unfinishedOf } from '#payments/model/contract.ts';
import {
  $cardTaken,
  $cashTaken,
  $order,
  $stage,
  closePayment,
  finishFx,
  forgetBuyer,
  forgetChange,
  givenBack,
  goodsJudged,
  leaveThanks,
  openPayment,
  payWithEchequeFx,
  recallPaid,
  showUnfinished,
} from '#payments/model/payment.ts';
import {
  type CodeInDoubt,
  type OpenQrCode,
  type SalePayment,
  toCardPayments,
  toPaidSum,
} from '#payments/model/sale-payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import { type FinalReceipt, type Receipt, returnedSaleOf } from '#receipt/receipts.ts';
import { type OpenReceipt, readReceipt, toEditable, writeReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { fromKopecks, type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { orderNow } from '../desk/service-orders.ts';
import type { Journal } from '../journal/journal.ts';
import { cashForDebt, leaveToTotals, tellOfLeftMoney, tellOfPaidCode, unneededCash } from '../journal/notices.ts';
import { createOpenCodes } from '../journal/open-codes.ts';
import { cardRecorded, cashGiven, cashPaid, nameOf, type Sale, sumOf } from '../journal/sale.ts';
import { coreTxt } from '../texts/core-txt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { tellOfStranger, toDialog, withName } from './cashier-edge.ts';
import { checkGiftCards } from './check-gift-cards.ts';
import { createDoubtedMoves } from './doubted-moves.ts';
import { findSlip } from './find-slip.ts';
import { adviceOnUnsold, followOrder } from './follow-order.ts';
import { type Intake, planIntake } from './intake.ts';
import { markObstacle } from './mark-obstacle.ts';
import { addedSince, createMaybePaid, takenOutSince } from './maybe-paid.ts';
import { createNotices, type PayBack } from './notices.ts';
import { orderRows } from './ordered-goods.ts';
import { afterPayment, createPaidCodes } from './paid-codes.ts';
import { describeOrder, dueOf, qrTerms } from './payment-order.ts';
import { canPrint, nextPlace, ownTaxation } from './place.ts';
import { findTakenBack, isInModule, prepareSale, sumAtTerminal } from './prepare-sale.ts';
import { refuseWhileCardUnclear } from './refuse-while-paying.ts';
import type { SendToRegister } from './register/fr-driver-manager.ts';
import { toReceiptRecord } from './register/receipt-record.ts';
import { createRegisterEdge } from './register/register-edge.ts';
import {
  atSoldPrices,
  findExcess,
  findResold,
  findSale,
  findSaleOfCodes,
  findSaleOfGoods,
  isSaleSettled,
  noticeText,
  type PlannedReturn,
  piecesOn,
  planKnownReturn,
} from './returns/find-sale.ts';
import { isRecorded, type ReturnPlan, toPaymentParts, waysOfPlan } from './returns/plan-return.ts';
import { OldShiftError, type ShiftEdges, type ShiftManager } from './shift/shift-manager.ts';
import { goodsText, isShown, showAgain, showWhenFree, untilIdle } from './show-again.ts';
import { createTill, type TillEdges, toPaid } from './till.ts';
import { adviceOnMarks, waitForMarks } from './wait-for-marks.ts';

const hasDiscount = (receipt: Receipt): boolean =>
  receipt.kind === 'OfflineReceipt' && [receipt, ...receipt.positions].some(({ discount }) => !discount.value.eq(0));

type OrderTerms = Pick<PaymentOrder, 'advice' | 'mustChoose' | 'back' | 'cardLimit'> & {
  /** The connected terminal can't give this money back. */
  readonly isTerminalUseless?: boolean;
  readonly excess?: Excess;
};
/** Goods that can't come back: the return isn't paid before they have left it. */
interface Excess {
  readonly advice: string;
  show(): void;
}
/** An earlier payment that is finished now, and what has come onto the receipt since: it stays there. */
type Kept = Pick<PaidReceipt, 'paidBefore' | 'takenOut'> & { added?: ReturnType<typeof addedSince> };
type CurrentReceipt = Pick<ReceiptStore, 'getState' | 'subscribe' | 'inTurn' | 'pay' | 'hold' | 'isChanging'>;

export interface CheckoutEdges {
  readonly journal: Journal;
  readonly register: {
    send: SendToRegister;
    print(record: FiscalReceiptRecord): Promise<ReceiptResult>;
    /** What the cashier reads of a failure. */
    explain(failure: unknown): string;
  };
  /** Absent while no payment terminal is connected. */
  getTerminal(): TillEdges['terminal'] | undefined;
  readonly comparedAt: TillEdges['comparedAt'];
  readonly askCashier: AskCashier;
  /** Tells that a code may still be paid. */
  warnOfOpenCode(code: CodeInDoubt): void;
  /** It is known now what became of the code. */
  withdrawCodeWarning(operationId: string): void;
  /** Tells that what a code has paid is sold, where nothing else shows it. */
  tellOfSoldCode(code: CodeInDoubt): void;
  /** What an earlier sale still waits for, at the start of the program; answers how to take it away. */
  showWait(text: string): () => void;
  /** Tells something about the receipt that nobody has to answer. */
  tell(text: string): void;
  readonly tellFailure: ShiftEdges['tellFailure'];
  /** The receipt has gone, and what was told about it goes with it. */
  forgetMessages(): void;
  /** Lets a receipt wait that nobody has paid, with what was given for it. `isTold`: the cashier hears of it otherwise. */
  putAside(draft: string, about: Brought & { readonly isTold?: boolean }): Promise<void>;
  /** Whether this receipt waits, however it was changed since. */
  isAside(draft: string): boolean;
  /** What is sold by itself now leaves the receipt that waits with it. */
  takeOutOfAside(draft: string): Promise<void>;
  /** What the service knows of a gift card. */
  findGiftCard(number: string): Promise<GiftcardDetails>;
  /** As the order's. */
  readonly takeCode?: PaymentOrder['takeCode'];
  /** The receipt's codes that nobody could check are asked about once more; the payment waits for them as for the others. */
  checkMarksAgain(): void;
  /** Leads the cashier to this row of the receipt. */
  showRow(rowId: string): void;
  /** Shows him which pack of it has this code. */
  showCode(code: string): void;
  /** That pack leaves the receipt. */
  takeOut(code: string): Promise<void>;
  /** The goods of a sale, row by row. */
  soldGoods(sale: Sale): Promise<readonly Item[]>;
  readonly shiftManager: Pick<
    ShiftManager,
    'isOpen' | 'upToDate' | 'settle' | 'ready' | 'readyShift' | 'store' | 'refuseOverdraft' | 'moveCash'
  >;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR' | 'isVatPayer'>;
  readonly receipt: CurrentReceipt;
  /** Known buyers may owe the sum. */
  isDebtAllowed(): boolean;
}

/** Stands in while no terminal is connected: it charges nothing, and knows nothing of what another one did. */
const NO_TERMINAL: TillEdges['terminal'] = () => ({
  move: async () => ({ kind: 'refused', advice: saleTxt('sale.no-terminal') }),
  ask: async () => ({ kind: 'unknown', advice: saleTxt('sale.no-terminal') }),
});

function withPlan(payment: SalePayment, plan: ReturnPlan): SalePayment {
  const parts = toPaymentParts(plan);
  return { ...payment, ...parts, paidSum: toPaidSum(parts, plan.sum, false), requiredSum: fromKopecks(plan.sum) };
}

/** What a known sale says of its return. */
const termsOf = (plan: ReturnPlan): OrderTerms => ({
  cardLimit: plan.cardLimit,
  isTerminalUseless: plan.way === 'recorded-card' || plan.way === 'recorded-qr',
  advice: noticeText(plan),
  back:
    plan.noncash > 0 || isRecorded(plan)
      ? { parts: toPaymentParts(plan), ways: waysOfPlan(plan), isRecorded: isRecorded(plan) }
      : undefined,
});

/** Milliseconds in which a customer may still be waiting while the workstation starts again, or come back for his goods. */
const RECENT = 15 * 60_000;

/** Where the current receipt is paid. */
export function createCheckout(edges: CheckoutEdges) {
  const { journal, register, getTerminal, askCashier, shiftManager, ac, receipt, isDebtAllowed } = edges;

  const fail = (cause: unknown): never => {
    throw new Error(register.explain(cause), { cause });
  };
  const returnEdges = { journal, soldGoods: edges.soldGoods, ac };
  const codes = createOpenCodes(journal);
  const payBack: PayBack = async (noticeId, sum, reason) => {
    try {
      // What was left behind is booked by now, and may have answered it.
      await shiftManager.ready(true);
      const isOpen = (await journal.notices()).some(({ id }) => id === noticeId);
      if (isOpen) await shiftManager.moveCash('cash-out', sum, reason, { noticeId });
      return true;
    } catch (failure) {
      await askCashier({
        title: saleTxt('owed.not-booked', { sum: priceInText(sum) }),
        text: register.explain(failure),
        yes: saleTxt('finished.seen'),
      });
      return false;
    }
  };
  async function untilServed() {
    // Yesterday's shift may end while the first customer of today waits: once its turn is over, the next one is open.
    await shiftManager
      .settle()
      .catch((failure: unknown) => logger.error('Касса не знает, чем кончилась смена', failure));
    // After the last one nobody is served, though goods may lie on the receipt.
    if (shiftManager.isOpen()) await untilIdle(receipt);
  }
  const notices = createNotices(journal, askCashier, payBack, untilServed, edges.isAside);
  const maybePaid = createMaybePaid(journal, askCashier);
  const doubtedMoves = createDoubtedMoves({ journal, getTerminal, askCashier, showNotices: notices.show });

  const paidCodes = createPaidCodes({
    codes,
    askCashier,
    warnOfOpenCode: edges.warnOfOpenCode,
    withdrawCodeWarning: edges.withdrawCodeWarning,
    tellOfSoldCode: edges.tellOfSoldCode,
    showNotices: notices.show,
    putAside: (draft) => edges.putAside(draft, { isTold: true }),
    isShiftOpen: shiftManager.isOpen,
    mayReturn: async (at) => at > Date.now() - RECENT || !(await journal.recentSales(1)).some((sale) => sale.at > at),
    async reopen(draft) {
      // The next customer's goods may have joined it, or be on their way: they are for him to pay.
      do {
        if (addedTo(draft)) {
          leaveThanks();
          await letGoInTurn(draft);
        }
        // He has paid for what was taken off since, too.
        const current = receipt.getState();
        if (current.kind !== 'FinalReceipt' && isShown(receipt, draft) && takenOutSince(current, draft)) {
          await receipt.inTurn((operations) => operations.loadDeferredReceipt(toEditable(readReceipt(draft))));
        }
        // The cashier may have brought it back himself.
        if (!isShown(receipt, draft)) await showWhenFree(receipt, draft, () => edges.takeOutOfAside(draft));
        await open();
      } while (await receipt.inTurn(() => addedTo(draft)));
    },
  });

  /** What has come onto a kept receipt since, where that is in the cashier's hands. */
  function addedTo(draft: string): Kept['added'] {
    const current = receipt.getState();
    return current.kind !== 'FinalReceipt' && isShown(receipt, draft) ? addedSince(current, draft) : undefined;
  }

  /** What is paid leaves the receipt, and the next one begins with what else is on it. */
  async function beginNext(operations: ReceiptOperations, added: Kept['added']) {
    await operations.reset(true);
    if (added) await operations.loadDeferredReceipt(added);
  }
  const letGo = (draft: string, operations: ReceiptOperations) => beginNext(operations, addedTo(draft));
  const letGoInTurn = (draft: string) => receipt.inTurn((operations) => letGo(draft, operations));

  const showNotices = () => runInBackground(notices.show(), 'Сообщения кассиру не показаны');
  const till = createTill({
    journal,
    ...createRegisterEdge({ ...register, openShift: shiftManager.ready, readyShift: shiftManager.readyShift }),
    terminal: (report) => (getTerminal() ?? NO_TERMINAL)(report),
    comparedAt: edges.comparedAt,
    async askCashier(question, sale, withdrawn) {
      const slip = question.kind === 'money-moved' && question.slip;
      const slipAt = slip ? await findSlip(journal, slip) : undefined;
      return askCashier(toDialog(question, sale, slipAt), withdrawn);
    },
    onNotice: showNotices,
    onSold(sale) {
      showNotices();
      if (!canPrint(ac)) return;
      void printSlips(sale).catch((failure: unknown) => edges.tellFailure(failure, saleTxt('slip.not-printed')));
    },
    onDropped(sale) {
      runInBackground(bringBack(sale), 'Чек несостоявшейся продажи не показан');
    },
  });

  async function printSlips({ id, payments }: Sale): Promise<void> {
    for (const { state } of payments) {
      const { receiptData: str, isCopy } = (state.kind === 'moved' && state.slip) || {};
      // The terminal may have had none to show but that of another customer.
      if (str && !(isCopy && (await findSlip(journal, str, id)))) await register.send('slip', { str });
    }
  }

  /** Where the program has ended since, the receipt comes back; or it waits, when the cashier has begun another. */
  async function bringBack(sale: Sale): Promise<void> {
    const { draft, giftCard } = sale;
    if (draft === undefined || isShown(receipt, draft)) return;
    const card = cardRecorded(sale) || sale.cardTaken;
    const brought = { giftCard, cash: cashGiven(sale), card };
    if (await showAgain(receipt, draft)) bringAgain(brought);
    else await edges.putAside(draft, brought);
  }

  /** Another sum is due than the cashier has named, or to somebody else. An online receipt has none before it is reckoned. */
  function isChanged(): boolean {
    const current = receipt.getState();
    const order = $order.getState();
    return current.kind === 'OnlineReceipt' || dueOf(current) !== order?.sum || current.isDemand !== order.isDemand;
  }

  /** The receipt has left the cashier's hands unpaid: what its customer has given for it goes back to him. */
  function forgetCustomer() {
    const left = tellOfLeftMoney(getBrought(), Date.now());
    if (left.length > 0) {
      const told = journal.commit(...left).then(notices.show);
      runInBackground(told, 'Кассир не узнал, что деньги надо вернуть');
    }
    forgetBuyer();
  }

  /** On the return that is being paid. */
  let excess: Excess | undefined;
  const adviceOnGoods = () => adviceOnMarks(receipt.getState()) ?? excess?.advice;

  let wasEmpty = true;
  receipt.subscribe(() => {
    const current = receipt.getState();
    const stage = $stage.getState();
    const { kind } = stage;
    const isNext =
      stage.kind === 'thanks' &&
      (stage.rest === undefined ? current.positions.length > 0 || !current.isDemand : dueOf(current) !== stage.rest);
    if (isNext || (kind === 'choosing' && isChanged())) closePayment();
    // A check may end while the customer looks for his money.
    if ($stage.getState().kind === 'choosing') goodsJudged(adviceOnGoods());
    const isNowEmpty = current.positions.length === 0;
    if (isNowEmpty) (kind === 'running' ? forgetBuyer : forgetCustomer)();
    if (isNowEmpty && !wasEmpty) {
      edges.forgetMessages();
      if (kind !== 'running') forgetChange();
    }
    wasEmpty = isNowEmpty;
  });

  // What was refused for want of cash may be paid out now.
  shiftManager.store.$state
    .map(({ drawer }) => drawer)
    .updates.watch(() => {
      const order = $order.getState();
      const stage = $stage.getState();
      if (order && !order.isDemand && stage.kind === 'choosing' && stage.advice) openPayment(order);
    });

  /**
   * What is scanned meanwhile waits, and comes into the next receipt. While money that has moved waits for its end, or
   * `isPaid` beforehand, the receipt stays as it was sold.
   */
  const sellInTurn =
    (
      isPaid: boolean,
      run: (operations: ReceiptOperations, report: ReportProgress, kept: Kept) => Promise<PaymentResult>,
      kept: Kept = {},
    ) =>
    (report: ReportProgress): Promise<PaymentResult> =>
      receipt.pay(async (operations) => {
        receipt.hold(isPaid);
        const result = await run(operations, report, kept);
        if (result.kind === 'done') await beginNext(operations, kept.added);
        receipt.hold(result.kind === 'unfinished' || (isPaid && result.kind === 'refused'));
        if (result.kind === 'done') {
          const { added, ...about } = kept;
          return { ...result, ...about, rest: added && dueOf(receipt.getState()) };
        }
        if (result.kind !== 'unfinished') return result;
        const { goOn, giveBack } = result;
        return {
          ...result,
          goOn: sellInTurn(isPaid, (_, again) => goOn(again), kept),
          giveBack: giveBack && sellInTurn(isPaid, (_, again) => giveBack(again), kept),
        };
      });

  /** Further packs may come in: they may tell that it was another sale. */
  function takeFound({ receipt: found }: PlannedReturn, operations: ReceiptOperations): Promise<void> {
    const { description } = receipt.getState();
    return operations.loadDeferredReceipt(withFields(found, { description, isSaleFound: true, soldCodes: undefined }));
  }

  /**
   * The sale that a return takes back, where the money can't go back without it: the receipt and the payment become what
   * they are from the history. Nothing where the rows alone decide, or a text why it can't be.
   */
  async function recognise(payment: SalePayment, operations: ReceiptOperations): Promise<SalePayment | string> {
    const current = receipt.getState();
    const by = isInModule(ac, payment) ? 'receipt' : sumAtTerminal(payment) > 0 && 'card';
    if (current.isDemand || !by) return payment;
    const saleId = returnedSaleOf(current);
    if (saleId) {
      if (sumAtTerminal(payment) === 0 || payment.paidSum.cash.gt(0)) return payment;
      const plan = await planKnownReturn(returnEdges, current, saleId);
      // The card gets no more than it has paid.
      return plan?.way === 'card' ? withPlan(payment, plan) : payment;
    }
    const found = await findSale({ ...returnEdges, askCashier }, current, by, payment.eps !== undefined);
    if (!found) return saleTxt(by === 'card' ? 'return.no-payment' : 'return.no-receipt');
    const { plan } = found;
    await takeFound(found, operations);
    showOrder({}, termsOf(plan));
    return plan.obstacle === 'part' ? noticeText(plan)! : withPlan(payment, plan);
  }

  /** What this register is known to have sold comes back at what was paid for it. Answers what else the codes have told. */
  async function takeKnownSale(operations: ReceiptOperations) {
    if (!(await isSaleSettled(journal, receipt.getState()))) await operations.forgetFoundSale();
    const current = receipt.getState();
    if (returnedSaleOf(current)) {
      const right = await atSoldPrices(returnEdges, current);
      if (right) await operations.loadDeferredReceipt(right);
      return undefined;
    }
    const asking = { ...returnEdges, askCashier };
    const recognised = (await findSaleOfCodes(asking, current)) ?? (await findSaleOfGoods(asking, current));
    if (recognised?.kind !== 'found') return recognised;
    await takeFound(recognised, operations);
  }

  /** How the return on the receipt is to go back; nothing when the cashier doesn't take it. */
  async function prepareReturn(): Promise<OrderTerms | undefined> {
    const wanted = receipt.getState();
    const recognised = await receipt.inTurn(takeKnownSale);
    if (hasDiscount(wanted) && dueOf(wanted) !== dueOf(receipt.getState())) {
      edges.tell(saleTxt('return.as-paid'));
    }
    if (recognised?.kind === 'left') return undefined;
    if (recognised?.kind === 'declined') throw new Error(saleTxt('return.no-more-receipts'));
    if (recognised?.kind === 'several-sales') {
      const advice = saleTxt('return.several-sales');
      const current = receipt.getState();
      const back = await findTakenBack(current, journal);
      if (back) {
        return {
          excess: { advice: saleTxt('return.taken-back', { name: back.name }), show: () => edges.showCode(back.value) },
        };
      }
      if (current.positions.length > 1 || piecesOn(current).length > 1) throw new Error(advice);
      // There is nothing to leave out: the sale may have named it otherwise.
      return { advice, mustChoose: true };
    }
    if (recognised?.kind === 'unsold' || recognised?.kind === 'unproven') {
      const { kind, name } = recognised;
      const isMaybeOfPack = kind === 'unsold' && recognised.isMaybeOfPack;
      const ofPack = isMaybeOfPack && saleTxt('return.unsold-of-pack');
      const row = receipt.getState().positions.find(({ assortment }) => assortment.name === name);
      const show = () => row && edges.showRow(row.id);
      // The fiscal module takes nothing back without its sale, and there isn't one to be found here.
      if (kind === 'unsold' && Settings.get.rules.hasFiscalModule && ac.remoteSettings.deviceSettings.frRequired) {
        const advice = [saleTxt('return.unsold-in-module', { name }), ofPack].filter(Boolean).join(' ');
        return { excess: { advice, show } };
      }
      const priceOfPiece = isMaybeOfPack && saleTxt('return.unsold-piece-price');
      const isTaken = await askCashier({
        title: saleTxt(`return.${kind}`, { name }),
        text: [saleTxt(`return.${kind}-text`), ofPack, priceOfPiece].filter(Boolean).join(' '),
        yes: saleTxt(`return.${kind}-yes`),
        no: saleTxt('return.unsold-no'),
      });
      // It is the next to be deleted.
      if (isTaken === false) show();
      return isTaken ? {} : undefined;
    }
    const current = receipt.getState();
    const saleId = returnedSaleOf(current);
    if (!saleId) return {};
    const plan = await planKnownReturn(returnEdges, current, saleId);
    if (plan) return termsOf(plan);
    const row = await findExcess(journal, current, saleId);
    const advice = row ? saleTxt('return.excess', { name: row.assortment.name }) : saleTxt('return.no-sale');
    return { excess: { advice, show: () => row && edges.showRow(row.id) } };
  }

  /** Goods that were never paid for bring no money: without their sale, or where that was on credit, only the cashier can tell. */
  async function isPaidFor(): Promise<boolean> {
    const current = receipt.getState();
    const { counterparty } = current;
    const saleId = returnedSaleOf(current);
    const { payments = [] } = (saleId && (await journal.findDone(saleId))) || {};
    if (!counterparty || (saleId && sumOf(payments, 'figure', 'debt') === 0)) return true;
    const debt = await journal.debtOf(counterparty.id);
    if (debt === 0) return true;
    const isPaid = await askCashier({
      title: saleTxt('return.owes', { sum: priceInText(debt) }),
      text: saleTxt('return.owes-text'),
      yes: saleTxt('return.owes-yes'),
      no: saleTxt('return.unsold-no'),
    });
    return isPaid === true;
  }

  /** A sale on credit can't be taken back: one press of a button is no agreement yet. */
  async function isDebtMeant({ paidSum }: SalePayment): Promise<boolean> {
    const { counterparty } = receipt.getState();
    if (!counterparty || paidSum.debtSum.eq(0)) return true;
    const sum = toKopecks(paidSum.debtSum);
    const debt = kopecks(sum + (await journal.debtOf(counterparty.id)));
    const isMeant = await askCashier({
      title: saleTxt('debt.question'),
      text: saleTxt('debt.text', { name: counterparty.name, sum: priceInText(sum), debt: priceInText(debt) }),
      yes: saleTxt('debt.yes'),
      no: saleTxt('debt.no'),
    });
    return isMeant === true;
  }

  /** What was paid or given back of the current receipt after all; a text while the cashier can't tell. */
  async function findPaid(): Promise<Sale | string | undefined> {
    const current = receipt.getState();
    if (!Settings.get.rules.hasFiscalModule || current.kind === 'FinalReceipt') return undefined;
    return maybePaid.find(current, nextPlace(shiftManager.store.state, ac));
  }

  /** No money moves a second time. */
  async function play(planned: Sale, report: ReportProgress): Promise<PaymentResult> {
    const sale = await doubtedMoves.settle(planned, report);
    return typeof sale === 'object' ? till.sell(sale, report) : { kind: 'refused', advice: sale ?? '' };
  }

  async function sell(
    asked: SalePayment,
    operations: ReceiptOperations,
    report: ReportProgress,
    kept: Kept,
  ): Promise<PaymentResult> {
    const refuse = (advice: string): PaymentResult => ({ kind: 'refused', advice });
    const sellPaid = async (): Promise<PaymentResult | undefined> => {
      const paid = await findPaid();
      const current = receipt.getState() as Exclude<Receipt, FinalReceipt>;
      if (typeof paid === 'string') return refuse(paid);
      if (!paid) return undefined;
      const paidBefore = { cash: cashPaid(paid), isByCard: cardRecorded(paid) > 0 };
      const gone = takenOutSince(current, paid.draft!);
      const takenOut = gone && goodsText(writeReceipt(gone)).replaceAll('\n', ', ');
      Object.assign(kept, { paidBefore, takenOut, added: addedSince(current, paid.draft!) } satisfies Kept);
      await edges.takeOutOfAside(paid.draft!);
      return till.sell(paid, report);
    };
    const sold = await sellPaid();
    if (sold) return sold;
    // What has changed it was on its way when the cashier began to take the money.
    if (isChanged()) return { kind: 'refused', advice: saleTxt('sale.changed'), isOutdated: true };
    const onGoods = await waitForMarks(receipt, report);
    if (onGoods !== undefined) return { kind: 'refused', advice: onGoods, isOnGoods: onGoods !== '' };
    const advice = await checkGiftCards(asked.paidSum, journal, edges.findGiftCard, asked.qr !== undefined);
    if (advice !== undefined) return refuse(advice);
    const onCode = asked.qr
      ? undefined
      : await paidCodes.obstacleFor(receipt.getState() as Exclude<Receipt, FinalReceipt>, report, async (draft) => {
          await letGo(draft, operations);
          afterPayment(async () => forgetCustomer());
        });
    if (onCode !== undefined) return { kind: 'refused', advice: onCode, isOutdated: isChanged() };
    const payment = await recognise(asked, operations);
    if (typeof payment === 'string') return refuse(payment);
    // Of a return the sale may be known only now.
    const returned = receipt.getState().isDemand ? undefined : await sellPaid();
    if (returned) return returned;
    const current = receipt.getState() as Exclude<Receipt, FinalReceipt>;
    const { paidSum, requiredSum, print, electronicCheck } = payment;
    // A debt is printed when it is repaid: until then its receipts only tell the rows.
    const rowsPaid = paidSum.debtSum.gt(0) ? new Cash(requiredSum) : paidSum;
    const receipts = operations.createFinalReceipts(rowsPaid, requiredSum, print, electronicCheck);
    // The attempt before may have taken a number.
    await shiftManager.upToDate();
    const place = nextPlace(shiftManager.store.state, ac);
    const sale = await prepareSale({ current, receipts, payment, place }, { journal, ac });
    if (typeof sale === 'string') return refuse(sale);
    if (!current.isDemand) await shiftManager.refuseOverdraft(sumOf(sale.payments, 'figure', 'cash'));
    const cashTaken = $cashTaken.getState() || undefined;
    const result = play({ ...sale, cashTaken, cardTaken: $cardTaken.getState() || undefined }, report);
    // Last: the sale doesn't wait until this is drawn.
    const waitingFor = payment.eps ? 'app.paying' : place?.hasRegister ? 'sale.printing' : 'sale.recording';
    if (sumAtTerminal(payment) === 0) report({ text: saleTxt(waitingFor) });
    // Before another code is taken he looks once more.
    if (payment.eps && (await result).kind === 'refused') maybePaid.forgetAnswers();
    return result;
  }

  /** Whether the customer has given money for it that is still here, or whoever is asked later may tell of some. */
  async function isMaybePaid(current: OpenReceipt): Promise<boolean> {
    if (tellBrought(getBrought()).length > 0 || (await maybePaid.warnOfClearing(current))) return true;
    const doubted = (await journal.notices()).filter((notice) => notice.kind === 'doubted');
    return [...doubted, ...(await codes.all())].some(
      ({ draft }) => draft && isShown({ getState: () => current }, draft),
    );
  }

  /** Why the register can't print the current receipt, to be known before anybody pays. */
  async function printObstacle(operations: ReceiptOperations): Promise<string | undefined> {
    const place = nextPlace(shiftManager.store.state, ac);
    if (!place?.hasRegister) return undefined;
    const due = fromKopecks(dueOf(receipt.getState()));
    try {
      for (const final of operations.createFinalReceipts(new Cash(due), due, true)) {
        await register.send('checkReceipt', { rec: toReceiptRecord(final, place.name, place.seller) });
      }
    } catch (failure) {
      return register.explain(failure);
    }
  }

  const cardObstacle = (giftCards: OpenQrCode['giftCards']) =>
    checkGiftCards({ giftCardsData: toCardPayments(giftCards) }, journal, edges.findGiftCard);

  function tellOfOtherMoney(cash: Kopecks) {
    const paid = receipt.getState() as Exclude<Receipt, FinalReceipt>;
    // Its sale begins right now, and nothing else takes a number before it.
    const { shiftId, name } = nextPlace(shiftManager.store.state, ac)!;
    const about = { cash, receipt: name, sum: dueOf(paid), goods: goodsText(writeReceipt(paid)) };
    const told = journal.commit(tellOfPaidCode(shiftId, about)).then(notices.show);
    runInBackground(told, 'Кассир не узнал, что покупатель уже заплатил');
  }

  /** What was paid before comes to its end first: shows it, and answers whether there is such a payment. */
  function showLeft(): boolean {
    const left = unfinishedOf($stage.getState());
    if (left) showUnfinished(left);
    return left !== undefined;
  }

  /**
   * Opens the payment of the current receipt; its sum is fixed before the cashier names it. Until it is open he may call it
   * off.
   */
  async function open(isAsked = () => true): Promise<void> {
    if (showLeft()) return;
    // Its goods may have been sold meanwhile, for a code that has paid them.
    const isWanted = () => isAsked() && receipt.getState().positions.length > 0;
    edges.checkMarksAgain();
    const unready = await shiftManager.ready(true).then(
      () => undefined,
      (failure: unknown) => {
        // Without the register he may still sell on credit or without a receipt.
        if (!shiftManager.isOpen() || failure instanceof OldShiftError) throw failure;
        logger.error('ККТ не готова к оплате', failure);
        return register.explain(failure);
      },
    );
    const spentCards = await journal.spentCards();
    if (!isWanted()) return;
    const { isDemand } = receipt.getState();
    maybePaid.forgetAnswers();
    const paid = await findPaid();
    if (typeof paid === 'string') return;
    if (paid) {
      showOrder(spentCards, {});
      return payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
    }
    const getOpen = () => receipt.getState() as Exclude<Receipt, FinalReceipt>;
    const takeOut = (draft: string) =>
      receipt.inTurn((operations) => beginNext(operations, addedSince(getOpen(), draft)));
    if (isDemand && !(await paidCodes.isUnpaid(getOpen(), takeOut))) return;
    const resold = isDemand ? await findResold(journal, askCashier, receipt.getState()) : undefined;
    if (resold) return resold.isLeftOut ? edges.takeOut(resold.code) : edges.showCode(resold.code);
    const terms = isDemand ? {} : await prepareReturn();
    if (!terms || !(isDemand || (await isPaidFor()))) return;
    const advice = await receipt.inTurn(async (operations) => {
      if (!isWanted()) return undefined;
      const onOrder = isDemand
        ? await followOrder(receipt.getState(), operations, { orderNow, orderRows, askCashier })
        : undefined;
      if (!isWanted()) return undefined;
      const shown = receipt.getState();
      await operations.prepareForPayment(isWanted);
      if (!isWanted()) return undefined;
      const obstacle = unready ?? (await printObstacle(operations)) ?? adviceOnSum(shown);
      return [onOrder, obstacle, adviceOnUnsold(receipt.getState())].filter(Boolean).join(' ');
    });
    if (!isWanted()) return;
    if (isDemand && receipt.isChanging()) {
      // Scanned while the service was reckoning: the payment would close again at once.
      await receipt.inTurn(() => {});
      return open(isAsked);
    }
    // Nothing is waited for from here on: another product would change the sum.
    showOrder(spentCards, advice ? { ...terms, advice } : terms);
  }

  /**
   * The cashier may have named the sum that stood there: without the service a buyer's discount is reckoned only now. With it
   * the points that he was promised may be gone.
   */
  function adviceOnSum(shown: Receipt): string | undefined {
    const current = receipt.getState();
    const [before, due] = [dueOf(shown), dueOf(current)];
    const now = priceInText(due);
    if (current.kind === 'OnlineRecalcReceipt') {
      const promised = (shown.kind === 'OnlineReceipt' && shown.bonusToSpend) || 0;
      const { bonusValueToSpend: count = 0 } = current;
      return count < promised ? saleTxt('sale.points-changed', { count, promised, now }) : undefined;
    }
    if (due === before || current.kind !== 'OfflineReceipt') return undefined;
    return saleTxt('sale.sum-changed', { before: priceInText(before), now });
  }

  async function sellAgreed(payment: SalePayment, report: ReportProgress): Promise<PaymentResult> {
    if (!(await isDebtMeant(payment))) return { kind: 'refused', advice: '' };
    return sellInTurn(payment.qr !== undefined, (...turn) => sell(payment, ...turn))(report).catch(fail);
  }

  function showOrder(
    spentCards: Readonly<Record<string, number>>,
    { isTerminalUseless, excess: found, ...terms }: OrderTerms,
  ) {
    const current = receipt.getState();
    excess = found;
    const order = describeOrder(current, ac);
    if (order.sum < 0) throw new Error(saleTxt('sale.prepaid-too-much', { sum: priceInText(-order.sum) }));
    const isQrTaken = current.isDemand && ac.remoteSettings.uiControl?.qrPayEnabled;
    openPayment({
      ...order,
      ...terms,
      // Before he names the sum.
      onGoods: adviceOnGoods(),
      mustChoose: terms.mustChoose || (current.isDemand && $cardTaken.getState() > 0),
      spentCards,
      hasTerminal: getTerminal() !== undefined && !isTerminalUseless,
      isDebtAllowed: isDebtAllowed(),
      qr: isQrTaken
        ? qrTerms({
            receipt,
            codes: paidCodes,
            shiftManager,
            letGo: letGoInTurn,
            printObstacle,
            paidObstacle: doubtedMoves.obstacleFor,
            cardObstacle,
          })
        : undefined,
      takeCode: edges.takeCode,
      tellOfOtherMoney,
      showGoods() {
        const obstacle = markObstacle(receipt.getState());
        if (obstacle?.kind !== 'checking' && obstacle?.code) edges.showCode(obstacle.code);
        else excess?.show();
      },
      async giveBack(payment) {
        await paidCodes.giveBack(payment);
        receipt.hold(false);
      },
      sell: sellAgreed,
    });
  }

  /** Takes money that buys nothing, once; the receipt in the cashier's hands stays. Fails with why it isn't taken. */
  async function receive(intake: Intake): Promise<void> {
    const result = await receipt.inTurn(async () => {
      if (showLeft()) throw new Error(saleTxt('sale.finish-first'));
      if (await journal.findDone(intake.id)) return undefined;
      await shiftManager.ready(true).catch(fail);
      const sale = planIntake(intake, {
        ...nextPlace(shiftManager.store.state, ac)!,
        cashier: receipt.getState().cashier,
        hasTerminal: getTerminal() !== undefined,
        taxation: ownTaxation(ac),
      });
      return play(sale, () => {});
    });
    if (result === undefined) return;
    if (result.kind === 'done') {
      forgetChange();
      recallPaid(result);
      return;
    }
    if (result.kind === 'unfinished') showUnfinished(result);
    // Without advice the cashier has said himself that nothing was paid.
    throw new Error(result.advice || saleTxt('sale.not-paid'));
  }

  return {
    /** After a power cut the change of the last receipt may still lie on the counter, and nobody sells it once more. */
    async recallLast(): Promise<void> {
      const last = shiftManager.isOpen() ? await journal.lastDone(Date.now() - RECENT) : undefined;
      if (!last) return;
      const paid = toPaid(last);
      // What is left of the cash for a debt stands in a notice until it has gone back.
      recallPaid({ ...paid, cashBack: last.direction === 'debt' ? undefined : unneededCash(last) });
      const { owedId } = paid;
      if (owedId && !(await journal.notices()).some(({ id }) => id === owedId)) givenBack(owedId);
    },

    /** Tells what an earlier run of the program has left open, while it can't be finished yet; answers how to take that away. */
    async tellOfOpen(): Promise<() => void> {
      const texts = (await journal.openSales()).map((sale) => {
        const { sum, prepaid } = sale.body.document;
        return withName(nameOf(sale), saleTxt('sale.left-open', { sum: priceInText(kopecks(sum - prepaid)) }), sale.at);
      });
      return texts.length > 0 ? edges.showWait(texts.join(' ')) : () => {};
    },

    /** Brings to its end what an earlier run of the program has left open: before the first new sale. */
    async recover(): Promise<void> {
      for (const sale of await journal.strangeSales())
        runInBackground(askCashier(tellOfStranger(sale)), 'Вопрос не задан');
      let shown: { text: string; close(): void } | undefined;
      const report: ReportProgress = ({ text }) => {
        if (text === shown?.text) return;
        shown?.close();
        shown = { text, close: edges.showWait(text) };
      };
      const left = await till.finishOpen(report).finally(() => shown?.close());
      if (left.kind === 'unfinished') showUnfinished(left);
      // Before the next payment opens, which may be for the same goods.
      await notices.show();
    },

    /**
     * Before the shift is closed: a payment that is unfinished gets one more try. It may stay so, but for a card that may
     * have been charged, and a receipt that may be out: below the report nobody would look for it. Nor does the fiscal module
     * close before it has registered what the cashier has seen already. False: he would rather wait for what a QR code has
     * paid, or finish what a card or an application has.
     */
    async finishBeforeClose(): Promise<boolean> {
      if (showLeft()) await finishFx('goOn');
      await refuseWhileCardUnclear(journal);
      if (!(await paidCodes.finishBeforeClose(receipt.getState().positions.length === 0))) return false;
      const isPrinting = ({ receipts }: Sale) => receipts.some(({ state }) => state.kind === 'printing');
      if ((await journal.openSales()).some(isPrinting)) throw new Error(coreTxt('paying'));
      await till.lateAnswers();
      if (!(await doubtedMoves.finishBeforeClose())) return false;
      // Nothing more is recorded in an old one.
      return notices.remind(!shiftManager.store.state.isOld);
    },

    /**
     * The terminal has compared its totals, and this slip tells them; some have none. `isShared`: another account or store of
     * this workstation has taken cards, too.
     */
    async leaveToTotals(slip: string | undefined, isShared = false): Promise<void> {
      await journal.commit(leaveToTotals(slip, isShared));
      await notices.showWhenIdle();
    },

    /** Tells what the journal has for the cashier since it was shown last. */
    showNotices: notices.show,

    /** This buyer pays no further now: what he has given in cash for his debt goes back to him. */
    async leaveDebt(buyerId: string): Promise<void> {
      await notices.showAgain((await cashForDebt(journal, buyerId)).ids);
    },

    /** Asks the service what became of QR codes that were left open; to be called whenever it answers. */
    followCodes: paidCodes.follow,

    /** What may have been paid for a receipt, or given back, though nobody has seen it. */
    async warnOfClearing(current = receipt.getState()): Promise<string | undefined> {
      return current.kind === 'FinalReceipt' ? undefined : maybePaid.warnOfClearing(current);
    },

    /**
     * Lets the open receipt go, but for what comes onto it until then; nothing where its customer has given money for it, or
     * may have.
     */
    async prepareLeaving(): Promise<(() => Promise<void>) | undefined> {
      const current = receipt.getState();
      if (current.kind === 'FinalReceipt' || (await isMaybePaid(current))) return undefined;
      const draft = writeReceipt(current);
      return async () => {
        if (await isMaybePaid(current)) return;
        await receipt.inTurn(async (operations) => {
          if (isShown(receipt, draft)) await letGo(draft, operations);
        });
      };
    },

    /** Whether a row may go: without it nobody would ask any more what was paid for it. */
    async mayRemove(rowId: string): Promise<boolean> {
      const current = receipt.getState();
      if (!Settings.get.rules.hasFiscalModule || current.kind === 'FinalReceipt') return true;
      const kept = current.positions.map(({ id }) => id).filter((id) => id !== rowId);
      const text = await maybePaid.warnOfClearing(current, kept);
      if (text === undefined) return true;
      const isMeant = await askCashier({
        title: saleTxt('app.remove'),
        text,
        yes: saleTxt('app.remove-yes'),
        no: saleTxt('app.remove-no'),
        usual: 'no',
      });
      return isMeant === true;
    },

    open,
    receive,
  };
}
