import { GiftcardClient } from '#api/clients/giftcard.ts';
import { httpClient } from '#api/page/http-client.ts';
import * as fiscalCalls from '#fiscal/page/calls.ts';
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import { findOnSale } from '#marking/marks-check/find-on-sale.ts';
import { chestnyZnak } from '#marking/page/checks.ts';
import { appObstacle } from '#payments/model/eps.ts';
import { $giftCardSum, $order, $screen, $stage, closePayment, isPayingCode } from '#payments/model/payment.ts';
import { MarkAlreadyInReceiptException } from '#receipt/exceptions.ts';
import { warnOfOpenCode, withdrawCodeWarning } from '#screens/sale/payment/qr/index.ts';
import type { CashierInfo } from '#shared/domain/context.ts';
import { type DemandCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isSamePiece, marksService } from '#shared/domain/marks/service.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { checkModalElement } from '#shared/page/focus.ts';
import { typeIntoNextWindow, writeEarly } from '#shared/page/keys-ahead.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { type AlertHandle, showAlert } from '#ui-kit/index.ts';
import { askCashier, questionStore, untilAnswered } from '../ask-cashier.ts';
import { fiscalSignOf } from '../journal/history-query.ts';
import type { Journal } from '../journal/journal.ts';
import { isKnownOffline } from '../session/status.ts';
import {
  explain,
  forgetReceiptMessages,
  LONGEST_READING,
  READING,
  Refusal,
  tellCashier,
  tellFailure,
  tellOfReceipt,
} from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { type CheckoutEdges, createCheckout } from '../till/checkout.ts';
import { takesMoneyAlone } from '../till/place.ts';
import type { FrDriverManager } from '../till/register/fr-driver-manager.ts';
import { soldGoods } from '../till/returns/sold-goods.ts';
import type { ShiftManager } from '../till/shift/shift-manager.ts';
import type { TillDevices } from '../till/till-devices.ts';
import { createAgreedDiscounts } from './agreed-discounts.ts';
import type { Arrival } from './arrivals.ts';
import { createCardSearch } from './card-search.ts';
import type { CounterpartyManager } from './counterparty-manager.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import { createEditorHost } from './editor-host.tsx';
import { findUncoded } from './find-uncoded.ts';
import { findByCode, isOfGoods } from './goods-source.ts';
import { createPutAside } from './put-aside.tsx';
import { createReceiptStore, type SaleContext } from './receipt-store.ts';
import { reviewGiftCard } from './scanned-gift-card.ts';
import { takeLeftCodes, whileWaiting } from './waiting-codes.ts';
import { createWaitingGoods } from './waiting-goods.ts';

/** In milliseconds. */
const BUYER_HINT = 3000;
/** So long a payment waits for what the service knows of the buyer; mostly it has told that while goods were scanned. */
const BUYER_PATIENCE = 500;

/** What the cashier calls the product of a code; a scan waits for nobody who doesn't know. */
const nameOf = (code: string) =>
  findByCode(code).then(
    ([found]) => found?.item.name ?? code,
    () => code,
  );

/** What a person can find on the package. */
const toShown = (code: string) => marksService.getGtin(code) ?? code;

export type SaleDesk = ReturnType<typeof createSaleDesk>;

/** `receipt`: what comes back is still to be scanned, and this is the code on the paper of its sale. */
type Scanned = Arrival | 'receipt';

type Edges = {
  journal: Journal;
  context: SaleContext;
  frDriverManager: Pick<FrDriverManager, 'send'>;
  shiftManager: ShiftManager;
  tillDevices: Pick<TillDevices, 'getTerminal'>;
  deferredReceiptManager: DeferredReceiptManager;
  /** Who was at the till when the program ended. */
  cashier?: CashierInfo;
  deliver: CheckoutEdges['deliver'];
  counterpartyManager: Pick<CounterpartyManager, 'findByCard' | 'askAbout' | 'isSilent'>;
};

