import { createEvent } from 'effector';
import { Marks } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import { dueOf, returnedSaleOf } from '#receipt/receipts.ts';
import { isSameReceipt, keyOf, keyOfDraft, type ReceiptKey } from '#receipt/same-receipt.ts';
import {
  type OpenReceipt,
  type OpenRow,
  readReceipt,
  toEditable,
  withoutRows,
  writeReceipt,
} from '#receipt/stored-receipt.ts';
import { isSamePiece } from '#shared/domain/marks/service.ts';
import { type Kopecks, kopecks } from '#shared/domain/money.ts';
import { logger } from '#shared/logger/logger.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { dbBusClient } from '#storage/page/client.ts';
import type { CoreDatabase, Statement, Write } from '../journal/database.ts';
import { endSeen, STAYS, tellOfLeftMoney } from '../journal/notices.ts';
import { AT_TERMINAL, IS_BEING_SOLD, WITH_OPEN_ROWS } from '../journal/operations.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { addedSince } from '../till/kept-receipt.ts';
import { piecesOn } from '../till/returns/find-sale.ts';
import { type Along, createOpenReceipt, readOpenReceipt } from './open-receipt.ts';
import { FORGET_RECEIPT_CODES, RECEIPT_CODES } from './waiting-codes.ts';

/** A receipt that was put aside. */
export interface DeferredReceipt extends Along, ReceiptKey {
  readonly id: string;
  readonly at: number;
  /** The buyer, or what was taken first. */
  readonly title: string;
  readonly sum: Kopecks;
  readonly marks: readonly string[];
  /** Of them, those of opened packs that are sold piece by piece: the next customer gets his from the same one. */
  readonly openedMarks?: readonly string[];
  /** A return that was left open, and that nothing tells from the next one: that may be the same, begun again. */
  readonly isUntilReturn?: boolean;
  /** Its customer has held a card: that has paid, or the terminal is still to say so. */
  readonly atTerminal?: 'awaited' | 'paid';
  /** It doesn't go with the shift: its money is still to be found out about, or to be got. */
  readonly isStaying?: true;
  /** Its sum goes out; absent in what an earlier version has kept. */
  readonly isReturn?: true;
  /** As `writeReceipt` gives it. */
  readonly receipt: string;
}

const KEPT = `
  SELECT id, iif(id IN (SELECT value FROM json_each(?)), NULL, obj) AS obj, ${AT_TERMINAL} AS atTerminal,
    ${STAYS} AS isStaying
  FROM deferred_receipt AS kept WHERE json_version = 1
    AND NOT (obj -> '$.isUntilReturn' IS NOT NULL AND EXISTS (
      SELECT 1 FROM operation WHERE state = 'done' AND kind = 'return' AND at >= moment))`;
const WAITING = `${KEPT} AND NOT ${IS_BEING_SOLD} ORDER BY moment DESC, kept.rowid DESC`;

const codesOf = (rows: readonly OpenRow[]) => rows.flatMap(({ counter }) => counter.marks.map(({ value }) => value));

function describe(receipt: OpenReceipt, id: string, at = Date.now()): DeferredReceipt {
  const { positions, counterparty, isDemand } = receipt;
  const name = counterparty?.name ?? positions[0]!.assortment.name;
  return {
    id,
    at,
    title: isDemand ? name : `${salePageTxt('receipt.return-title')}: ${name}`,
    sum: dueOf(receipt),
    isReturn: isDemand ? undefined : true,
    marks: codesOf(positions),
    openedMarks: isDemand
      ? codesOf(
          positions.filter(
            ({ assortment, counter }) => assortment.partialDisposal && counter.kind === 'QuantityWithMark',
          ),
        )
      : [],
    ...keyOf(receipt),
    receipt: writeReceipt(receipt),
  };
}

/** Whether its sale or its codes tell that a return has taken place: whoever finds another one later would pay it out twice. */
const isPaidOutOnce = (receipt: OpenReceipt) =>
  returnedSaleOf(receipt) !== undefined || receipt.positions.every((row) => piecesOn({ positions: [row] }).length > 0);
const isUntilReturn = (receipt: OpenReceipt) => (receipt.isDemand || isPaidOutOnce(receipt) ? undefined : true);

