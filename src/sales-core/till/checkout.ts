import { isSaleUnknown } from '#fiscal/page/epos/errors.ts';
import type { FiscalReceiptRecord, ReceiptResult } from '#fiscal/records.ts';
import { debtProgress } from '#payments/debt/progress.ts';
import { type Brought, bringAgain, getBrought } from '#payments/model/brought.ts';
import type { PaymentOrder, PaymentResult, ReportProgress } from '#payments/model/contract.ts';
import {
  $stage,
  closePayment,
  finishFx,
  forgetBuyer,
  forgetChange,
  givenBack,
  recallPaid,
  showUnfinished,
} from '#payments/model/payment.ts';
import { type CodeInDoubt, toCardPayments } from '#payments/model/sale-payment.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { dueOf, type FinalReceipt, type Receipt } from '#receipt/receipts.ts';
import { type OpenReceipt, readReceipt, toEditable, writeReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { within } from '#shared/utils/within.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { WhyAside } from '../desk/put-aside.tsx';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { orderNow } from '../desk/service-orders.ts';
import type { Write } from '../journal/database.ts';
import type { Journal } from '../journal/journal.ts';
import { cashForDebt, tellOfLeftMoney, tellOfPaidCode, unneededCash } from '../journal/notices.ts';
import { createOpenCodes } from '../journal/open-codes.ts';
import { forgetDocument } from '../journal/operations.ts';
import { cardRecorded, cashGiven, isByApp, nameOf, nameOfDraft, type Sale } from '../journal/sale.ts';
import { coreTxt } from '../texts/core-txt.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { tellOfSameSum, tellOfStranger, toDialog, withName } from './cashier-edge.ts';
import { checkGiftCards } from './check-gift-cards.ts';
import { orderObstacle } from './follow-order.ts';
import { followDrawer, followReceipt } from './follow-receipt.ts';
import { createDoubtedMoves } from './in-doubt/doubted-moves.ts';
import { findSlip } from './in-doubt/find-slip.ts';
import { asPaid, createMaybePaid } from './in-doubt/maybe-paid.ts';
import { createNotices, type MoveCash } from './in-doubt/notices.ts';
import { afterPayment, createPaidCodes } from './in-doubt/paid-codes.ts';
import { createSellKept } from './in-doubt/sell-kept.ts';
import { type Intake, planIntake } from './intake.ts';
import { goodsText, isCopyShown, isShown, letGo } from './kept-receipt.ts';
import { createLeaving } from './leave-receipt.ts';
import { createPaymentOpening, showLeft } from './open-payment.ts';
import { qrTerms } from './payment-order.ts';
import { canPrint, nextPlace, ownTaxation } from './place.ts';
import { refuseWhileCardUnclear } from './refuse-while-paying.ts';
import type { SendToRegister } from './register/fr-driver-manager.ts';
import { createLeftReceipts } from './register/left-receipts.ts';
import { findPrintObstacle } from './register/print-obstacle.ts';
import { createRegisterEdge } from './register/register-edge.ts';
import { createReturnOpening } from './returns/open-return.ts';
import type { ShiftEdges, ShiftManager } from './shift/shift-manager.ts';
import { RECENT, showAgain, untilFree, untilIdle } from './show-again.ts';
import { createOrderView } from './show-order.ts';
import { createPaymentTaking } from './take-payment.ts';
import { createTill, type TillEdges, toPaid } from './till.ts';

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
  readonly askCashier: AskCashier;
  /** Tells that a code may still be paid. */
  warnOfOpenCode(code: CodeInDoubt): void;
  /** It is known now what became of the code. */
  withdrawCodeWarning(operationId: string): void;
  /** Tells that a receipt is sold that has waited, whatever the cashier does meanwhile. */
  tellOfSold(text: string): void;
  /** Shows on each page what has become of an earlier sale, or what that still waits for; answers how to take that away. */
  showWait(text: string): () => void;
  /** Tells something about the receipt that nobody has to answer; `isToDo`: it is told as long as the receipt is there. */
  tell(text: string, isToDo?: boolean): void;
  readonly tellFailure: ShiftEdges['tellFailure'];
  /** The receipt has gone: so do the messages about it. */
  forgetMessages(): void;
  /**
   * Lets a receipt wait that nobody has paid, with what was given for it. `why`: what the cashier reads of
   * it, null where the cashier hears of it otherwise. `write`: writes more along with that.
   */
  putAside(draft: string, about: Brought & { readonly why?: WhyAside | null }, write?: Write): Promise<void>;
  /** Whether this receipt was put aside, however it was changed since. */
  isAside(draft: string): boolean;
  /** Goods have been scanned that no receipt has yet. */
  isNextServed(): boolean;
  /** What is sold by itself now leaves the receipt that was put aside with it. */
  takeOutOfAside(draft: string): Promise<void>;
  /** The goods of a receipt that was put aside have gone, or come back, with another one. */
  dropAside(draft: string): Promise<void>;
  /** Reads anew which receipts wait: nobody goes on with one whose sale has begun. */
  reloadAside(): Promise<void>;
  /** Something else has paid a receipt that was put aside: what was given for it before goes back, but for this cash. */
  oweForAside(draft: string, cash: Kopecks): Promise<Brought['contact']>;
  /** Gives what is on its way to the service a moment to arrive. */
  deliver(): Promise<unknown>;
  /** What the service knows of a gift card. */
  findGiftCard(number: string): Promise<GiftcardDetails>;
  /** Takes a code that is scanned into a window of the payment. */
  readonly takeCode?: PaymentOrder['takeCode'];
  /** The receipt's codes that nobody could check are asked about once more; the payment waits for them as for the others. */
  checkMarksAgain(): void;
  /** The first of these codes that the marking system still has on sale. */
  findOnSale(codes: string[]): Promise<string | undefined>;
  /** The first row that would be sold without a code that it needs, and what the cashier reads of it. */
  findUncoded(receipt: Receipt): Promise<{ readonly rowId: string; readonly advice: string } | undefined>;
  /** Leads the cashier to this row of the receipt. */
  showRow(rowId: string): void;
  /** Opens this row of the receipt, its quantity first. */
  editRow(rowId: string): void;
  /** Leads the cashier to the price of this row. */
  showPrice(rowId: string): void;
  /** Leads the cashier to the pack with this code. */
  showCode(code: string): void;
  /** That pack leaves the receipt. */
  takeOut(code: string): Promise<void>;
  /** The goods of a sale, row by row. */
  soldGoods(sale: Sale): Promise<readonly Item[]>;
  readonly shiftManager: Pick<
    ShiftManager,
    'isOpen' | 'upToDate' | 'settle' | 'ready' | 'readyShift' | 'store' | 'refuseOverdraft' | 'moveCash' | 'reconcile'
  >;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR' | 'isVatPayer'>;
  readonly receipt: Pick<ReceiptStore, 'getState' | 'subscribe' | 'inTurn' | 'pay' | 'hold' | 'isChanging'>;
  /** A card has paid this of a buyer's debt. */
  repayDebt(buyerId: string, sum: Kopecks): Promise<void>;
  /** Known buyers may owe the sum. */
  isDebtAllowed(): boolean;
}

