import { dbBusClient } from '#page/bridge/storage.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { CoreDatabase } from '../journal/database.ts';

/** A receipt that was put aside, or stands open. */
export interface DeferredReceipt {
  readonly id: string;
  readonly at: number;
  /** The buyer, or what was taken first. */
  readonly title: string;
  readonly sum: Kopecks;
  readonly marks: readonly string[];
  /** By which the receipt is known again, whatever is changed in its rows. */
  readonly rowIds: readonly string[];
  /** As `writeReceipt` gives it. */
  readonly receipt: string;
  /** It was in the cashier's hands: there it belongs, if he is still at it. */
  readonly isOpen?: boolean;
}

// While a sale is open, what it sells is neither here nor there.
const waitingBut = (kind: string, more = '') => `
  SELECT obj FROM deferred_receipt WHERE NOT EXISTS (
    SELECT 1 FROM operation, json_each(deferred_receipt.obj, '$.rowIds') AS kept
    WHERE state = 'open' AND ${kind} AND instr(operation.obj ->> '$.draft', kept.value) > 0
  ) ${more} ORDER BY moment DESC, deferred_receipt.rowid DESC`;
const WAITING = waitingBut("kind != 'qr-code'");
/** Whose QR code is open, the customer may have paid it by now; and he has gone where another was served since. */
const STILL_HERE = waitingBut('true', 'AND moment > (SELECT coalesce(max(at), 0) FROM operation)');

/** After so many milliseconds the customer of a receipt that was open has gone. */
const LONGEST_CUT = 15 * 60_000;

export type DeferredReceiptManager = Awaited<ReturnType<typeof createDeferredReceiptManager>>;

/**
 * The receipts put aside, in memory: screens ask without waiting. The open one has its row among them, unseen, until it
 * is sold or cleared: after a power cut it is there again.
 */
export async function createDeferredReceiptManager(database: Pick<CoreDatabase, 'all' | 'run'> = dbBusClient) {
  let receipts: readonly DeferredReceipt[] = [];
  /** The one in the cashier's hands, and the rows that it has now. */
  let openId: string | undefined;
  let openRows: readonly string[] = [];

  const isInHand = ({ id, rowIds }: DeferredReceipt) => id === openId || rowIds.some((row) => openRows.includes(row));
  const list = () => receipts.filter((kept) => !isInHand(kept));

  async function read(query: string): Promise<DeferredReceipt[]> {
    const rows = (await database.all(query, [])) as { obj: string }[];
    return rows.map(({ obj }) => JSON.parse(obj));
  }
  async function reload() {
    receipts = await read(WAITING);
  }
  await reload();

  /** What the end of the program has just taken out of the cashier's hands. */
  const cutOff = (await read(STILL_HERE)).find(({ isOpen, at }) => isOpen && at > Date.now() - LONGEST_CUT);

  async function remove(ids: readonly string[]) {
    await database.run('DELETE FROM deferred_receipt WHERE id IN (SELECT value FROM json_each(?))', [
      JSON.stringify(ids),
    ]);
    await reload();
  }

  /** A receipt that has a row already takes its place. */
  async function write(receipt: Omit<DeferredReceipt, 'id' | 'at'>) {
    const at = Date.now();
    const id = receipts.find(isInHand)?.id ?? appRandomUUID();
    openId = id;
    const row = { ...receipt, id, at };
    // Whoever clears the receipt meanwhile finds it here.
    receipts = [row, ...receipts.filter((other) => other.id !== id)];
    await database.run(
      `INSERT INTO deferred_receipt (id, json_version, obj, moment) VALUES (?, 1, ?, ?)
        ON CONFLICT (id) DO UPDATE SET obj = excluded.obj, moment = excluded.moment`,
      [id, JSON.stringify(row), at],
    );
  }

  return {
    reload,
    /** The newest first. */
    list,
    getMarks: () => list().flatMap(({ marks }) => marks),
    count: () => list().length,
    sum: () => list().reduce((total, { sum }) => total + sum, 0) as Kopecks,
    remove,

    /** Puts a receipt aside. */
    async save(receipt: Omit<DeferredReceipt, 'id' | 'at' | 'isOpen'>) {
      await write(receipt);
      openId = undefined;
      openRows = [];
    },
    /** Keeps the current one as it stands now. */
    keep: (receipt: Omit<DeferredReceipt, 'id' | 'at' | 'isOpen'>) => write({ ...receipt, isOpen: true }),
    cutOff,

    /** Hears which rows the current receipt has: none when it was sold or cleared. */
    async follow(rowIds: readonly string[]) {
      if (rowIds.length > 0) {
        openRows = rowIds;
        return;
      }
      const ended = receipts.filter(isInHand).map(({ id }) => id);
      openId = undefined;
      openRows = [];
      receipts = receipts.filter(({ id }) => !ended.includes(id));
      if (ended.length > 0) await remove(ended);
    },
  };
}
