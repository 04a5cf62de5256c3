import { nameOfPayType } from '#payments/model/eps.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { PayType } from '#shared/domain/receipt-rules.ts';
import { NO_FIGURES, type OperationFigures, type ShiftFigures } from '#shared/domain/shift-figures.ts';
import type { SqlValue } from '#storage/contract.ts';
import { purposeOf } from './cash-purpose.ts';
import type { CoreDatabase, Statement } from './database.ts';
import {
  readSpentCards,
  readSpentPoints,
  readUnclearDebts,
  readUnsentDebts,
  type ServiceDocument,
} from './documents.ts';
import { createHistory } from './history.ts';
import {
  answerNotice,
  countInTotals,
  type DoubtedMove,
  isDoubted,
  type KeptNotice,
  type MaybePaid,
  paidBeside,
  settleNotice,
  takeCashForDebt,
} from './notices.ts';
import type { KeptCode } from './open-codes.ts';
import {
  APP_SUMS,
  BOOKED_SINCE,
  bookDebt,
  DEAL_KINDS,
  DRAFT,
  debtOf,
  FIGURES,
  FORGET_OPEN_RECEIPT,
  forgetCode,
  forgetDeferred,
  forgetDraft,
  forgetOrder,
  forgetReceipt,
  insertDeal,
  keepDraft,
  keepNumber,
  LAST_NUMBER,
  type NotedDrawer,
  OPEN_WITH_ASIDE,
  type Operation,
  removeDone,
  removeOperation,
  saveOperation,
  saveSale,
  saveSteps,
} from './operations.ts';
import type { Sale } from './sale.ts';
import { newestShifts, type Shift } from './shifts.ts';
import { bookStock, unbookStock } from './stock.ts';
import { readSale, type StoredRow, type StrangeSale } from './stored-sale.ts';
import { createDoubtLog } from './tell-doubt.ts';

/**
 * For so long a doubt may explain the slip that a terminal shows once more: one that has moved no money since shows the
 * slip of then.
 */
const DAYS_OF_DOUBT = 7;

export type Journal = ReturnType<typeof createJournal>;

const keepWhole = (saleId: string, draft: string): Statement[] => [keepDraft(saleId, draft), FORGET_OPEN_RECEIPT];

/**
 * The till's book: whatever moves money stands here before it is asked for, and the documents that tell the service.
 * `giveToSale`: hands the receipt under the cashier's hands over to the sale, which keeps it as this draft.
 */