/** Stands in while no terminal is connected: it charges nothing, and knows nothing of what another terminal did. */
const NO_TERMINAL: TillEdges['terminal'] = () => ({
  move: async () => ({ kind: 'refused', advice: saleTxt('sale.no-terminal') }),
  ask: async () => ({ kind: 'unknown', advice: saleTxt('sale.no-terminal') }),
});

/** What the customer has given for it, beside what the terminal has moved. */
function broughtFor(sale: Sale): Brought {
  const { emailOrPhone } = sale.receipts[0]?.record.counterparty ?? {};
  // The fiscal module's receipt names a contact that nobody has typed, and that no field would show.
  const value = Settings.get.rules.hasFiscalModule ? undefined : emailOrPhone;
  return {
    giftCard: sale.giftCard,
    cash: cashGiven(sale),
    card: cardRecorded(sale) || sale.cardTaken,
    contact: value ? { type: value.includes('@') ? 'EMAIL' : 'PHONE', value } : undefined,
  };
}

function whyAside(sale: Sale): WhyAside | null {
  const { direction, payments } = sale;
  // A notice tells that its application hasn't paid.
  if (isByApp(sale)) return null;
  if (direction !== 'sale') return 'receipt.return-waits';
  const isGivenBack = payments.some(({ state }) => state.kind === 'undone');
  return isGivenBack ? 'receipt.given-back' : 'receipt.waits-for-terminal';
}

/** Milliseconds. A terminal that takes longer compares its totals after the shift. */
const LONGEST_COMPARISON = 15_000;

