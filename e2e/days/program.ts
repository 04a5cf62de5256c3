/*
 * Assembles the sales program without a screen, so that tests can play whole days with it. The
 * receipt, journal, shift and checkout modules work on the database that is passed in, while the
 * register, terminal, service and cashier are functions of a `Life`. A new state of the receipt
 * wakes the listeners, and a commit to the journal starts the sender. `startProgram` can be called
 * again on the same database to play a restart; `recover` then takes up what was left open. The
 * payment stores and `isSelling` are shared by the process, so they speak for the program started
 * last.
 */
import { setImmediate as turn } from 'node:timers/promises';
import type { ServiceSale } from '#api/contract.ts';
import { bringAgain, getBrought } from '#payments/model/brought.ts';
import { $stage, closePayment, moneyPutAside, payWithEchequeFx, resetPayment } from '#payments/model/payment.ts';
import type { MarkQueue } from '#receipt/host.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import { keyOf } from '#receipt/same-receipt.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { openShop } from '#receipt/test-shop.fixture.ts';
import { createDeferredReceiptManager } from '#sales-core/desk/deferred-receipt-manager.ts';
import { createDemandManager } from '#sales-core/desk/demand-manager.ts';
import { createTurns } from '#sales-core/desk/receipt-turns.ts';
import { createDocumentSender } from '#sales-core/journal/document-sender.ts';
import { createJournal } from '#sales-core/journal/journal.ts';
import { type HeardTotals, leaveToTotals } from '#sales-core/journal/notices.ts';
import { type CheckoutEdges, createCheckout } from '#sales-core/till/checkout.ts';
import { createIntakes } from '#sales-core/till/intakes.ts';
import { createShiftManager } from '#sales-core/till/shift/shift-manager.ts';
import { kopecks } from '#shared/domain/money.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { soldGoods } from './goods.ts';
import type { Life } from './outside.ts';

/** A code that the marking system doesn't let anybody sell. */
export const REFUSED_CODE = 'refused';
const REFUSAL = { status: 'UNKNOWN', error: { isCritical: true }, description: 'код уже продан' } as const;

/** A code is checked a moment after it was scanned. */
const queue: MarkQueue = {
  async addMarks({ marks, sendResult }) {
    for (const { mark } of marks) sendResult(mark, 'INITIAL', { mark, status: 'INITIAL' });
    // Lets twenty microtasks pass between the two reports, so that other code can run and meet the
    // mark while it is still `INITIAL`.
    for (let turn = 0; turn < 20; turn += 1) await undefined;
    for (const { mark } of marks) {
      // `SUCCESS` says that the check itself came to an end; whether the code may be sold is in
      // the rest. A refused code therefore comes as `SUCCESS` with a critical error in it.
      sendResult(mark, 'SUCCESS', { mark, ...(mark === REFUSED_CODE ? REFUSAL : ({ status: 'OK' } as const)) });
    }
  },
  async checkAgain() {},
  async removeMark() {},
  async clean() {},
  pause() {},
  resume() {},
};

/**
 * Replaced by each `startProgram`, so that `untilSold` can look at the turns of the latest program
 * without being handed it.
 */
let isSelling = () => false;

/** What has waited is sold by itself, once its money is there: waits for the end of that. */
export async function untilSold() {
  // Its turn comes a moment after the news of the money.
  for (let idle = 0; idle < 20; idle += 1) {
    // Any sign of work sets the count back, so the wait ends after a long run of quiet turns of
    // the event loop. Work seen at a count of 15 makes it go on from 1, not from 16.
    if (payWithEchequeFx.pending.getState() || isSelling()) idle = 0;
    await turn();
  }
}

