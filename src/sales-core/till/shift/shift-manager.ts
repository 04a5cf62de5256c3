import { type ServiceDocument, ServicePath, type ServiceShift, type ServiceShiftClose } from '#api/contract.ts';
import { leavesDoubt } from '#fiscal/page/epos/errors.ts';
import type { CashierInfo } from '#shared/domain/context.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { NO_FIGURES, type ShiftFigures } from '#shared/domain/shift-figures.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { formatPrice, priceInText } from '#shared/format/price.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { moscowTime } from '#shared/utils/dates.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { joined, oneByOne } from '#shared/utils/turns.ts';
import type { AskCashier, Question } from '../../ask-cashier.ts';
import type { Statement } from '../../journal/database.ts';
import { insertDocument } from '../../journal/documents.ts';
import type { Journal } from '../../journal/journal.ts';
import { FORGET_RECONCILIATION, isRunning, removeShift, type Shift, saveShift } from '../../journal/shifts.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import { refuseWhileCardOpen, refuseWhileCardUnclear, untilCardsEnd } from '../refuse-while-paying.ts';
import type { SendToRegister } from '../register/fr-driver-manager.ts';
import { type CashMoveTerms, createDrawer } from './drawer.ts';
import { createReconciliation } from './reconciliation.ts';

/** The fiscal register as the shift knows it. */
export interface ShiftRegister {
  /** False where the store sells without a fiscal register. */
  isNeeded(): boolean;
  /**
   * Whether a fiscal register tells its state. The module of Uzbekistan doesn't, but takes each command of a shift once
   * more.
   */
  tellsState(): boolean;
  send: SendToRegister;
  /** Runs a command, where there is a fiscal register; answers its failure, which says nothing of what was done. */
  attempt(command: () => Promise<unknown>): Promise<unknown>;
}

/** The fiscal register refuses to print before the old shift is closed, and the cashier didn't want that now. */
export class OldShiftError extends Error {}

export interface ShiftEdges {
  readonly journal: Journal;
  readonly register: Pick<ShiftRegister, 'isNeeded' | 'send'>;
  getCashier(): CashierInfo;
  /** Compares the payment terminal's totals with the bank; nothing to do without a terminal. */
  reconcile(): Promise<void>;
  readonly askCashier: AskCashier;
  askSum(question: Question): Promise<Kopecks | undefined>;
  /** Tells why something has failed, and what follows from that. */
  tellFailure(failure: unknown, consequence: string): void;
  /**
   * Tells what has become of a cash move whose end the cashier didn't see; `isToDo`: the message stays until it is taken
   * back.
   */
  tell(text: string, isToDo: boolean): () => void;
  onDrawer(sum: Kopecks): void;
  /** The receipts put aside until then go with the shift. */
  removeDeferred(upTo: number): Promise<Statement[]>;
  onClosed(): Promise<void>;
}

const DAY = 24 * 3_600_000;
/** Milliseconds between two looks at the age of a shift that runs. */
const AGE_CHECK = 10 * 60_000;

type State = {
  /** The newest shift, open or closed. */
  readonly shift?: Shift;
  readonly figures: ShiftFigures;
  /** The highest number that an operation of the shift has taken. */
  readonly lastNumber: number;
  readonly drawer: Kopecks;
  /** What the cashier has taken out for closes of this shift that have come to nothing. */
  readonly paidOut: Kopecks;
  /** What came or went past this journal while the shift ran. */
  readonly cashOfOthers: Kopecks;
  /** The terminal's totals of the last close still wait to be compared. */
  readonly isReconciliationMissing: boolean;
  /** The shift runs for more than a day, and the next payment will ask to renew it. */
  readonly isOld: boolean;
};

/** Logs a step of the shift with the cash at that moment: from there on the log tells of each sum that comes or goes. */
const tellShift = (number: number, step: string, drawer: Kopecks) =>
  logger.info(`Смена № ${number} ${step}, в кассе ${formatPrice(drawer)}`);

export type ShiftManager = Awaited<ReturnType<typeof createShiftManager>>;