const insertAs = (obj: string) => `INSERT INTO deferred_receipt (id, json_version, obj, moment) VALUES (?, 1, ${obj}, ?)
    ON CONFLICT (id) DO UPDATE SET obj = excluded.obj, moment = excluded.moment`;
const insert = (receipt: DeferredReceipt): Statement => ({
  sql: insertAs('?'),
  params: [receipt.id, JSON.stringify(receipt), receipt.at],
});
/** The same for what the disk still has as the open receipt. */
const insertOpen = ({ receipt, ...about }: DeferredReceipt, rows: readonly OpenRow[]): Statement => ({
  sql: insertAs(`json_set(?, '$.receipt', ${WITH_OPEN_ROWS})`),
  params: [about.id, JSON.stringify(about), withoutRows(receipt, rows), about.at],
});

// What can't be read stays for whoever looks into the file, as a text in which nobody looks for rows.
const setAside = (id: string): Statement => ({
  sql: 'UPDATE deferred_receipt SET json_version = 0, obj = json_quote(obj) WHERE id = ?',
  params: [id],
});
const setOpenAside = (): Statement => ({
  sql: `INSERT INTO deferred_receipt (id, json_version, obj, moment)
    SELECT ?, 0, json_quote(json_group_object(id, obj)), ? FROM open_receipt`,
  params: [appRandomUUID(), Date.now()],
});

/** What was given for receipts that nobody sells goes back. */
const oweMoney = (receipts: readonly DeferredReceipt[]): Statement[] =>
  receipts.flatMap((kept) => tellOfLeftMoney(kept, kept.at, kept.title));

export type DeferredReceiptManager = Awaited<ReturnType<typeof createDeferredReceiptManager>>;

/**
 * The receipts put aside, in memory: screens ask without waiting. One that is gone on with keeps its row, unseen, until
 * it is sold or cleared. What the end of the program takes out of the cashier's hands lies here at the next start.
 */
