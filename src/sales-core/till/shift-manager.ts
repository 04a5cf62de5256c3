import {
  type ServiceCashMove,
  type ServiceDocument,
  ServicePath,
  type ServiceShift,
  type ServiceShiftClose,
} from '#api/service-paths.ts';
import { leavesDoubt } from '#page/bridge/fiscal.ts';
import type { CashierInfo } from '#shared/domain/context.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, type Kopecks, toKopecks } from '#shared/domain/money.ts';
import { NO_FIGURES, type ShiftFigures } from '#shared/domain/shift-figures.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { formatPrice } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { backendDateFormat, convertToMoscowTZ } from '#shared/utils/dates.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { Question } from '../ask-cashier.ts';
import type { CoreDatabase, Statement } from '../journal/database.ts';
import { insertDocument } from '../journal/documents.ts';
import type { Journal } from '../journal/journal.ts';
import { type Operation, removeOperation, saveOperation } from '../journal/operations.ts';
import { coreTxt } from '../texts/core-txt.ts';
import type { SendToRegister } from './fr-driver-manager.ts';

export interface Shift {
  readonly id: string;
  readonly number: number;
  readonly openedAt: number;
  readonly closedAt?: number;
  /** The register was asked to open or close it, and may have done so. */
  readonly asked?: 'open' | 'close';
  readonly isReconciliationMissing?: boolean;
}

interface CashMove extends Operation {
  readonly kind: 'cash-in' | 'cash-out';
  readonly obj: {
    readonly comment: string;
    readonly cashierId: string;
    readonly drawerBefore?: Kopecks;
    /** By how much the register changes its drawer, where it rounds in its own way. */
    readonly inRegister?: Kopecks;
  };
}

/** A document of the register that moves the cash in place of a mere payment. */
export interface CashDocument {
  readonly sum: Kopecks;
  print(cashier: { name: string }): Promise<unknown>;
}

export interface ShiftEdges {
  readonly database: Pick<CoreDatabase, 'all'>;
  readonly journal: Journal;
  readonly register: {
    /** False where the store sells without a fiscal register. */
    isNeeded(): boolean;
    send: SendToRegister;
  };
  getCashier(): CashierInfo;
  /** Compares the payment terminal's totals with the bank; nothing to do without a terminal. */
  reconcile(): Promise<void>;
  askCashier(question: Question): Promise<boolean | undefined>;
  onDrawer(sum: Kopecks): void;
  /** The receipts put aside went with the shift. */
  onClosed(): Promise<void>;
}

type State = {
  /** The newest one, open or closed. */
  readonly shift?: Shift;
  readonly figures: ShiftFigures;
  readonly drawer: Kopecks;
};

export type ShiftManager = Awaited<ReturnType<typeof createShiftManager>>;

export const isRunning = (shift: Shift | undefined) =>
  shift !== undefined && shift.closedAt === undefined && shift.asked !== 'open';

const saveShift = (shift: Shift): Statement => ({
  sql: `INSERT INTO shift (id, json_version, obj, opened, closed) VALUES (?, 1, ?, ?, ?)
    ON CONFLICT (id) DO UPDATE SET obj = excluded.obj, closed = excluded.closed`,
  params: [shift.id, JSON.stringify(shift), shift.openedAt, shift.closedAt ?? null],
});

/**
 * The retail shift with its cash. Whatever the register is asked for is written down first, and found out afterwards in
 * one way: after an answer, after a lost one, and after the end of the program.
 */
