import { appRandomUUID } from '#shared/run/ids.ts';
import { withFields } from './produce.ts';
import type { Receipt } from './receipts.ts';
import { type OpenReceipt, readReceipt } from './stored-receipt.ts';

/** By what a receipt is known, whatever is changed in it: money that was given for it is looked for by this. */
export interface ReceiptKey {
  /** Absent in what an older version has kept: there the rows tell. */
  readonly receiptId?: string;
  readonly rowIds: readonly string[];
}

/** From its first row on a receipt has an id, and an empty one has none: the next customer's begins with it. */
export function withId<Any extends Receipt>(receipt: Any): Any {
  const isBegun = receipt.positions.length > 0;
  if (isBegun === (receipt.id !== undefined)) return receipt;
  return withFields<Receipt>(receipt, { id: isBegun ? appRandomUUID() : undefined }) as Any;
}

export const keyOf = ({ id: receiptId, positions }: Pick<Receipt, 'id' | 'positions'>): ReceiptKey => ({
  receiptId,
  rowIds: positions.map(({ id }) => id),
});

/** `draft`: a receipt as `writeReceipt` gives it. */
export const keyOfDraft = (draft: string): ReceiptKey => keyOf(readReceipt(draft));

export const isSameReceipt = (one: ReceiptKey, other: ReceiptKey): boolean =>
  one.receiptId === undefined || other.receiptId === undefined
    ? one.rowIds.some((id) => other.rowIds.includes(id))
    : one.receiptId === other.receiptId;

/** Whether a kept receipt is this one. */
export const isDraftOf = (draft: string, current: OpenReceipt | Receipt): boolean =>
  isSameReceipt(keyOfDraft(draft), keyOf(current));

/**
 * The same rule in the database: `kept` is the text of a `ReceiptKey`, the other record has the receipt's id and, for older
 * versions, the receipt itself.
 */
export const isSameInSql = (record: { readonly id: string; readonly draft: string }, kept: string): string =>
  `coalesce(${record.id} = ${kept} ->> '$.receiptId',
    EXISTS (SELECT 1 FROM json_each(${kept}, '$.rowIds') WHERE instr(${record.draft}, value) > 0))`;