export async function createDeferredReceiptManager(database: CoreDatabase = dbBusClient) {
  const open = createOpenReceipt(database);
  let receipts: readonly DeferredReceipt[] = [];
  /** The one in the cashier's hands, and by what that is known. */
  let openId: string | undefined;
  let openKey: ReceiptKey | undefined;
  const changed = createEvent();

  const list = () => receipts.filter(({ id }) => id !== openId);

  const findBy = (key?: ReceiptKey, among = receipts) => key && among.find((kept) => isSameReceipt(kept, key));

  /** `known` are there already, and long: they needn't be read once more. */
  const read = async (sql: string, known = new Map<string, DeferredReceipt>()): Promise<readonly DeferredReceipt[]> =>
    (
      (await database.all(sql, [JSON.stringify([...known.keys()])])) as {
        id: string;
        obj: string | null;
        atTerminal: DeferredReceipt['atTerminal'] | null;
        isStaying: 0 | 1;
      }[]
    ).map(({ id, obj, atTerminal, isStaying }) => ({
      ...(obj === null ? known.get(id)! : JSON.parse(obj)),
      atTerminal: atTerminal ?? undefined,
      isStaying: isStaying === 1 || undefined,
    }));

  async function reload(known?: Map<string, DeferredReceipt>) {
    receipts = await read(WAITING, known);
    // A sale that came to nothing has given it back.
    openId ??= findBy(openKey)?.id;
    changed();
  }

  /** An older version may have written what this one doesn't understand, and a disk may fail: no page could show it. */
  async function checkAll(): Promise<Map<string, DeferredReceipt>> {
    const good = new Map<string, DeferredReceipt>();
    const rows = (await database.all('SELECT id, obj FROM deferred_receipt WHERE json_version = 1', [])) as {
      id: string;
      obj: string;
    }[];
    for (const { id, obj } of rows) {
      try {
        const kept: DeferredReceipt = JSON.parse(obj);
        readReceipt(kept.receipt).amount();
        good.set(id, kept);
      } catch (failure) {
        logger.error('Отложенный чек не читается и убран из списка', { id }, failure);
        await database.batch([setAside(id)]);
      }
    }
    return good;
  }

  /** Puts aside what was open when the program ended. */
  async function takeOver(): Promise<DeferredReceipt | undefined> {
    const rows = (await database.all('SELECT id, obj FROM open_receipt', [])) as { id: string; obj: string }[];
    if (rows.length === 0) return undefined;
    let found: DeferredReceipt | undefined;
    let put = setOpenAside();
    try {
      const { receipt, deferredId, at, ...brought } = readOpenReceipt(rows);
      const codes = await database.all(RECEIPT_CODES, []);
      const waiting = (codes as { code: string }[]).map(({ code }) => code);
      found = {
        ...describe(receipt, deferredId ?? appRandomUUID(), at),
        isUntilReturn: isUntilReturn(receipt),
        ...brought,
        waiting,
      };
      put = insertOpen(found, receipt.positions);
    } catch (failure) {
      logger.error('Чек, который был открыт, не читается и убран', failure);
    }
    await database.batch([put, ...(found ? [FORGET_RECEIPT_CODES] : []), open.forget()]);
    return found;
  }

  let known: Map<string, DeferredReceipt> | undefined;
  let leftOpen: DeferredReceipt | undefined;
  try {
    known = await checkAll();
    leftOpen = await takeOver();
    if (leftOpen) known.set(leftOpen.id, leftOpen);
  } catch (failure) {
    // A full disk is no reason not to start.
    logger.error('Открытый чек не отложен', failure);
  }
  await reload(known);

  async function remove(ids: readonly string[], ...along: Statement[]) {
    const sql = 'DELETE FROM deferred_receipt WHERE id IN (SELECT value FROM json_each(?))';
    await database.batch([{ sql, params: [JSON.stringify(ids)] }, ...along]);
    await reload();
  }

  const writeAll: Write = async (...statements) => void (await database.batch(statements));

  /** Puts a receipt aside; one that was here before takes its old place, also where only the disk's answer was lost. */
  async function save(receipt: OpenReceipt, along?: Along, write = writeAll): Promise<DeferredReceipt> {
    const id = openId ?? findBy(keyOf(receipt), await read(KEPT))?.id ?? appRandomUUID();
    const kept = { ...describe(receipt, id), ...along };
    await write(insert(kept), open.forget());
    await reload();
    openId = undefined;
    openKey = undefined;
    return kept;
  }

  return {
    reload: () => checkAll().then(() => reload()),
    /** Also while the cashier looks at them: a payment of before may end. */
    changed,
    /** The newest first. */
    list,
    /** The codes that nobody else can buy. */
    getMarks: () =>
      list().flatMap(({ marks, openedMarks = [] }) => marks.filter((mark) => !openedMarks.includes(mark))),
    /** The rows that are to be sold by this code. */
    rowsBy: (code: string): OpenRow[] =>
      list()
        .filter(({ marks }) => marks.includes(code))
        .map((kept) => readReceipt(kept.receipt))
        .flatMap(({ isDemand, positions }) => (isDemand ? [...positions] : []))
        .filter(({ counter }) => counter.marks.some(({ value }) => value === code)),
    /**
     * How to take the pack with this code out of the sale that waits for it; nothing where its customer may have paid that.
     */
    takerOf(scanned: string): (() => Promise<void>) | undefined {
      const kept = list().find(({ marks }) => marks.some((mark) => isSamePiece(mark, scanned)));
      const code = kept?.marks.find((mark) => isSamePiece(mark, scanned));
      if (!kept || kept.atTerminal || kept.cash || kept.card || kept.giftCard) return undefined;
      const whole = toEditable(readReceipt(kept.receipt));
      const row = whole.positions.find(({ counter }) => counter.marks.some(({ value }) => value === code));
      if (!whole.isDemand || !row) return undefined;
      const { counter } = row;
      const mark = counter.marks.filter(({ value }) => value === code);
      const pack = withFields<OpenRow>(row, { counter: counter.kind === 'Marks' ? new Marks(mark) : counter });
      const taken = writeReceipt(withFields(whole, { positions: [pack] } as Partial<typeof whole>));
      return async () => {
        const rest = addedSince(whole, taken);
        if (!rest) return remove([kept.id]);
        await database.batch([insert({ ...kept, ...describe(rest, kept.id, kept.at) })]);
        await reload();
      };
    },
    /** What goes with the shift, as `removeAll` has it, and the cash that was given for any receipt here. */
    ending() {
      const going = list().filter(({ isStaying }) => !isStaying);
      const amount = going.reduce((total, { sum, isReturn }) => total + (isReturn ? -sum : sum), 0) as Kopecks;
      const given = list().reduce((total, { cash = 0 }) => total + cash, 0) as Kopecks;
      return { count: going.length, amount, cash: given };
    },
    /** What was given for them stands among the notices then. */
    remove: (ids: readonly string[]) => remove(ids, ...oweMoney(list().filter(({ id }) => ids.includes(id)))),
    /** The same for all that were put aside by then, as a part of the shift's end, but for those that outlive it. */
    async removeAll(upTo = Date.now()): Promise<Statement[]> {
      const staying = (await database.all(`SELECT id FROM deferred_receipt AS kept WHERE ${STAYS}`, [])) as {
        id: string;
      }[];
      const ids = staying.map(({ id }) => id);
      const sql = 'DELETE FROM deferred_receipt WHERE moment <= ? AND id NOT IN (SELECT value FROM json_each(?))';
      const gone = list().filter(({ id, at }) => at <= upTo && !ids.includes(id));
      return [...oweMoney(gone), { sql, params: [upTo, JSON.stringify(ids)] }, endSeen()];
    },
    /** It was in the cashier's hands when the program ended. */
    leftOpen,

    save,

    /**
     * Puts aside what came to nothing, also after the program had ended; a receipt that was here before is here again.
     * `write`: writes more along with that, like the end of the sale.
     */
    async keepUnsold(receipt: OpenReceipt, along?: Along, write = writeAll): Promise<DeferredReceipt> {
      if (openKey && isSameReceipt(openKey, keyOf(receipt))) return save(receipt, along, write);
      const known = findBy(keyOf(receipt), await read(KEPT));
      // It may have changed since it was put aside.
      const now = describe(receipt, known?.id ?? appRandomUUID(), known?.at);
      const unsold = { isUntilReturn: isUntilReturn(receipt), ...known, ...now, waiting: undefined, ...along };
      await write(insert(unsold));
      await reload();
      return unsold;
    },

    /** What was paid before is sold by itself now: only what has come onto its receipt since goes on waiting. */
    async takeOut(draft: string): Promise<void> {
      const paid = keyOfDraft(draft);
      const grown = list().flatMap((kept) => {
        const rest = isSameReceipt(kept, paid) && addedSince(readReceipt(kept.receipt), draft);
        return rest ? insert({ ...kept, ...describe(rest, kept.id, kept.at) }) : [];
      });
      if (grown.length === 0) return;
      await database.batch(grown);
      await reload();
    },

    /** Its goods have gone, or come back, with another receipt: nobody goes on with it. */
    async drop(draft: string): Promise<void> {
      const key = keyOfDraft(draft);
      await remove(receipts.filter((kept) => isSameReceipt(kept, key)).map(({ id }) => id));
    },

    /**
     * Something else has paid for it since: what was given for it before goes back, but for the `cash` that counts. Answers
     * where its electronic receipt is to go.
     */
    async oweFor(draft: string, cash: Kopecks): Promise<Along['contact']> {
      const paid = keyOfDraft(draft);
      const own = list().filter((kept) => isSameReceipt(kept, paid));
      const contact = own[0]?.contact;
      const given = own.filter((kept) => (kept.cash ?? 0) > cash || kept.card);
      if (given.length === 0) return contact;
      await database.batch([
        ...given.map((kept) => insert({ ...kept, cash, card: undefined })),
        ...oweMoney(given.map((kept) => ({ ...kept, cash: kopecks(Math.max((kept.cash ?? 0) - cash, 0)) }))),
      ]);
      await reload();
      return contact;
    },

    /** Whether it waits here, however it was changed since. */
    has(draft: string): boolean {
      const key = keyOfDraft(draft);
      return list().some((kept) => isSameReceipt(kept, key));
    },

    /** Keeps the open receipt as it stands now. */
    keep: (receipt: OpenReceipt, along?: Along) => open.write(receipt, { ...along, deferredId: openId }),
    giveToSale: open.giveToSale,

    /** Hears which receipt is the current one: without rows when it was sold or cleared. */
    async follow(current: ReceiptKey) {
      openKey = current;
      if (current.rowIds.length > 0) {
        openId ??= findBy(current)?.id;
        changed();
      } else if (openId) {
        const ended = openId;
        openId = undefined;
        receipts = receipts.filter(({ id }) => id !== ended);
        await remove([ended], open.forget());
      } else {
        await database.batch([open.forget()]);
        // It may have been a return.
        if (receipts.some(({ isUntilReturn }) => isUntilReturn)) await reload();
      }
    },
  };
}