export async function createShiftManager(edges: ShiftEdges) {
  const { database, journal, register, getCashier, reconcile, askCashier, onDrawer, onClosed } = edges;
  const store = new DialogStore<State>({ figures: NO_FIGURES, drawer: 0 as Kopecks });
  let reading = refresh();
  await reading;
  journal.onCommit(() => {
    reading = refresh();
    runInBackground(reading, 'Показатели смены не обновлены');
  });

  async function refresh() {
    // By the order of their coming: a clock that was set back would hide the new shift behind the old one.
    const [last] = (await database.all('SELECT obj FROM shift ORDER BY rowid DESC LIMIT 1', [])) as { obj: string }[];
    const shift = last && (JSON.parse(last.obj) as Shift);
    const [figures, drawer] = await Promise.all([journal.figures(shift?.id ?? ''), journal.drawer()]);
    store.setState({ shift, figures, drawer });
    onDrawer(drawer);
  }

  async function commit(...statements: Statement[]) {
    await journal.commit(...statements);
    await reading;
  }

  function document(id: string, at: number): ServiceDocument {
    return {
      syncId: id,
      moment: backendDateFormat(convertToMoscowTZ(new Date(at))),
      shiftId: store.state.shift!.id,
      cashierId: parseId(getCashier().id).uuid,
    };
  }

  const cashier = () => ({ name: formatCashierName(getCashier()) });

  /** Runs a command of the register; answers its failure, which says nothing of what the register has done. */
  async function attempt(command: () => Promise<unknown>): Promise<unknown> {
    if (!register.isNeeded()) return undefined;
    return command().then(
      () => undefined,
      (failure: unknown) => failure ?? new Error(),
    );
  }

  /** Brings to its end whatever the register was asked for. Fails while the register can't be reached. */
  async function settle() {
    await settleShift();
    for (const move of await journal.openCashMoves()) await settleCash(move as CashMove);
  }

  async function settleShift() {
    const { shift } = store.state;
    if (!shift?.asked) return;
    const { asked, ...rest } = shift;
    const undo = () =>
      commit(asked === 'open' ? { sql: 'DELETE FROM shift WHERE id = ?', params: [shift.id] } : saveShift(rest));
    const { isDone, number = shift.number } = await findOut(asked).catch(async (failure) => {
      if (!leavesDoubt(failure)) await undo();
      throw failure;
    });
    if (!isDone) return undo();
    if (asked === 'open') {
      const body: ServiceShift = { ...document(shift.id, shift.openedAt), number };
      return commit(
        saveShift({ ...rest, number }),
        insertDocument({ id: shift.id, type: ServicePath.openShift, body }),
      );
    }
    await finishClose(rest);
  }

  async function findOut(asked: 'open' | 'close'): Promise<{ isDone: boolean; number?: number }> {
    if (!register.isNeeded()) return { isDone: true };
    if (Settings.get.isCountryUz) {
      // The module tells no state, but takes each of the two once more.
      await register.send(asked === 'open' ? 'shift' : 'printZ', { cashier: cashier() });
      return { isDone: true };
    }
    // The memory answers only once the register has finished what it is printing.
    const { fiscalParams } = await register.send('memstate');
    const isOpen = await register.send('isOpenedShift');
    const { shiftNumber } = fiscalParams;
    return { isDone: isOpen === (asked === 'open'), number: shiftNumber ? Number(shiftNumber) : undefined };
  }

  async function finishClose(shift: Shift) {
    const isReconciliationMissing = await reconcile().then(
      () => false,
      () => true,
    );
    const { figures, drawer } = store.state;
    const id = appRandomUUID();
    const closedAt = Date.now();
    const body: ServiceShiftClose = {
      ...document(id, closedAt),
      cashSum: drawer,
      proceeds: figures.sale.total,
      returns: figures.return.total,
    };
    await commit(
      saveShift({ ...shift, closedAt, isReconciliationMissing }),
      { sql: 'DELETE FROM deferred_receipt', params: [] },
      insertDocument({ id, type: ServicePath.closeShift, body }),
    );
    await onClosed();
  }

  async function drawerOfRegister(): Promise<Kopecks | undefined> {
    if (!register.isNeeded()) return undefined;
    const { cashInDrawer } = await register.send('memstate');
    return cashInDrawer === undefined ? undefined : toKopecks(cashInDrawer);
  }

  /** Whether the register has booked the cash: by its own drawer, or by the paper that the cashier sees. */
  async function isBooked({ cash, kind, obj }: CashMove): Promise<boolean> {
    // The module of Uzbekistan books no drawer.
    if (!register.isNeeded() || Settings.get.isCountryUz) return true;
    const now = await drawerOfRegister();
    const { drawerBefore, inRegister = cash } = obj;
    if (now !== undefined && now === drawerBefore) return false;
    if (now !== undefined && drawerBefore !== undefined && now === drawerBefore + inRegister) return true;
    const sum = formatPrice(Math.abs(cash));
    const answer = await askCashier({
      title: coreTxt(kind === 'cash-in' ? 'shift.was-cash-in-printed' : 'shift.was-cash-out-printed', { sum }),
      text: coreTxt('shift.look-at-paper'),
      yes: coreTxt('shift.printed'),
      no: coreTxt('shift.not-printed'),
    });
    if (answer === undefined) throw new Error(coreTxt('shift.cash-unclear'));
    return answer;
  }

  async function settleCash(move: CashMove, isCertain = false) {
    if (!isCertain && !(await isBooked(move))) {
      await commit(removeOperation(move.id));
      return false;
    }
    const { id, at, cash, kind, obj } = move;
    const body: ServiceCashMove = {
      ...document(id, at),
      cashierId: obj.cashierId,
      sum: Math.abs(cash),
      description: obj.comment,
    };
    const type = kind === 'cash-in' ? ServicePath.cashIn : ServicePath.cashOut;
    await commit(saveOperation({ ...move, state: 'done' }), insertDocument({ id, type, body }));
    return true;
  }

  async function moveCash(kind: CashMove['kind'], sum: Kopecks, comment: string, paper?: CashDocument) {
    await settle();
    const { shift } = store.state;
    if (!shift || !isRunning(shift)) throw new Error(coreTxt('shift.is-closed'));
    const signed = (value: Kopecks) => (kind === 'cash-in' ? value : -value) as Kopecks;
    const move: CashMove = {
      id: appRandomUUID(),
      shiftId: shift.id,
      kind,
      state: 'open',
      at: Date.now(),
      cash: signed(sum),
      noncash: 0 as Kopecks,
      obj: {
        comment,
        cashierId: parseId(getCashier().id).uuid,
        drawerBefore: await drawerOfRegister(),
        inRegister: paper && signed(paper.sum),
      },
    };
    await journal.note(move);
    const cash = { value: fromKopecks(sum).toFixed(2), cashier: cashier(), isOutcome: kind === 'cash-out' };
    const print = () => (paper ? paper.print(cashier()) : register.send('cash', { cash }));
    const failure = await attempt(print);
    if (!(await settleCash(move, failure === undefined))) throw failure;
  }

  async function open(deposit: Kopecks) {
    await settle();
    if (!isRunning(store.state.shift)) {
      const number = (store.state.shift?.number ?? 0) + 1;
      await commit(saveShift({ id: appRandomUUID(), number, openedAt: Date.now(), asked: 'open' }));
      const command = Settings.get.isCountryUz ? 'shift' : 'ensureShift';
      const failure = await attempt(() => register.send(command, { cashier: cashier() }));
      await settle().catch((unreachable) => Promise.reject(failure ?? unreachable));
      if (!isRunning(store.state.shift)) throw failure ?? new Error(coreTxt('shift.unchanged'));
    }
    if (deposit > 0) await moveCash('cash-in', deposit, coreTxt('shift.opening-deposit'));
  }

  async function close(payout: Kopecks) {
    await settle();
    if (!isRunning(store.state.shift)) return;
    if (payout > 0) await moveCash('cash-out', payout, coreTxt('shift.closing-payout'));
    await commit(saveShift({ ...store.state.shift!, asked: 'close' }));
    const failure = await attempt(() => register.send('printZ', { cashier: cashier() }));
    await settle().catch((unreachable) => Promise.reject(failure ?? unreachable));
    if (isRunning(store.state.shift)) throw failure ?? new Error(coreTxt('shift.unchanged'));
  }

  async function dismissReconciliation() {
    const { shift } = store.state;
    if (shift) await commit(saveShift({ ...shift, isReconciliationMissing: false }));
  }

  let last: Promise<unknown> = Promise.resolve();
  /** One at a time: what is still under way looks like something left behind, and would be finished twice. */
  function inTurn<Args extends unknown[]>(action: (...args: Args) => Promise<void>) {
    return (...args: Args): Promise<void> => {
      const done = last.then(() => action(...args));
      last = done.catch(() => {});
      return done;
    };
  }

  return {
    store,
    isOpen: () => isRunning(store.state.shift),
    settle: inTurn(settle),
    open: inTurn(open),
    close: inTurn(close),
    moveCash: inTurn(moveCash),
    dismissReconciliation: inTurn(dismissReconciliation),
    /** Compares the terminal's totals after all. */
    reconcile: inTurn(async () => {
      await reconcile();
      await dismissReconciliation();
    }),

    lastShiftStat() {
      const { shift, figures, drawer } = store.state;
      if (!shift) return undefined;
      const id = createId('sync', shift.id, 'RetailShift');
      return { id, isClosed: shift.closedAt !== undefined, figures, drawer };
    },
  };
}