/** Where the current receipt is paid: puts the parts of the payment together. */
export function createCheckout(edges: CheckoutEdges) {
  const { journal, register, getTerminal, askCashier, shiftManager, ac, receipt, isDebtAllowed } = edges;

  const fail = (cause: unknown): never => {
    throw new Error(register.explain(cause), { cause });
  };
  const codes = createOpenCodes(journal);
  const tellOfNewShift = () =>
    askCashier({
      title: saleTxt('owed.new-shift', { number: shiftManager.store.state.shift!.number }),
      text: saleTxt('owed.new-shift-text'),
      yes: saleTxt('finished.seen'),
    });
  const moveCash: MoveCash = async (kind, noticeId, sum, reason) => {
    const isOpen = async () => (await journal.notices()).some(({ id }) => id === noticeId);
    const isAfterShift = !shiftManager.isOpen();
    try {
      // Nobody pays meanwhile: the same money would count for the receipt, too.
      await receipt.pay(async () => {
        // Cash that was left behind is booked by now, and may have answered the notice.
        await shiftManager.ready(true);
        if (await isOpen()) await shiftManager.moveCash(kind, sum, reason, { noticeId });
      });
      // Whoever has closed the last shift goes home.
      if (isAfterShift) runInBackground(tellOfNewShift(), 'Кассир не узнал, что смена снова открыта');
      return true;
    } catch (failure) {
      // What has begun is brought to its end by itself.
      if (!(await isOpen())) return false;
      await askCashier({
        title: saleTxt('owed.not-booked', { sum: priceInText(sum) }),
        text: register.explain(failure),
        yes: saleTxt('finished.seen'),
        why: { rule: 'not-booked', ids: [noticeId] },
      });
      return false;
    }
  };
  async function untilServed() {
    // Yesterday's shift may end while the first customer of today waits: once that is over, the next shift is open.
    await shiftManager
      .settle()
      .catch((failure: unknown) => logger.error('Касса не знает, чем кончилась смена', failure));
    // After the last shift nobody is served, though goods may lie on the receipt.
    if (shiftManager.isOpen()) await untilIdle(receipt);
  }
  const lastSale = async () => (shiftManager.isOpen() ? (await journal.recentDeals(1))[0] : undefined);
  const recordPaid = (sale: Sale) =>
    receipt.pay(async (operations) => {
      await shiftManager.ready(false);
      // It may have been put aside: what has come onto it since is still to be paid there.
      await edges.takeOutOfAside(sale.draft!);
      await till.sell(asPaid(sale, nextPlace(shiftManager.store.state, ac)), () => {});
      await edges.reloadAside();
      // The next customer's goods may be there by now.
      if (isShown(receipt, sale.draft!)) await letGo(receipt, sale.draft!, operations);
    });
  const notices = createNotices(journal, askCashier, moveCash, untilServed, edges.isAside, lastSale, recordPaid);
  const maybePaid = createMaybePaid(journal, askCashier);
  const letGoInTurn = (draft: string) => receipt.inTurn((operations) => letGo(receipt, draft, operations));
  /** Money without a receipt is told of in place of the last customer's change. */
  const untilFreeFor = (draft?: string) => (draft === undefined ? untilIdle(receipt) : untilFree(receipt, draft));
  const sellKept = createSellKept({
    ...{ receipt, journal, ac, shiftManager, askCashier },
    findGiftCard: edges.findGiftCard,
    putAside: (draft, brought) => edges.putAside(draft, { ...brought, why: null }),
    takeOutOfAside: edges.takeOutOfAside,
    oweForAside: edges.oweForAside,
    reloadAside: edges.reloadAside,
    sell: (...sale) => till.sell(...sale),
  });
  const doubtedMoves = createDoubtedMoves({
    ...{ journal, getTerminal, askCashier, sellKept },
    isAside: edges.isAside,
    async dropAside(draft) {
      await edges.oweForAside(draft, kopecks(0));
      await edges.dropAside(draft);
    },
    putAside: (draft) => edges.putAside(draft, { why: null }),
    reloadAside: edges.reloadAside,
    tellOfSold: edges.tellOfSold,
    untilFree: untilFreeFor,
    tellFailure: edges.tellFailure,
    isShiftOpen: shiftManager.isOpen,
    async readTotals() {
      await within(LONGEST_COMPARISON, shiftManager.reconcile()).catch((failure: unknown) =>
        logger.info('Терминал не сверил итоги до закрытия смены', failure),
      );
      await notices.readTotals();
    },
    async repayDebt(uuid, sum) {
      await edges.repayDebt((await journal.buyer(uuid))?.id ?? createId('native', uuid, 'Counterparty'), sum);
    },
    showNotices: notices.show,
  });

  const paidCodes = createPaidCodes({
    codes,
    askCashier,
    warnOfOpenCode: edges.warnOfOpenCode,
    withdrawCodeWarning: edges.withdrawCodeWarning,
    tellOfSold: edges.tellOfSold,
    showNotices: notices.show,
    async putAside(draft) {
      if (!isShown(receipt, draft) && !edges.isAside(draft)) await edges.putAside(draft, { why: null });
    },
    isShiftOpen: shiftManager.isOpen,
    async mayReturn({ at, isSeenPaid }) {
      const isRecent = !isSeenPaid && at > Date.now() - RECENT;
      return isRecent || !(await journal.recentSales(1)).some((sale) => sale.at > at);
    },
    untilFree: untilFreeFor,
    sellKept,
  });

  const followTerminal = () => runInBackground(doubtedMoves.follow(), 'Терминал не спрошен о чеках, которые его ждут');
  /** What the tax office doesn't know can't come back by its number: the next attempt says what to do in place of that. */
  const print = (record: FiscalReceiptRecord, returnedId?: string) =>
    register.print(record).catch(async (failure: unknown) => {
      if (returnedId && isSaleUnknown(failure)) await journal.commit(forgetDocument(returnedId));
      throw failure;
    });

  const showNotices = () => runInBackground(notices.show(), 'Сообщения кассиру не показаны');
  const leftReceipts = createLeftReceipts(journal, () => register.send('memstate'), showNotices);
  const till = createTill({
    journal,
    ...createRegisterEdge({
      ...register,
      print,
      openShift: shiftManager.ready,
      readyShift: shiftManager.readyShift,
      onMemory: leftReceipts.hear,
    }),
    terminal: (report) => (getTerminal() ?? NO_TERMINAL)(report),
    async askCashier(question, sale, withdrawn) {
      const slip = question.kind === 'money-moved' && question.slip;
      // Another payment's slip would only look like a proof of this one.
      const isOldSlip = slip && (await findSlip(journal, slip)) !== undefined;
      const isOnScreen = sale.draft !== undefined && isShown(receipt, sale.draft);
      const dialog = toDialog(isOldSlip ? { ...question, slip: undefined } : question, sale, isOnScreen);
      const details = [dialog.details, await tellOfSameSum(journal, question)].filter(Boolean).join('\n');
      return askCashier({ ...dialog, details }, withdrawn);
    },
    isShownAsLast: ({ at }) =>
      at > Date.now() - RECENT && receipt.getState().positions.length === 0 && $stage.getState().kind === 'closed',
    onNotice: showNotices,
    onSold(sale) {
      const isRegisterLeft = sale.receipts.some(({ state }) => state.former);
      if (isRegisterLeft) runInBackground(leftReceipts.ask(), 'Прежний чек не найден');
      showNotices();
      followTerminal();
      if (!canPrint(ac)) return;
      void printSlips(sale).catch((failure: unknown) => edges.tellFailure(failure, saleTxt('slip.not-printed')));
    },
    onDropped(sale) {
      runInBackground(bringBack(sale), 'Чек несостоявшейся продажи не показан');
    },
    async putAside(sale, drop) {
      // The screen may still say that it is paid.
      if ((await lastSale())?.id === sale.id) {
        if ($stage.getState().kind === 'thanks') closePayment();
        forgetChange();
      }
      await edges.putAside(sale.draft!, { ...broughtFor(sale), why: whyAside(sale) }, drop);
    },
    onWaiting: followTerminal,
  });

  async function printSlips({ id, payments }: Sale): Promise<void> {
    for (const { state } of payments) {
      const { receiptData: str, isCopy } = (state.kind === 'moved' && state.slip) || {};
      // The terminal may have had no slip to show but that of another customer.
      if (str && !(isCopy && (await findSlip(journal, str, id)))) await register.send('slip', { str });
    }
  }

  /** Where the program has ended since, the receipt comes back; it waits aside when the cashier has begun another. */
  async function bringBack(sale: Sale): Promise<void> {
    const { draft } = sale;
    if (draft === undefined || isShown(receipt, draft)) return;
    const brought = broughtFor(sale);
    const isShownAgain =
      isCopyShown(receipt, draft) ||
      (!edges.isNextServed() && (await showAgain(receipt, toEditable(readReceipt(draft)))));
    if (isShownAgain) bringAgain(brought);
    else await edges.putAside(draft, brought);
  }

  /** The receipt has left the cashier's hands unpaid: what its customer has given goes back. */
  function forgetCustomer() {
    const left = tellOfLeftMoney(getBrought(), Date.now());
    if (left.length > 0) {
      const told = journal.commit(...left).then(notices.show);
      runInBackground(told, 'Кассир не узнал, что деньги надо вернуть');
    }
    forgetBuyer();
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
    if (typeof sale !== 'object') return { kind: 'refused', advice: sale ?? '' };
    return 'kind' in sale ? sale : till.sell(sale, report);
  }

  const printObstacle = (operations: ReceiptOperations) =>
    findPrintObstacle(operations, receipt.getState(), nextPlace(shiftManager.store.state, ac), register);

  /** Another till may have spent a gift card or an order's prepayment while the payment stood open: only the service knows. */
  async function prepaidObstacle(paidSum: Parameters<typeof checkGiftCards>[0], isRestPaid = false) {
    const current = receipt.getState();
    if (!current.isDemand) return undefined;
    // Of an order that is gone the cashier has heard when the payment opened.
    const onOrder = await orderObstacle(current, { orderNow, askCashier: async () => true });
    return onOrder ?? checkGiftCards(paidSum, journal, current.id, edges.findGiftCard, isRestPaid);
  }

  function tellOfOtherMoney(cash: Kopecks) {
    const paid = receipt.getState() as Exclude<Receipt, FinalReceipt>;
    // The sale of the code begins right now, and nothing else takes a number before it.
    const { shiftId, name } = nextPlace(shiftManager.store.state, ac)!;
    const about = { cash, receipt: name, sum: dueOf(paid), goods: goodsText(writeReceipt(paid)) };
    const told = journal.commit(tellOfPaidCode(shiftId, about)).then(notices.show);
    runInBackground(told, 'Кассир не узнал, что покупатель уже заплатил');
  }

  function tellOfOtherCharge(card: Kopecks) {
    const name = nameOfDraft(writeReceipt(receipt.getState() as OpenReceipt));
    const told = journal.commit(...tellOfLeftMoney({ card }, Date.now(), name)).then(notices.show);
    runInBackground(told, 'Кассир не узнал о другой оплате на отдельном терминале');
  }

  const returns = createReturnOpening({
    ...{ journal, askCashier, receipt, ac },
    ...{ soldGoods: edges.soldGoods, tell: edges.tell, findOnSale: edges.findOnSale },
    ...{ showRow: edges.showRow, showPrice: edges.showPrice, showCode: edges.showCode },
  });

  const takePayment = createPaymentTaking({
    ...{ receipt, journal, ac, shiftManager, askCashier, findPaid },
    prepaidObstacle,
    codeObstacle: (operations, report) =>
      paidCodes.obstacleFor(receipt.getState() as OpenReceipt, report, async (draft) => {
        await letGo(receipt, draft, operations);
        afterPayment(async () => forgetCustomer());
      }),
    recognise: (payment, operations) => returns.recognise(payment, operations, (terms) => showOrder({}, terms)),
    sell: play,
    sellPaid: till.sell,
    takeOutOfAside: edges.takeOutOfAside,
    deliver: edges.deliver,
    onAppRefused: maybePaid.forgetAnswers,
  });

  const { showOrder, adviceOnGoods } = createOrderView(receipt, {
    ...{ ac, isDebtAllowed, tellOfOtherMoney, tellOfOtherCharge, takeCode: edges.takeCode, showCode: edges.showCode },
    hasTerminal: () => getTerminal() !== undefined,
    qrTerms: () =>
      qrTerms({
        ...{ receipt, askCashier, shiftManager, printObstacle, codes: paidCodes, letGo: letGoInTurn },
        paidObstacle: doubtedMoves.obstacleFor,
        prepaidObstacle: (giftCards) => prepaidObstacle({ giftCardsData: toCardPayments(giftCards) }),
      }),
    async giveBack(payment) {
      await paidCodes.giveBack(payment);
      receipt.hold(false);
    },
    sell: (payment, report) => takePayment(payment, report).catch(fail),
  });

  const open = createPaymentOpening({
    ...{ receipt, journal, askCashier, shiftManager, printObstacle, codes: paidCodes, returns, showOrder },
    ...{ explain: register.explain, checkMarksAgain: edges.checkMarksAgain },
    ...{ ac, showRow: edges.showRow, editRow: edges.editRow, showCode: edges.showCode, takeOut: edges.takeOut },
    findUncoded: edges.findUncoded,
    findPaidAnew() {
      maybePaid.forgetAnswers();
      return findPaid();
    },
  });

  followReceipt(receipt, { adviceOnGoods, forgetMessages: edges.forgetMessages, forgetCustomer });
  followDrawer(shiftManager);

  /**
   * Takes money that buys nothing, once; the receipt in the cashier's hands stays. Fails with why the money isn't taken.
   */
  async function receive(intake: Intake): Promise<void> {
    const result = await receipt.inTurn(async () => {
      if (showLeft()) throw new Error(saleTxt('sale.finish-first'));
      if (await journal.findDone(intake.id)) return undefined;
      await shiftManager.ready(true).catch(fail);
      const buyer = intake.buyerId && (await journal.buyer(parseId(intake.buyerId).uuid))?.name;
      const sale = planIntake(intake, {
        ...nextPlace(shiftManager.store.state, ac)!,
        cashier: receipt.getState().cashier,
        hasTerminal: getTerminal() !== undefined,
        taxation: ownTaxation(ac),
        buyer,
      });
      return play(sale, (progress) => debtProgress.setState(progress)).finally(() => debtProgress.setState({}));
    });
    if (result === undefined) return;
    if (result.kind === 'done') {
      forgetChange();
      recallPaid(result);
      return;
    }
    if (result.kind === 'unfinished') showUnfinished(result);
    if (result.kind === 'waiting') throw new Error(saleTxt('money.debt-waits'));
    // Without advice the cashier has said already that nothing was paid.
    throw new Error(result.advice || saleTxt('sale.not-paid'));
  }

  /**
   * After a power cut the change of the last receipt may still lie on the counter, and the receipt must not be sold once
   * more.
   */
  async function recallLast(): Promise<void> {
    const last = shiftManager.isOpen() ? await journal.lastDone(Date.now() - RECENT) : undefined;
    if (!last) return;
    const paid = toPaid(last);
    // What is left of the cash for a debt stands in a notice until it has gone back.
    recallPaid({ ...paid, cashBack: last.direction === 'debt' ? undefined : unneededCash(last) });
    const { owedId } = paid;
    if (owedId && !(await journal.notices()).some(({ id }) => id === owedId)) givenBack(owedId);
  }

  return {
    recallLast,
    askForLeftReceipts: leftReceipts.ask,

    /**
     * Tells what an earlier run of the program has left open, while it can't be finished yet; answers how to take the
     * message away.
     */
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
      else await recallLast();
      followTerminal();
      // Before the next payment opens, which may be for the same goods.
      await notices.show();
    },

    /**
     * Before the shift is closed: a payment that is unfinished gets one more try. It may stay unfinished, unless a card may
     * have been charged, or a receipt may be out: after the report nobody would look for those. Nor does the shift close
     * before the fiscal module has registered what the cashier has seen already. False: a sale has no end yet.
     */
    async finishBeforeClose(): Promise<boolean> {
      await finishFx('goOn');
      await refuseWhileCardUnclear(journal);
      if (receipt.getState().positions.length === 0) await paidCodes.finishBeforeClose();
      const isPrinting = ({ receipts }: Sale) => receipts.some(({ state }) => state.kind === 'printing');
      if ((await journal.openSales()).some(isPrinting)) throw new Error(coreTxt('paying'));
      await till.lateAnswers();
      await doubtedMoves.askBeforeClose();
      await notices.remind();
      return doubtedMoves.sellBeforeClose();
    },

    /** Asks the cashier what the terminal's totals leave open, once nobody is served. */
    showTotals: notices.showWhenIdle,

    /** Shows the notices that the journal keeps for the cashier, but for those that were shown. */
    showNotices: notices.show,

    /** The customer comes for the money of this notice after all. */
    showLeft: notices.showLeft,

    /** This buyer pays no further now: the cash that was given for the debt goes back. */
    async leaveDebt(buyerId: string): Promise<void> {
      await notices.showAgain((await cashForDebt(journal, buyerId)).ids);
    },

    /** Asks the service what became of QR codes that were left open; to be called whenever it answers. */
    followCodes: paidCodes.follow,

    ...createLeaving({ receipt, journal, codes, maybePaid, askCashier }),
    open,
    receive,
  };
}
