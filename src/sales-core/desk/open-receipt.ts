import type { Brought } from '#payments/model/brought.ts';
import { withFields } from '#receipt/produce.ts';
import { keyOf, type ReceiptKey } from '#receipt/same-receipt.ts';
import {
  type OpenReceipt,
  type OpenRow,
  readReceipt,
  readRow,
  withoutRows,
  writeReceipt,
  writeRow,
} from '#receipt/stored-receipt.ts';
import type { CoreDatabase, Statement } from '../journal/database.ts';
import { FORGET_OPEN_RECEIPT, keepDraft, keepOpenAsDraft } from '../journal/operations.ts';

/** What waits with a receipt. */
export interface Along extends Brought {
  /** As `writeAgreed` gives it. */
  readonly agreed?: string;
  /** The codes of goods that waited for a window when the program ended. */
  readonly waiting?: readonly string[];
}

/** All but the rows, which are kept by their ids. */
interface Head extends Along, ReceiptKey {
  /** It was put aside before. */
  readonly deferredId?: string;
  readonly at: number;
  readonly receipt: string;
}

const NOTHING: ReadonlySet<OpenRow> = new Set();

/** The receipt under the cashier's hands on the disk. A scan changes one row of a thousand, and only that is written. */
export function createOpenReceipt(database: Pick<CoreDatabase, 'batch'>) {
  let written = NOTHING;
  /** The rows that the disk has for certain, in their order. */
  let safe: readonly OpenRow[] = [];
  /** Answers what takes it from the disk. */
  function forget(): Statement {
    written = NOTHING;
    safe = [];
    return FORGET_OPEN_RECEIPT;
  }

  return {
    async write(receipt: OpenReceipt, about: Along & Pick<Head, 'deferredId'>): Promise<void> {
      const positions: readonly OpenRow[] = receipt.positions;
      const key = keyOf(receipt);
      const bare = writeReceipt(withFields<OpenReceipt>(receipt, { positions: [] }));
      const head: Head = { ...about, at: Date.now(), ...key, receipt: bare };
      const changed = positions.filter((row) => !written.has(row)).map((row) => [row.id, writeRow(row)]);
      const now = new Set(positions);
      written = now;
      safe = [];
      const texts = Object.fromEntries([['', JSON.stringify(head)], ...changed]);
      const put = 'INSERT OR REPLACE INTO open_receipt (id, obj) SELECT key, value FROM json_each(?)';
      const drop = "DELETE FROM open_receipt WHERE id != '' AND id NOT IN (SELECT value FROM json_each(?))";
      try {
        await database.batch([
          { sql: put, params: [JSON.stringify(texts)] },
          { sql: drop, params: [JSON.stringify(key.rowIds)] },
        ]);
      } catch (failure) {
        written = NOTHING;
        throw failure;
      }
      if (written === now) safe = positions;
    },
    forget,
    /** Answers what hands it over to a sale, which keeps it as this draft. */
    giveToSale(saleId: string, draft: string): Statement[] {
      const rest = withoutRows(draft, safe);
      return [rest === draft ? keepDraft(saleId, draft) : keepOpenAsDraft(saleId, rest), forget()];
    },
  };
}

/** What the last run of the program has left; fails where a part of it is missing. */
export function readOpenReceipt(rows: readonly { readonly id: string; readonly obj: string }[]) {
  const texts = new Map(rows.map(({ id, obj }) => [id, obj]));
  const { receiptId, rowIds, receipt, ...rest }: Head = JSON.parse(texts.get('')!);
  const positions = rowIds.map((id) => readRow(texts.get(id)!));
  return { ...rest, receipt: withFields<OpenReceipt>(readReceipt(receipt), { positions } as Partial<OpenReceipt>) };
}
