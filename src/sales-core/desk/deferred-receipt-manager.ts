import type { Kopecks } from '#shared/domain/money.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { dbBusClient } from '#storage/page/client.ts';
import type { CoreDatabase } from '../journal/database.ts';
import { DRAFT } from '../journal/operations.ts';

/** A receipt that was put aside. */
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
}

// While a sale is open, what it sells is neither here nor there.
const WAITING = `
  SELECT obj FROM deferred_receipt WHERE NOT EXISTS (
    SELECT 1 FROM operation, json_each(deferred_receipt.obj, '$.rowIds') AS kept
    WHERE state = 'open' AND kind != 'qr-code' AND instr(${DRAFT}, kept.value) > 0
  ) ORDER BY moment DESC, deferred_receipt.rowid DESC`;

export type DeferredReceiptManager = Awaited<ReturnType<typeof createDeferredReceiptManager>>;

/**
 * The receipts put aside, in memory: screens ask without waiting. One that is gone on with keeps its row, unseen, until
 * it is sold or cleared: after a power cut it is there again.
 */
export async function createDeferredReceiptManager(database: Pick<CoreDatabase, 'all' | 'run'> = dbBusClient) {
  let receipts: readonly DeferredReceipt[] = [];
  /** The one in the cashier's hands. */
  let openId: string | undefined;

  const list = () => receipts.filter(({ id }) => id !== openId);

  async function reload() {
    const rows = (await database.all(WAITING, [])) as { obj: string }[];
    receipts = rows.map(({ obj }) => JSON.parse(obj));
  }
  await reload();

  async function remove(ids: readonly string[]) {
    await database.run('DELETE FROM deferred_receipt WHERE id IN (SELECT value FROM json_each(?))', [
      JSON.stringify(ids),
    ]);
    await reload();
  }

  return {
    reload,
    /** The newest first. */
    list,
    getMarks: () => list().flatMap(({ marks }) => marks),
    count: () => list().length,
    sum: () => list().reduce((total, { sum }) => total + sum, 0) as Kopecks,
    remove,

    /** Keeps a receipt; one that was put aside before takes its old place. */
    async save(receipt: Omit<DeferredReceipt, 'id' | 'at'>) {
      const at = Date.now();
      const id = openId ?? appRandomUUID();
      await database.run(
        `INSERT INTO deferred_receipt (id, json_version, obj, moment) VALUES (?, 1, ?, ?)
          ON CONFLICT (id) DO UPDATE SET obj = excluded.obj, moment = excluded.moment`,
        [id, JSON.stringify({ ...receipt, id, at }), at],
      );
      await reload();
      openId = undefined;
    },

    /** Hears which rows the current receipt has: none when it was sold or cleared. */
    async follow(rowIds: readonly string[]) {
      if (rowIds.length > 0) {
        openId ??= receipts.find((kept) => kept.rowIds.some((id) => rowIds.includes(id)))?.id;
      } else if (openId) {
        const ended = openId;
        openId = undefined;
        receipts = receipts.filter(({ id }) => id !== ended);
        await remove([ended]);
      }
    },
  };
}