export function createJournal(database: CoreDatabase, giveToSale = keepWhole) {
  const listeners = new Set<() => void>();
  const soldListeners = new Set<() => void>();
  const tellDoubts = { notice: createDoubtLog(), 'qr-code': createDoubtLog() };

  /** All or nothing. Whoever counts the operations or sends the documents hears of it, also when only the answer is lost. */
  async function commit(...statements: Statement[]) {
    try {
      await database.batch(statements);
    } finally {
      for (const tell of listeners) tell();
    }
  }

  const select = async <Row>(rest: string, ...params: SqlValue[]) =>
    (await database.all(`SELECT * FROM operation WHERE ${rest}`, params)) as Row[];

  const selectSales = (rest: string, ...params: SqlValue[]) =>
    select<StoredRow>(`kind IN (${DEAL_KINDS}) AND ${rest}`, ...params);

  async function selectOpen(kind: keyof typeof tellDoubts) {
    const rows = (await database.all(OPEN_WITH_ASIDE, [kind])) as { id: string; obj: string; aside: string | null }[];
    const open = rows.map(({ id, obj, aside }) => ({ ...JSON.parse(obj), id, ...(aside && JSON.parse(aside)) }));
    // Whatever has changed the doubts: whoever asks about money reads them first.
    tellDoubts[kind](open);
    return open;
  }

  /** Whose receipts wait until a card or a code is known to have paid them, but for that of `receiptId`. */
  async function selectWaiting(receiptId?: string): Promise<readonly (DoubtedMove | KeptCode)[]> {
    const notices: KeptNotice[] = await selectOpen('notice');
    const codes: KeptCode[] = await selectOpen('qr-code');
    const waiting = [
      ...notices.filter((notice) => notice.kind === 'doubted').filter(({ isLeft, asideAt }) => isLeft && asideAt),
      ...codes.filter(({ isSeenPaid }) => isSeenPaid),
    ];
    return waiting.filter(({ draft, receiptId: id }) => draft !== undefined && id !== receiptId);
  }

  const known = (rows: readonly StoredRow[]): Sale[] => rows.flatMap((row) => readSale(row) ?? []);

  return {
    ...createHistory(database),
    commit,
    onCommit(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** A sale or a return has changed what there is of the goods. */
    onSold(listener: () => void) {
      soldListeners.add(listener);
      return () => void soldListeners.delete(listener);
    },

    /** The steps of a sale. What is open here is finished before the next sale begins. */
    async begin(sale: Sale): Promise<void> {
      const paid = sale.payments
        .filter(({ state }) => state.kind === 'moved')
        .flatMap(({ id }) => [forgetCode(id), countInTotals(id), settleNotice(id)]);
      const printed = sale.receipts.filter(({ state }) => state.kind === 'printed').map(({ id }) => settleNotice(id));
      const given = sale.direction === 'debt' ? [takeCashForDebt(sale)] : [];
      const { draft, ...record } = sale;
      // From here on the receipt under the cashier's hands is this sale, whatever becomes of the program.
      const kept = draft === undefined ? [] : giveToSale(sale.id, draft);
      await database.batch([saveSale(record), ...kept, ...paid, ...printed, ...given, forgetReceipt(sale.id)]);
    },
    save: async (sale: Sale, ...notices: Statement[]): Promise<void> =>
      void (await database.batch([saveSteps(sale, 'open'), ...notices])),
    async finish(sale: Sale, document: ServiceDocument, ...notices: Statement[]): Promise<void> {
      await commit(
        forgetDeferred(sale.id),
        saveSteps(sale, 'done'),
        forgetDraft(sale.id),
        insertDeal(document),
        ...bookStock(sale),
        forgetOrder(sale.body.document.customerOrderId),
        ...bookDebt(sale),
        ...notices,
      );
      for (const tell of soldListeners) tell();
    },
    drop: (sale: Sale, ...notices: Statement[]): Promise<void> => {
      const number = sale.receipts.some(({ state }) => isDoubted(state)) ? [keepNumber(sale)] : [];
      return commit(removeOperation(sale.id), forgetDraft(sale.id), ...number, ...notices);
    },
    /** Whether a finished sale has told nobody of itself yet, and can still come to nothing. */
    mayUndo: async ({ id }: Sale): Promise<boolean> =>
      (await database.all('SELECT 1 FROM documents WHERE id = ? AND NOT is_doubted', [id])).length > 0,
    async undo({ id }: Sale, ...notices: Statement[]): Promise<void> {
      await commit(...unbookStock(id), ...removeDone(id), ...notices);
      for (const tell of soldListeners) tell();
    },

    async openSales(): Promise<Sale[]> {
      const rows = (await database.all(
        `SELECT *, ${DRAFT} AS draft FROM operation WHERE state = 'open' AND kind IN (${DEAL_KINDS}) ORDER BY at`,
        [],
      )) as (StoredRow & { draft: string | null })[];
      return rows.flatMap((row) => {
        const sale = readSale(row);
        return sale ? { ...sale, draft: row.draft ?? undefined } : [];
      });
    },
    /** Open sales of another version: shown and kept, never guessed at. */
    async strangeSales(): Promise<StrangeSale[]> {
      const rows = await selectSales("state = 'open' ORDER BY at");
      return rows
        .filter((row) => !readSale(row))
        .map(({ at, cash, noncash }) => ({ at, sum: Math.abs(cash + noncash) as Kopecks }));
    },
    /** The sale of this id, when it is done. */
    findDone: async (id: string): Promise<Sale | undefined> =>
      known(await selectSales("state = 'done' AND id = ?", id))[0],
    /** The newest deal after that time, unless one is still open. */
    async lastDone(since: number): Promise<Sale | undefined> {
      const [rows, open] = await Promise.all([
        selectSales("state = 'done' AND at > ? ORDER BY at DESC LIMIT 1", since),
        selectSales("state = 'open' LIMIT 1"),
      ]);
      return open.length > 0 ? undefined : known(rows)[0];
    },
    /** Whatever was done, the newest first. */
    recentDeals: async (limit: number) => known(await selectSales("state = 'done' ORDER BY at DESC LIMIT ?", limit)),
    /**
     * Of so many sales those with any of these goods, the newest first. The goods are looked for in the stored text: to read
     * each sale takes seconds.
     */
    recentSales: async (limit: number, goods: readonly string[] = ['']) =>
      known(
        (await database.all(
          `SELECT * FROM (SELECT * FROM operation WHERE state = 'done' AND kind = 'sale' ORDER BY at DESC LIMIT ?)
             WHERE EXISTS (SELECT 1 FROM json_each(?) WHERE instr(obj, value) > 0) ORDER BY at DESC`,
          [limit, JSON.stringify(goods)],
        )) as StoredRow[],
      ),
    /** Sales and returns that moved money outside the drawer, the newest first. */
    recentCardSales: async (limit: number) =>
      known(await selectSales("state = 'done' AND noncash != 0 ORDER BY at DESC LIMIT ?", limit)),

    /** How these were paid: to read each of them whole would hold up a payment. */
    async recentCardPayments(limit: number): Promise<readonly Pick<Sale, 'id' | 'at' | 'payments'>[]> {
      const sql = `SELECT id, obj ->> 'at' AS at, obj -> 'payments' AS payments FROM operation
        WHERE kind IN (${DEAL_KINDS}) AND state = 'done' AND noncash != 0 ORDER BY at DESC LIMIT ?`;
      const rows = (await database.all(sql, [limit])) as { id: string; at: number; payments: string }[];
      return rows.map(({ id, at, payments }) => ({ id, at, payments: JSON.parse(payments) }));
    },

    /** Cash put in or taken out whose answer was lost. */
    async openCashMoves(): Promise<Operation[]> {
      const rows = await select<Operation & { shift_id: string; obj: string }>(
        "state = 'open' AND kind IN ('cash-in', 'cash-out') ORDER BY at",
      );
      return rows.map((row) => ({ ...row, shiftId: row.shift_id, obj: JSON.parse(row.obj) }));
    },

    /** What was put in or taken out in this shift. */
    async cashMoved(kind: 'cash-in' | 'cash-out', shiftId: string) {
      const rows = await select<{ cash: Kopecks; obj: string }>(
        "state = 'done' AND kind = ? AND shift_id = ?",
        ...[kind, shiftId],
      );
      return rows.map(({ cash, obj }) => {
        const { comment, purpose } = JSON.parse(obj);
        return { sum: kopecks(Math.abs(cash)), comment, purpose: purposeOf({ comment, purpose }) };
      });
    },

    async debtOf(buyerId: string): Promise<Kopecks> {
      const { sql, params } = debtOf(buyerId);
      const [row] = await database.all(sql, params);
      return (row as { debt: Kopecks }).debt;
    },

    /** Whether the service has still to take a buyer who was made here. */
    isUntold: async (buyerId: string): Promise<boolean> =>
      (await database.all('SELECT 1 FROM documents WHERE id = ?', [parseId(buyerId).uuid])).length > 0,

    newestShifts: () => newestShifts(database),
    /** `hasApps`: customers may have paid by application. */
    async figures(shiftId: string, hasApps = false): Promise<ShiftFigures> {
      const [rows, sums] = (await Promise.all([
        database.all(FIGURES, [shiftId]),
        hasApps ? database.all(APP_SUMS, [shiftId]) : [],
      ])) as [(OperationFigures & { kind: string })[], { kind: string; payType: PayType; sum: Kopecks }[]];
      const appsOf = (kind: string) =>
        sums.flatMap((one) => (one.kind === kind ? { name: nameOfPayType(one.payType) ?? '', sum: one.sum } : []));
      const figures = rows.map(({ kind, ...row }) => [kind, { ...row, apps: appsOf(kind) }]);
      return { ...NO_FIGURES, ...Object.fromEntries(figures) };
    },
    async lastNumber({ id, number }: Shift): Promise<number> {
      const [row] = await database.all(LAST_NUMBER, [id, `${number}-`]);
      return (row as { last: number }).last;
    },
    /** No money has moved here yet. */
    isNew: async () => (await select('true LIMIT 1')).length === 0,
    /** Cash that came or went past this journal in this shift; not what lay there before the journal's first operation. */
    async cashOfOthers(shiftId: string): Promise<Kopecks> {
      const [row] = await database.all(
        `SELECT coalesce(sum(cash), 0) AS cash FROM operation
           WHERE shift_id = ? AND state = 'done' AND kind = 'balance' AND obj ->> '$.upTo' > 0`,
        [shiftId],
      );
      return (row as { cash: Kopecks }).cash;
    },

    /** The cash that is in the drawer now. */
    async drawer(): Promise<Kopecks> {
      const [row] = await database.all('SELECT cash FROM drawer', []);
      return (row as { cash: Kopecks }).cash;
    },

    /** What the fiscal register has booked of our operations since its own drawer was noted last. */
    async bookedSince() {
      const [row] = await database.all(BOOKED_SINCE, []);
      const { noted, pending, ...booked } = row as {
        noted: string;
        pending: string;
        upTo: number;
        cash: Kopecks;
        wasReplaced: number;
        isUnderWay: number;
      };
      return { ...booked, noted: JSON.parse(noted) as NotedDrawer, pending: JSON.parse(pending) as string[] };
    },

    /**
     * What gift cards have paid here and the service doesn't know of, in kopecks by their numbers: also for receipts that wait,
     * but for the one that asks.
     */
    async spentCards(receiptId?: string): Promise<Record<string, number>> {
      const spent = await readSpentCards(database);
      for (const one of await selectWaiting(receiptId)) {
        const { giftCards = [] } = 'request' in one ? paidBeside(one) : one;
        for (const { giftCard, paymentSum } of giftCards) {
          spent[giftCard.name] = (spent[giftCard.name] ?? 0) + paymentSum;
        }
      }
      return spent;
    },
    /** The points that buyers have spent in the same way, by the buyers' ids. */
    async spentPoints(receiptId?: string): Promise<Record<string, number>> {
      const spent = await readSpentPoints(database);
      for (const { draft } of await selectWaiting(receiptId)) {
        const receipt = readReceipt(draft!);
        if (receipt.kind !== 'OnlineRecalcReceipt' || !receipt.bonusValueToSpend) continue;
        const { uuid } = parseId(receipt.counterparty!.id);
        spent[uuid] = (spent[uuid] ?? 0) + receipt.bonusValueToSpend;
      }
      return spent;
    },
    unsentDebts: () => readUnsentDebts(database),
    unclearDebts: () => readUnclearDebts(database),
    /** Codes that customers may pay while the program is away. */
    openCodes: (): Promise<KeptCode[]> => selectOpen('qr-code'),

    /** What nobody has answered yet, the oldest first. */
    notices: (): Promise<KeptNotice[]> => selectOpen('notice'),
    /** Card operations that were in doubt in the last days, answered or not, the oldest first. */
    async recentDoubts(): Promise<DoubtedMove[]> {
      const since = Date.now() - DAYS_OF_DOUBT * 24 * 3_600_000;
      // Each state has an index of its own.
      const rows = await select<{ obj: string }>(
        `(state = 'open' AND at > ? OR state = 'done' AND at > ?)
          AND kind = 'notice' AND obj ->> 'kind' = 'doubted' ORDER BY at`,
        ...[since, since],
      );
      return rows.map(({ obj }) => JSON.parse(obj));
    },
    /**
     * Card payments that the cashier says never went back, and that were compared with the terminal's totals in the last
     * days.
     */
    async comparedReturns(): Promise<(DoubtedMove & KeptNotice)[]> {
      const rows = await select<{ id: string; obj: string }>(
        `state = 'done' AND at > ? AND kind = 'notice' AND obj ->> 'kind' = 'doubted' AND obj -> 'totals' IS NOT NULL
          AND obj -> 'isBelieved' IS NULL AND obj ->> '$.request.direction' = 'give' ORDER BY at`,
        Date.now() - DAYS_OF_DOUBT * 24 * 3_600_000,
      );
      return rows.map(({ id, obj }) => ({ ...JSON.parse(obj), id }));
    },
    /** What the fiscal module may have registered; also receipts that somebody has found there in the last days. */
    async doubtedReceipts(): Promise<(MaybePaid & KeptNotice)[]> {
      const rows = await select<{ id: string; obj: string }>(
        `(state = 'open' OR state = 'done' AND at > ? AND obj ->> 'isRegistered')
          AND kind = 'notice' AND obj ->> 'kind' = 'maybe-paid' ORDER BY at`,
        Date.now() - DAYS_OF_DOUBT * 24 * 3_600_000,
      );
      return rows.map(({ id, obj }) => ({ ...JSON.parse(obj), id }));
    },
    answerNotice: (id: string): Promise<void> => commit(answerNotice(id)),

    note: async (operation: Operation): Promise<void> => void (await database.batch([saveOperation(operation)])),
    forgetCode: async (id: string): Promise<void> => void (await database.batch([forgetCode(id)])),
  };
}