/**
 * The retail shift with its cash. Whatever the fiscal register is asked for is written down first, and found out afterwards
 * in one way: after an answer, after a lost one, and after the end of the program.
 */
export async function createShiftManager(edges: ShiftEdges) {
  const { journal, getCashier, reconcile, askCashier, askSum, onDrawer, removeDeferred, onClosed } = edges;
  const store = new DialogStore<State>({
    figures: NO_FIGURES,
    lastNumber: 0,
    drawer: kopecks(0),
    paidOut: kopecks(0),
    cashOfOthers: kopecks(0),
    isReconciliationMissing: false,
    isOld: false,
  });
  /** The old shift that the cashier wants to go on with. */
  let keptOld: string | undefined;
  let foundOld: string | undefined;
  let reading: Promise<void>;
  const reread = () => (reading = refresh());
  const dismissReconciliation = () => commit(FORGET_RECONCILIATION);
  const reconciliation = createReconciliation({
    untilFree: () => untilCardsEnd(journal),
    reconcile,
    onRight: dismissReconciliation,
    onEnd: reread,
  });
  await reread();
  journal.onCommit(() => runInBackground(reread(), 'Показатели смены не обновлены'));

  async function payoutsOf(shift: Shift | undefined): Promise<Kopecks[]> {
    const moved = isRunning(shift) ? await journal.cashMoved('cash-out', shift.id) : [];
    return moved.filter(({ purpose }) => purpose === 'closing').map(({ sum }) => sum);
  }

  async function refresh() {
    const shifts = await journal.newestShifts();
    const [shift] = shifts;
    const [figures, lastNumber, drawer, payouts, cashOfOthers] = await Promise.all([
      journal.figures(shift?.id ?? '', Settings.get.rules.paysByApplication),
      shift ? journal.lastNumber(shift) : 0,
      journal.drawer(),
      payoutsOf(shift),
      journal.cashOfOthers(shift?.id ?? ''),
    ]);
    // The next shift may have begun since.
    const isReconciliationMissing = !reconciliation.isRunning() && shifts.some((one) => one.isReconciliationMissing);
    const isOld = isRunning(shift) && shift.id === foundOld && shift.id !== keptOld;
    const paidOut = kopecks(payouts.reduce((total, sum) => total + sum, 0));
    store.setState({ shift, figures, lastNumber, drawer, paidOut, cashOfOthers, isReconciliationMissing, isOld });
    onDrawer(drawer);
  }

  async function commit(...statements: Statement[]) {
    await journal.commit(...statements).finally(() => reading);
  }

  function document(id: string, at: number): ServiceDocument {
    return {
      syncId: id,
      moment: moscowTime(at),
      shiftId: store.state.shift!.id,
      cashierId: parseId(getCashier().id).uuid,
    };
  }

  const cashier = () => ({ name: formatCashierName(getCashier()) });

  const register: ShiftRegister = {
    ...edges.register,
    tellsState: () => register.isNeeded() && !Settings.get.rules.hasFiscalModule,
    async attempt(command) {
      if (!register.isNeeded()) return undefined;
      return command().then(
        () => undefined,
        (failure: unknown) => failure ?? new Error(),
      );
    },
  };
  const shiftId = () => (isRunning(store.state.shift) ? store.state.shift.id : '');
  const drawer = createDrawer({ journal, register, commit, shiftId, document, askCashier, askSum, tell: edges.tell });

  /** Brings to its end whatever the fiscal register was asked for. Fails while that can't be reached. */
  async function settle() {
    await settleAsked();
    await putDeposit();
  }

  async function settleAsked() {
    await settleShift();
    await endLeftShift();
    await drawer.settle();
  }

  /** The sales that follow must not come into the report of a shift that is over. */
  async function endLeftShift() {
    const { shift } = store.state;
    if (!shift?.leftShiftId || !register.tellsState()) return;
    if (await register.send('isOpenedShift')) await register.send('printZ', { cashier: cashier() });
    await commit(saveShift({ ...shift, leftShiftId: undefined }));
  }

  /** Whether the cashier has read that the cash of the opening waits to be booked. */
  let isWaitTold = false;

  /**
   * Books the cash that the shift was opened with. While that fails the cashier sells all the same, and it is tried again
   * before each sale.
   */
  async function putDeposit() {
    const { shift } = store.state;
    if (!isRunning(shift) || !shift.deposit) return;
    const { deposit, ...rest } = shift;
    const purpose = 'opening';
    try {
      const isBooked = (await journal.cashMoved('cash-in', shift.id)).some((moved) => moved.purpose === purpose);
      if (!isBooked) await drawer.move('cash-in', deposit, coreTxt('shift.opening-deposit'), cashier(), { purpose });
    } catch (failure) {
      if ((await journal.openCashMoves()).length > 0) throw failure;
      const consequence = coreTxt('shift.deposit-waits', { sum: priceInText(deposit) });
      if (isWaitTold) return logger.error(consequence, failure);
      isWaitTold = true;
      return edges.tellFailure(failure, consequence);
    }
    await commit(saveShift(rest));
  }

  async function settleShift() {
    const { shift } = store.state;
    if (!shift?.asked) return;
    const { asked, ...rest } = shift;
    const undo = () => commit(asked === 'open' ? removeShift(shift.id) : saveShift(rest));
    const { isDone, number: ofRegister = 0 } = await findOut(asked).catch(async (failure) => {
      if (!leavesDoubt(failure)) await undo();
      throw failure;
    });
    if (!isDone) return undo();
    if (asked === 'open') {
      // A fiscal register that has taken another's place may count from the beginning.
      const number = Math.max(ofRegister, shift.number);
      const body: ServiceShift = { ...document(shift.id, shift.openedAt), number };
      await commit(saveShift({ ...rest, number }), insertDocument({ id: shift.id, type: ServicePath.openShift, body }));
      return tellShift(number, 'открыта', store.state.drawer);
    }
    await finishClose(rest);
    // The shift is over: the cash that it was opened with isn't booked in it any more.
    if (rest.deposit) drawer.tellEnd('cash-in', rest.deposit, false);
  }

  async function findOut(asked: 'open' | 'close'): Promise<{ isDone: boolean; number?: number }> {
    if (!register.isNeeded()) return { isDone: true };
    if (!register.tellsState()) {
      await register.send(asked === 'open' ? 'shift' : 'printZ', { cashier: cashier() });
      return { isDone: true };
    }
    // The memory answers only once the fiscal register has finished what it is printing.
    const { fiscalParams } = await register.send('memstate');
    const isOpen = await register.send('isOpenedShift');
    const { shiftNumber } = fiscalParams;
    return { isDone: isOpen === (asked === 'open'), number: shiftNumber ? Number(shiftNumber) : undefined };
  }

  /** The cashier has read that the shift is still open: the fiscal register was silent when asked to close it. */
  let isCloseUnheard = false;

  async function finishClose({ isFinal, askedAt, ...shift }: Shift) {
    const { figures, drawer } = store.state;
    const id = appRandomUUID();
    const closedAt = Date.now();
    const removed = isFinal ? await removeDeferred(askedAt ?? closedAt) : [];
    const body: ServiceShiftClose = {
      ...document(id, closedAt),
      cashSum: drawer,
      proceeds: figures.sale.total,
      returns: figures.return.total,
    };
    const closed = commit(
      // The comparison is missing until the terminal has answered.
      saveShift({ ...shift, leftShiftId: undefined, closedAt, drawer, isReconciliationMissing: true }),
      insertDocument({ id, type: ServicePath.closeShift, body }),
      ...removed,
    );
    runInBackground(reconciliation.run(closed), 'Итоги терминала не сверены');
    await closed;
    tellShift(shift.number, 'закрыта', drawer);
    await onClosed();
    if (isCloseUnheard) edges.tell(coreTxt('shift.closed-late', { number: shift.number }), false);
    isCloseUnheard = false;
  }

  /** `deposit`: what the cashier puts in, having read what lies in the drawer; absent where nobody has asked. */
  async function open(deposit?: Kopecks) {
    if (deposit !== undefined) isWaitTold = false;
    await settleAsked();
    if (!isRunning(store.state.shift)) {
      await drawer.count(deposit === undefined);
      const number = (store.state.shift?.number ?? 0) + 1;
      await commit(
        saveShift({ id: appRandomUUID(), number, openedAt: Date.now(), asked: 'open', deposit: deposit || undefined }),
      );
      const command = Settings.get.rules.hasFiscalModule ? 'shift' : 'ensureShift';
      const failure = await register.attempt(() => register.send(command, { cashier: cashier() }));
      await settleAsked().catch((unreachable) => Promise.reject(failure ?? unreachable));
      if (!isRunning(store.state.shift)) throw failure ?? new Error(coreTxt('shift.unchanged'));
    } else if (deposit !== undefined) {
      // The cashier was told that the shift hadn't opened, and says anew what is put in.
      await commit(saveShift({ ...store.state.shift, deposit }));
    }
    await putDeposit();
  }

  /** Nobody gets more cash than there is, whatever for; nor, `isPrinted`, than the fiscal register has booked. */
  async function refuseOverdraft(sum: Kopecks, isPrinted = true) {
    // Somebody may have put money in at the fiscal register itself.
    if (sum > store.state.drawer) await drawer.count(false);
    const inDrawer = store.state.drawer;
    if (sum > inDrawer) throw new Error(coreTxt('drawer.too-little', { sum: priceInText(inDrawer) }));
    if (isPrinted) await drawer.bookMissing(sum, cashier());
  }

  async function moveCash(kind: 'cash-in' | 'cash-out', sum: Kopecks, comment: string, terms?: CashMoveTerms) {
    await settle();
    if (!isRunning(store.state.shift)) throw new Error(coreTxt('shift.is-closed'));
    if (kind === 'cash-out') {
      // Another account may have taken cash out.
      await drawer.count(false);
      await refuseOverdraft(sum);
    }
    await drawer.move(kind, sum, comment, cashier(), terms);
  }

  /**
   * Nearly every sale finds nothing left behind, and both shifts open and young: whatever tells so is asked for together.
   */
  async function isReady(): Promise<boolean> {
    const { shift } = store.state;
    if (!register.tellsState() || !isRunning(shift) || shift.asked || shift.isMoved) return false;
    // `settle` tries to book that cash again before each sale; once the cashier knows that it waits, the receipt needn't
    // wait for it.
    if (shift.deposit && !isWaitTold) return false;
    const there = Promise.all([register.send('isOpenedShift'), register.send('shiftExceeds24Hours')]);
    // What was left behind is settled first, even if the fiscal register is silent until it has finished that.
    there.catch(() => {});
    if ((await journal.openCashMoves()).length > 0) return false;
    const [isOpen, isOld] = await there;
    return isOpen && !isOld;
  }

  /**
   * Brings our shift and the fiscal register's together, whoever has opened or closed one of them, and renews an old one.
   */
  async function match() {
    if (await isReady()) return;
    await settle();
    const { shift } = store.state;
    const isOpenHere = isRunning(shift);
    if (!register.tellsState()) {
      if (!isOpenHere) return open();
      await renewOld();
      if (!register.isNeeded()) return;
      return void (await register.send('shift', { cashier: cashier() }));
    }
    const isOpenThere = await register.send('isOpenedShift');
    if (isOpenHere && shift.isMoved) {
      if (!isOpenThere) await register.send('ensureShift', { cashier: cashier() });
      await commit(saveShift({ ...store.state.shift!, isMoved: undefined }));
    } else if (isOpenHere && !isOpenThere) await beginClose();
    await open();
    if (isOpenThere) await renewOld();
  }

  /** Another fiscal register is connected. `left`: the id of the shift that was open there when it was replaced itself. */
  async function changeRegister(left: Promise<string | undefined>) {
    const leftShiftId = await left;
    const { shift } = store.state;
    if (!shift) return;
    const isOver = !(isRunning(shift) && shift.id === leftShiftId);
    await commit(saveShift({ ...shift, isMoved: true, leftShiftId: isOver ? leftShiftId : undefined }));
    await endLeftShift();
  }

  const isOlderThanDay = ({ id, openedAt }: Shift) => id !== keptOld && Date.now() - openedAt > DAY;

  /**
   * The module of Uzbekistan doesn't say how old its shift is, and sells on in it, as a store does without a fiscal
   * register.
   */
  const isOld = async (shift: Shift) =>
    register.tellsState() ? !shift.leftShiftId && register.send('shiftExceeds24Hours') : isOlderThanDay(shift);

  async function findOldShift() {
    const { shift } = store.state;
    foundOld = isRunning(shift) && (await isOld(shift)) ? shift.id : undefined;
    await reread();
  }

  async function renewOld() {
    const shift = store.state.shift!;
    const isForced = register.tellsState();
    if (!(await isOld(shift))) return;
    const isAgreed = await askCashier({
      title: coreTxt('shift.too-old'),
      text: coreTxt(isForced ? 'shift.too-old-text' : 'shift.too-old-figures'),
      yes: coreTxt('shift.close-old'),
      no: coreTxt('shift.not-now'),
    });
    if (!isAgreed) {
      if (isForced) throw new OldShiftError(coreTxt('shift.too-old-refused'));
      keptOld = shift.id;
      return;
    }
    await refuseWhileCardUnclear(journal);
    await close(kopecks(0), false);
    await open();
  }

  /**
   * A close that has come to nothing has paid the cash out all the same: a cashier who tries again may mean the same money.
   */
  async function payOut(cash: Kopecks) {
    const sum = priceInText(cash);
    const isMeant =
      (await payoutsOf(store.state.shift)).includes(cash) &&
      (await askCashier({
        title: coreTxt('shift.paid-out', { sum }),
        text: coreTxt('shift.paid-out-text'),
        yes: coreTxt('shift.paid-out-once'),
        no: coreTxt('shift.paid-out-again', { sum }),
        usual: 'yes',
        mustBeAnswered: true,
      }));
    // The comment of the payout tells whoever counts the drawer later what it was said to hold.
    const rest = coreTxt('shift.closing-rest', { sum: formatPrice(store.state.drawer - cash) });
    const comment = `${coreTxt('shift.closing-payout')}, ${rest}`;
    if (!isMeant) await moveCash('cash-out', cash, comment, { purpose: 'closing' });
  }

  async function forgetClose() {
    const { shift } = store.state;
    if (isRunning(shift) && shift.payout !== undefined) await commit(saveShift({ ...shift, payout: undefined }));
  }

  /**
   * The module of Uzbekistan takes a close once more: whoever closes again what it may not have heard of names the payout
   * first, unless it was named before.
   */
  async function beginCloseAnew() {
    const { shift, paidOut } = store.state;
    if (shift?.asked !== 'close' || register.tellsState() || paidOut > 0) return;
    await commit(saveShift({ ...shift, asked: undefined }));
  }

  async function closeForCashier(payout: Kopecks) {
    await settle();
    if (!isRunning(store.state.shift)) return;
    await commit(saveShift({ ...store.state.shift, payout }));
    try {
      await close(payout);
    } catch (failure) {
      await forgetClose();
      throw failure;
    }
  }

  /** The shift ends with what lies in the drawer by now: another account may have moved some cash. */
  async function beginClose(isFinal?: boolean) {
    await drawer.count(false);
    await commit(saveShift({ ...store.state.shift!, asked: 'close', askedAt: Date.now(), isFinal }));
  }

  /** `isFinal`: the receipts put aside go with the shift, as the cashier was told. */
  async function close(payout: Kopecks, isFinal = true) {
    await settle();
    if (!isRunning(store.state.shift)) return;
    if (payout > 0) await payOut(payout);
    await beginClose(isFinal);
    isCloseUnheard = false;
    const failure = await register.attempt(() => register.send('printZ', { cashier: cashier() }));
    await settle().catch((unreachable) => {
      isCloseUnheard = true;
      throw failure ?? unreachable;
    });
    if (isRunning(store.state.shift)) throw failure ?? new Error(coreTxt('shift.unchanged'));
  }

  const next = oneByOne();
  /**
   * Whatever is still under way looks like something left behind, and would be finished twice: one call waits for the
   * other.
   */
  const inTurn =
    <Args extends unknown[]>(action: (...args: Args) => Promise<void>) =>
    (...args: Args): Promise<void> =>
      next(() => action(...args));
  const matched = joined(inTurn(match));
  const findOld = () => runInBackground(next(findOldShift), 'ККТ не сказала, давно ли открыта смена');

  return {
    store,
    isOpen: () => isRunning(store.state.shift),
    /** Settles when the figures hold all that is written down. */
    upToDate: () => reading.catch(() => {}),
    settle: inTurn(settle),
    /** Learns at the start what lies in the drawer, where the fiscal register tells it. */
    countDrawer: inTurn(() => drawer.count(false)),
    /**
     * Opens the shift for a sale or a check of codes, and answers its id. For a receipt the fiscal register's shift has to
     * be open, too, and young enough; whoever comes meanwhile waits for the same opening.
     */
    async ready(isPrinting: boolean): Promise<string> {
      if (isPrinting || !isRunning(store.state.shift)) await matched();
      return store.state.shift!.id;
    },
    /** The id of the shift where a receipt can be printed at once; nothing where `ready` has something to do. Only asks. */
    readyShift: () => next(async () => ((await isReady()) ? store.state.shift!.id : undefined)),
    changeRegister: inTurn(changeRegister),
    open: inTurn(open),
    close: inTurn(closeForCashier),
    beginCloseAnew: inTurn(beginCloseAnew),
    /** A close that the end of the program has cut off, while its shift still runs: what was paid out, and what is still to be. */
    cutOffClose: () =>
      next(async () => {
        const { shift } = store.state;
        if (!isRunning(shift) || shift.payout === undefined) return undefined;
        const { number, payout } = shift;
        const isPaid = (await payoutsOf(shift)).includes(payout);
        const nothing = kopecks(0);
        return { number, paidOut: isPaid ? payout : nothing, payout: isPaid ? nothing : payout };
      }),
    forgetClose: inTurn(forgetClose),
    /** Tells that the shift is old before customers queue. */
    findOld,
    /**
     * Looks at the shift's age again and again: a program that runs all night has no start that would tell. Answers how to
     * stop that.
     */
    watchAge() {
      const checks = setInterval(() => {
        const { shift, isOld } = store.state;
        // Only a shift that runs and isn't known to be old is asked about.
        if (isRunning(shift) && !isOld && isOlderThanDay(shift)) findOld();
      }, AGE_CHECK);
      return () => clearInterval(checks);
    },
    /** Yesterday's forgotten shift isn't the one where today's cash is looked for. */
    moveCash: inTurn(async (...move: Parameters<typeof moveCash>) => {
      const [kind, sum, comment] = move;
      const countSame = async () =>
        (await journal.cashMoved(kind, shiftId())).filter((moved) => moved.sum === sum && moved.comment === comment)
          .length;
      // Somebody who enters by hand the cash that waits to be booked, or whose end wasn't seen, means the same money.
      const isWaiting = () => kind === 'cash-in' && sum === store.state.shift?.deposit;
      const [isDeposit, before] = [isWaiting(), await countSame()];
      if (isDeposit) isWaitTold = false;
      await settle();
      // The cashier may have put in as much once more.
      if (isDeposit && !isWaiting()) return drawer.tellEnd(kind, sum, true);
      if ((await countSame()) > before) return;
      if (isRunning(store.state.shift)) await renewOld();
      if (!isWaiting()) await moveCash(...move);
    }),
    refuseOverdraft: inTurn(refuseOverdraft),
    dismissReconciliation,
    /** Compares the terminal's totals that still wait for it. */
    async reconcile() {
      await refuseWhileCardOpen(journal);
      const end = reconciliation.run();
      return Promise.all([reread(), end]);
    },

    lastShiftStat() {
      const { shift, figures, drawer } = store.state;
      if (!shift) return undefined;
      const id = createId('sync', shift.id, 'Shift');
      return { id, isClosed: shift.closedAt !== undefined, figures, drawer };
    },
  };
}