/** Where one customer after another is served: the receipt, and all that happens to it. */
export function createSaleDesk(edges: Edges) {
  const { journal, context, frDriverManager, shiftManager, tillDevices, deferredReceiptManager } = edges;
  const { findByCard, askAbout, isSilent } = edges.counterpartyManager;
  const receipt = createReceiptStore(context, edges.cashier);
  applicationContextService.setReducer(receipt);
  const discounts = createAgreedDiscounts(receipt, context.discountManager);
  const cardSearch = createCardSearch(receipt, askAbout, discounts.nameBuyer);
  const mayRemove = (rowId: string) => checkout.mayRemove(rowId);
  const editor = createEditorHost(context, receipt, journal, deferredReceiptManager, mayRemove, async (code) => {
    const owner = await findByCard(code);
    if (!owner) return false;
    cardSearch.begin(owner);
    // The window hides the receipt's buyer.
    showAlert({ type: 'success', duration: BUYER_HINT, content: salePageTxt('buyer.taken', { name: owner.name }) });
    return true;
  });

  const aside = createPutAside(
    receipt,
    deferredReceiptManager,
    () => cardSearch.current()?.buyer,
    discounts,
    (code) => bring(code, false),
  );

  const checkout = createCheckout({
    journal,
    register: { send: frDriverManager.send, print: fiscalCalls.receipt, explain },
    getTerminal: tillDevices.getTerminal,
    askCashier,
    warnOfOpenCode,
    withdrawCodeWarning,
    tellOfSold: (content) => void showAlert({ type: 'info', content, duration: LONGEST_READING }),
    showWait(text) {
      const { close } = showAlert({ type: 'info', content: text });
      return () => void close();
    },
    tell: (content, isToDo) => void tellOfReceipt({ type: 'info', content, duration: isToDo ? undefined : READING }),
    tellFailure,
    forgetMessages: forgetReceiptMessages,
    putAside: aside.keepUnsold,
    isAside: deferredReceiptManager.has,
    isNextServed: () => onTheWay > 0,
    takeOutOfAside: deferredReceiptManager.takeOut,
    dropAside: deferredReceiptManager.drop,
    reloadAside: deferredReceiptManager.reload,
    oweForAside: deferredReceiptManager.oweFor,
    deliver: edges.deliver,
    findGiftCard: (number) => new GiftcardClient(httpClient).getGiftcardDetailsByName(number),
    async takeCode(code): Promise<boolean> {
      const isOurs = (await isOfGoods(code)) || (await ownerOf(code)) !== undefined;
      if (isOurs) await scan(code);
      return isOurs;
    },
    checkMarksAgain: () =>
      runInBackground(context.validationQueue.checkAgain(), 'Коды маркировки не проверены ещё раз перед оплатой'),
    findOnSale: (codes) => findOnSale(chestnyZnak.getPioTClient(), codes),
    findUncoded,
    showRow: editor.showRow,
    editRow: editor.editRow,
    showPrice: editor.showPrice,
    showCode: editor.showCode,
    takeOut: editor.takeOut,
    soldGoods,
    shiftManager,
    ac: context,
    receipt,
    repayDebt: (buyerId, sum) => context.debtRepaymentManager.repayDebt(sum, '', buyerId, 0, sum),
    // Nobody buys on credit what he can't pay off.
    isDebtAllowed: () => isFeatureFlagEnabled('saleDebt') && takesMoneyAlone(context),
  });

  /** A customer pays, or sees the code that he may be paying. */
  const isPaying = () => $stage.getState().kind === 'running' || $screen.getState() === 'QR';
  /** What has been paid waits for its receipt. */
  const isHeldUp = () => $stage.getState().kind === 'unfinished' || receipt.isHeld();
  let isShiftClosing = false;
  /** What comes now is for the next receipt. */
  const isBusy = () => isPaying() || isShiftClosing;
  const waitingGoods = createWaitingGoods(() => {
    if (isBusy()) return 'busy';
    const { kind } = $stage.getState();
    if (kind === 'thanks') return 'next';
    if (isHeldUp()) return 'held';
    if (receipt.getState().positions.length > 0) return 'unpaid';
    // One that was put aside may be on its way, and is its own customer's.
    return receipt.isChanging() ? 'held' : 'next';
  });
  for (const changed of [$stage.updates, $screen.updates]) changed.watch(waitingGoods.look);
  receipt.subscribe(waitingGoods.look);
  // A payment that ends late is another customer's than the open receipt's: a line tells of that.
  $stage.updates.watch((stage) => {
    const isLate = stage.kind === 'thanks' && stage.rest === undefined && receipt.getState().positions.length > 0;
    if (isLate) closePayment();
  });

  /** Whose discount card this is, where no product has the code. */
  const ownerOf = async (code: string) => ((await findByCode(code)).length > 0 ? undefined : findByCard(code));

  /** Whoever shows his card while he pays: the next customer isn't he. */
  function refuseCard(): Arrival {
    showAlert({ duration: READING, content: salePageTxt('buyer.too-late') });
    return 'refused';
  }

  /** An unknown code may be that of a customer's application, scanned before its window was opened. */
  function adviceOnApp(): string | undefined {
    const order = $order.getState();
    if (!order?.isDemand || !order.isFiscal || !Settings.get.rules.paysByApplication) return undefined;
    const obstacle = appObstacle(order, $giftCardSum.getState() !== null);
    return salePageTxt(obstacle ? `code.for-app-${obstacle}` : 'code.for-app');
  }

  function tellOfUnknown(code: string, advice?: string) {
    const unknown = salePageTxt('code.not-found', { code: toShown(code) });
    tellOfReceipt({
      type: 'error',
      customTitle: salePageTxt('code.not-added'),
      content: [unknown, advice].filter(Boolean).join(' '),
    });
  }

  /** Whether no receipt can take the code, and none is known by it. */
  const isUnknown = async (code: string) =>
    !fiscalSignOf(code) && (await findByCode(code)).length === 0 && !(await findByCard(code));

  const tellOfKept = (name: string) =>
    void showAlert({ type: 'info', duration: 5000, content: salePageTxt('code.kept-came', { name }) });

  /** Whoever knows that the product is weighed or counted types how much before the window is there. */
  async function addByCode(code: string, takeOther?: () => Promise<void>): Promise<Arrival | undefined> {
    // While another product comes, what is typed is the next one's code; in an open window it answers that.
    if (!receipt.isChanging() && !checkModalElement()) typeIntoNextWindow();
    let arrival: Arrival | undefined;
    try {
      arrival = await editor.addByCode(code, takeOther);
    } finally {
      if (arrival !== 'asked') writeEarly();
    }
    return arrival;
  }

  /** `isKept`: it has waited for the end of a payment, and the cashier has read so. */
  async function bring(code: string, isKept: boolean): Promise<Scanned> {
    if (isHeldUp()) {
      if (await ownerOf(code)) return refuseCard();
      tellCashier(new Refusal(salePageTxt('code.while-paying')), toShown(code));
      return 'refused';
    }
    const { kind } = $stage.getState();
    // Whatever becomes of the code, it isn't the last customer's.
    if (kind === 'thanks') closePayment();
    try {
      let card: { isLate: boolean } | undefined;
      const arrival = await addByCode(code, async () => {
        const owner = await findByCard(code);
        if (!owner) return;
        card = { isLate: isKept || isPaying() };
        if (card.isLate) return;
        // He may pay less, or by points.
        closePayment();
        cardSearch.begin(owner);
      });
      if (card?.isLate) return refuseCard();
      if (kind === 'choosing' && $stage.getState().kind === 'closed') {
        const content = salePageTxt(card ? 'buyer.other-sum' : 'code.other-sum');
        showAlert({ type: 'info', duration: 5000, content });
      }
      if (card) return 'added';
      if (arrival && isKept) tellOfKept(await nameOf(code));
      if (arrival) return arrival;
      if (fiscalSignOf(code)) {
        const { isDemand, positions } = receipt.getState();
        if (!isKept && !isDemand && positions.length === 0) return 'receipt';
        const obstacle = isKept ? salePageTxt('code.is-receipt') : await editor.takeSaleOf(code);
        if (obstacle !== undefined) {
          showAlert({ duration: READING, content: obstacle });
          return 'refused';
        }
        // Its money may go back another way.
        closePayment();
        showAlert({ type: 'success', duration: 5000, content: salePageTxt('code.receipt-taken') });
        return 'added';
      }
      const advice = kind === 'choosing' ? (adviceOnApp() ?? (await reviewGiftCard(code, receipt))) : undefined;
      if (typeof advice === 'boolean') return advice ? 'asked' : 'refused';
      tellOfUnknown(code, advice);
    } catch (failure) {
      tellCashier(failure, toShown(code));
    }
    return 'refused';
  }

  let heard: AlertHandle | undefined;
  async function tellOfWaiting(code: string): Promise<void> {
    const name = await nameOf(code);
    if (questionStore.state.asked.length === 0) return;
    void heard?.close();
    heard = showAlert({ type: 'info', duration: 5000, content: salePageTxt('code.waits', { name }) });
    await untilAnswered();
    void heard.close();
  }

  /** Whose goods these are shows only when the payment is over, or the cashier has said so. */
  const isUnclear = () => isBusy() || isHeldUp() || waitingGoods.isAsking();

  async function take(code: string): Promise<Scanned> {
    // It waits for no receipt: a telephone that is shown too early would seem to have paid.
    if (isPaying() && (await isUnknown(code))) {
      tellOfUnknown(code, adviceOnApp());
      return 'refused';
    }
    const isAsked = questionStore.state.asked.length > 0 && !isBusy();
    if (!isAsked && !isUnclear()) return bring(code, false);
    // The scanner has read a pack twice that is being paid for: it isn't the next customer's, as after a shift's end.
    const paid = isShiftClosing ? [] : receipt.getState().allMarks();
    if (isUnclear() && paid.some(({ value }) => isSamePiece(value, code))) {
      tellCashier(new MarkAlreadyInReceiptException(), await nameOf(code));
      return 'refused';
    }
    return whileWaiting(code, async () => {
      if (isAsked) runInBackground(tellOfWaiting(code), 'Кассир не узнал, что товар ждёт');
      if (!isUnclear()) await untilAnswered();
      if (!isUnclear()) return bring(code, false);
      const fate = await waitingGoods.wait(
        () => nameOf(code),
        // While the shift closes, it is the next customer's.
        async () => (isPaying() || isHeldUp()) && ownerOf(code),
      );
      if (fate === 'left') return 'refused';
      return fate === 'card' ? refuseCard() : bring(code, fate === 'kept');
    });
  }

  /** Scanned, and neither on a receipt nor refused yet. */
  let onTheWay = 0;

  /** A code comes from the scanner, whatever is on the screen. */
  async function scan(code: string): Promise<Scanned> {
    if (isPayingCode(code)) return 'refused';
    onTheWay += 1;
    return take(code).finally(() => {
      onTheWay -= 1;
    });
  }

  /** A product found in the list while a customer pays. */
  async function chooseLater(item: Item): Promise<void> {
    const fate = await waitingGoods.wait(
      async () => item.name,
      async () => false,
    );
    if (fate === 'left') return;
    editor.choose(item);
    if (fate === 'kept') tellOfKept(item.name);
  }

  return {
    receipt,
    editor,
    checkout,
    ...aside,

    /** Who is looked up by his card. */
    cardSearch,

    /** The cashier has chosen the buyer, or nobody. */
    async selectBuyer(buyer?: DemandCounterparty): Promise<void> {
      cardSearch.drop();
      await discounts.nameBuyer(buyer);
    },

    /** Settles when what was scanned so far is on its way into the receipt, and its buyer is known. */
    async scansTaken(): Promise<void> {
      await editor.scansTaken();
      if (!isKnownOffline()) cardSearch.askAgain();
      await cardSearch.settled();
    },

    /**
     * The same before a payment. One wait for the service is enough: whoever isn't looked up by now pays as the register's
     * own copy knows him, and his points are reckoned with the sum.
     */
    async readyToPay(): Promise<void> {
      await editor.scansTaken();
      // The service may be back before any check has noticed it.
      cardSearch.askAgain();
      await cardSearch.settled(BUYER_PATIENCE);
      const { isDemand, counterparty: buyer } = receipt.getState();
      if (!isDemand || buyer?.kind !== 'local' || !buyer.counterparty.bonus || isSilent()) return;
      const known = new OnlineCounterparty(buyer.counterparty, buyer.counterparty);
      await receipt.inTurn((operations) => operations.learnOfBuyer(known)).catch(tellCashier);
    },

    /** The service is back: it knows more of the buyer. The sum of an open payment stays as it was named. */
    catchUp() {
      if ($stage.getState().kind === 'closed' && !receipt.isHeld()) cardSearch.askAgain();
    },

    /** The next receipt is never that of a cashier whom the store has taken away, or no longer lets choose. */
    async checkCashier(): Promise<void> {
      const { cashier, positions } = receipt.getState();
      const { cashierManager, remoteSettings } = context;
      const isRight = remoteSettings.uiControl?.controlCashierChoice
        ? cashierManager.selectByUid(cashier.uid) !== undefined
        : cashier.id === cashierManager.mainOrFirstCashier().id;
      if (!isRight && positions.length === 0) await receipt.inTurn((operations) => operations.fullReset());
    },

    /** One customer pays, and the next one's goods wait for that. */
    isNextWaiting: () => !waitingGoods.isEmpty() && isPaying(),
    leaveWaiting: waitingGoods.prepareLeaving,

    scan,

    /** The open receipt goes with the shift: what comes while that closes waits for the next one. */
    async whileShiftCloses(close: () => Promise<void>): Promise<void> {
      isShiftClosing = true;
      try {
        await close();
      } finally {
        isShiftClosing = false;
        waitingGoods.look();
      }
    },

    /** The cashier has chosen a product in the list. */
    choose(item: Item) {
      if (!isBusy()) return editor.choose(item);
      // After a power cut it comes by its code.
      const [code] = item.imprint.barcodes ?? [];
      const chosen = code ? whileWaiting(code, () => chooseLater(item)) : chooseLater(item);
      runInBackground(chosen, 'Товар не добавлен');
    },

    /** He has typed a product's code; false when it is none. */
    async addTyped(code: string): Promise<boolean> {
      if (!isBusy()) return (await addByCode(code)) !== undefined;
      const isKnown = (await findByCode(code)).length > 0;
      if (isKnown) runInBackground(scan(code), 'Товар не добавлен');
      return isKnown;
    },

    /** What waited for the next receipt when the program ended. */
    takeLeftCodes: () =>
      takeLeftCodes(async (code, isOfReceipt) => {
        // One that opens a window or waits for it is told of by that.
        if ((await bring(code, !isOfReceipt)) === 'added' && isOfReceipt)
          tellOfReceipt({ type: 'info', content: salePageTxt('code.left-open', { name: await nameOf(code) }) });
      }),

    selectDiscount: discounts.select,
    isDiscountCorrected: discounts.isCorrected,
  };
}