/** Starts the program: the receipt in its hands, the shift, the till and the sender, as the register's page has them. */
export async function startProgram({
  database,
  send,
  terminal,
  terminalName,
  post,
  recalculate,
  askCashier,
  reconcile,
  findOnSale = async () => undefined,
}: Omit<Life, 'compareTotals'> & {
  findOnSale?: CheckoutEdges['findOnSale'];
  /** Compares the terminal's totals, where the days are whole ones: then a shift also takes along what was put aside. */
  reconcile?: () => Promise<HeardTotals>;
}) {
  // The payment stores outlive a program within one process; without this a restarted program
  // would begin with the payment of the one before.
  resetPayment();
  const { recalcOnlineReceipt } = createDemandManager({ ask: recalculate, loadSpender: async () => undefined });
  const shop = openShop({ queue, recalcOnlineReceipt });
  const listeners = new Set<() => void>();
  const notify = () => {
    // Goes through a copy, so a listener that subscribes or leaves during the round doesn't change
    // who hears of this one.
    for (const listener of [...listeners]) listener();
  };
  const { setState } = shop.host;
  // The host's own `setState` was taken out first, so the wrapper calls that and not itself.
  // Listeners hear of the change before the promise is awaited: they don't wait for what the host
  // still does, while its failure still reaches the caller.
  shop.host.setState = async (next) => {
    const kept = setState(next);
    notify();
    await kept;
  };
  const turns = createTurns(notify, shop.receipt);
  isSelling = turns.isChanging;
  const receipt: CheckoutEdges['receipt'] = {
    getState: shop.receipt,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    hold: turns.hold,
    isChanging: turns.isChanging,
    inTurn: (change) => turns.inTurn(() => change(shop)),
    pay: (step) => turns.pay(() => step(shop)),
  };

  const documents = createDocumentSender({
    database,
    habit: { isKnown: () => false, keep: async () => {} },
    post: (path, body) => post({ path, body: body as ServiceSale }),
    isThere: async () => true,
    signal: new AbortController().signal,
    onAuthExpired() {},
    onRefused() {},
  });
  const journal = createJournal(database);
  // Started but not awaited, so a slow service doesn't hold up the commit. Whoever needs the
  // documents delivered awaits `documents.send()` himself.
  journal.onCommit(() => runInBackground(documents.send(), 'Документы не отправлены'));
  const deferred = await createDeferredReceiptManager(database);
  const shiftManager = await createShiftManager({
    journal,
    register: { isNeeded: () => true, send },
    getCashier: () => shop.receipt().cashier,
    async reconcile() {
      // Without a `reconcile` from outside, or when it hears no totals, nothing is written.
      // Otherwise the totals are in the journal before the cashier is asked about them. `checkout`
      // is declared further down, so this must not run before `createCheckout` has returned.
      const totals = await reconcile?.();
      if (!totals) return;
      await journal.commit(...leaveToTotals(totals));
      runInBackground(checkout.showTotals(), 'Кассир не спрошен об итогах терминала');
    },
    askCashier,
    askSum: async () => undefined,
    tellFailure() {},
    tell: () => () => {},
    // What was put aside goes with the shift only where totals are compared too; elsewhere the
    // waiting receipts outlive it.
    removeDeferred: async () => (reconcile ? deferred.removeAll() : []),
    onClosed: async () => {},
    onDrawer() {},
  });
  const ac = {
    ...shop.host.ac,
    localSettings: { ...shop.host.ac.localSettings, pinpad: { filename: terminalName } },
    remoteSettings: { ...shop.host.ac.remoteSettings, uiControl: { qrPayEnabled: true } },
    retailHasFR: () => true,
    isVatPayer: () => true,
  };
  let last = shop.receipt().positions;
  receipt.subscribe(() => {
    const { positions } = shop.receipt();
    // Listeners are woken by each new state, but only a new `positions` array matters here: a
    // change that keeps the array is passed over.
    if (positions === last) return;
    last = positions;
    runInBackground(deferred.follow(keyOf(shop.receipt())), 'Отложенный чек не удалён');
  });
  const putAside: string[] = [];
  const waits = new Set<string>();
  const checkout = createCheckout({
    journal,
    register: { send, print: (rec) => send('receipt', { rec }), explain: String },
    getTerminal: () => (report) => ({
      move: terminal.move,
      // Of the terminal's progress only `isCardAwaited` is passed on; the first argument is
      // dropped and the text left blank.
      ask: (request) => terminal.ask(request, (_, isCardAwaited) => report({ text: '', isCardAwaited })),
    }),
    askCashier,
    warnOfOpenCode() {},
    withdrawCodeWarning() {},
    tellOfSold() {},
    showWait(text) {
      waits.add(text);
      return () => void waits.delete(text);
    },
    tell() {},
    tellFailure() {},
    forgetMessages() {},
    checkMarksAgain() {},
    findOnSale,
    findUncoded: async () => undefined,
    showRow() {},
    editRow() {},
    showPrice() {},
    showCode() {},
    async takeOut() {},
    isNextServed: () => false,
    isAside: deferred.has,
    takeOutOfAside: deferred.takeOut,
    dropAside: deferred.drop,
    reloadAside: deferred.reload,
    oweForAside: deferred.oweFor,
    async putAside(draft, about, write) {
      putAside.push(draft);
      await deferred.keepUnsold(readReceipt(draft), about, write);
    },
    deliver: documents.send,
    // More than any customer's card holds.
    async findGiftCard(name) {
      // `json_quote` puts the name in quotation marks, so a card `12` isn't found within `"123"`.
      // A card counts as spent once a finished operation names it, whatever sum was taken: it then
      // has 0, otherwise 1 000 000 kopecks.
      const spent = "instr(obj -> '$.body.document.giftCards', json_quote(?)) > 0";
      const isSpent =
        (await database.all(`SELECT 1 FROM operation WHERE state = 'done' AND ${spent}`, [name])).length > 0;
      return { name, status: 'CAN_BE_USED', currentBalance: kopecks(isSpent ? 0 : 1_000_000) };
    },
    shiftManager,
    soldGoods,
    ac,
    receipt,
    // `intakes` is built after `checkout`, as it needs `checkout.receive`; the arrow looks it up
    // when a debt is repaid, by which time it is there. The whole sum is passed as the card's
    // part, with 0 in cash.
    repayDebt: (buyerId, sum) => intakes.debtRepaymentManager.repayDebt(sum, '', buyerId, 0, sum),
    isDebtAllowed: () => true,
  });
  const intakes = createIntakes({ storeId: '', getDepositor: () => undefined, receive: checkout.receive });

  return {
    shop,
    journal,
    /** The receipts that wait for their customers. */
    putAside,
    shiftManager,
    /** The cashier lets the customer wait; false while his payment has no end. */
    async letWait(): Promise<boolean> {
      if ($stage.getState().kind === 'unfinished') return false;
      closePayment();
      await receipt.inTurn(async (operations) => {
        await operations.backToEditing();
        // Read after `backToEditing`, which is what allows the cast to a receipt that isn't final.
        // It must be saved before the reset below gives up its rows.
        const current = shop.receipt() as Exclude<Receipt, FinalReceipt>;
        // It may have been sold by itself meanwhile.
        if (current.positions.length > 0) await deferred.save(current, getBrought());
        moneyPutAside();
        await operations.reset(true);
      });
      return true;
    },
    /** Those who wait, by their receipts' rows. */
    waiting: () => deferred.list(),
    /** He who has waited is served. */
    async goOnWith({ id, receipt: text, ...brought }: ReturnType<typeof deferred.list>[number]) {
      await receipt.inTurn(async (operations) => {
        // Asked within the turn, not before it: while this call waited, the receipt may have been
        // sold or taken by another. This constant hides the module's `isSelling` and looks at the
        // payment's stage instead.
        const isSelling = ['running', 'unfinished'].includes($stage.getState().kind);
        if (isSelling || !deferred.list().some((one) => one.id === id)) return;
        await operations.loadDeferredReceipt(readReceipt(text));
        bringAgain(brought);
      });
    },
    ac,
    documents,
    /** As at each start: first what was left open. */
    async recover() {
      // The shift is settled before open sales are recovered. The codes are followed in the
      // background, so a slow answer about them doesn't hold up the start.
      await shiftManager.settle();
      await checkout.recover();
      runInBackground(checkout.followCodes(), 'Открытые QR-коды не проверены');
    },
    openPayment: checkout.open,
    recallLast: checkout.recallLast,
    tellOfOpen: checkout.tellOfOpen,
    /** What the cashier reads of an earlier sale. */
    waits,
    ...intakes,
    warnOfClearing: checkout.warnOfClearing,
    showLeft: checkout.showLeft,
    prepareLeaving: checkout.prepareLeaving,
    followCodes: checkout.followCodes,
    // Within the body the name means the imported function, not this method. Unlike the shift's
    // `reconcile`, this waits for `showTotals`.
    async leaveToTotals(totals: HeardTotals) {
      await journal.commit(...leaveToTotals(totals));
      await checkout.showTotals();
    },
    async closeShift(payout = kopecks(0)) {
      // A false answer from `finishBeforeClose` leaves the shift open, without an error.
      if (await checkout.finishBeforeClose()) await shiftManager.close(payout);
    },
    moveCash: shiftManager.moveCash,
    inTurn: receipt.inTurn,
    /** As the cashier's scanner does. */
    add: (...position: Parameters<typeof shop.addPosition>) => turns.inTurn(() => shop.addPosition(...position)),
  };
}
export type Program = Awaited<ReturnType<typeof startProgram>>;
