import { type Counter, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { haveSameGoods } from '#receipt/merge.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { type OfflineReceipt, type OnlineReceipt, orderOf } from '#receipt/receipts.ts';
import { isDraftOf } from '#receipt/same-receipt.ts';
import { type OpenReceipt, type OpenRow, readReceipt, toEditable, writeReceipt } from '#receipt/stored-receipt.ts';
import { nameWithPack, toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';

type Current = Pick<ReceiptStore, 'getState'>;
type Added = OfflineReceipt | OnlineReceipt | undefined;

/** What a kept receipt holds, row by row, as the cashier reads it. */
export const goodsText = (draft: string): string =>
  toReceiptRows(readReceipt(draft))
    .map((row) => `${formatQuantity(row.quantity)} × ${nameWithPack(row)}`)
    .join('\n');

/** Whether a kept receipt is the open one, however it was changed since. */
export const isShown = ({ getState }: Current, draft: string): boolean => isDraftOf(draft, getState());

type Editable = OfflineReceipt | OnlineReceipt | OfflinePosition | OnlinePosition;

/** What one counter holds beside the other. */
function restOf(one: Counter, other: Counter): Counter {
  const left = one.quantity.minus(other.quantity);
  const quantity = left.gt(0) ? left : new Decimal(0);
  const marks = one.marks.filter(({ value }) => !other.marks.some((mark) => mark.value === value));
  if (one.kind === 'Quantity') return new Quantity(quantity);
  // More goods may have come from the same keg or pack.
  if (one.kind === 'QuantityWithMark') {
    return new QuantityWithMark(quantity, marks.length > 0 ? marks : one.marks, one.keg);
  }
  const extra = one.extraQuantity.minus(other.quantity).plus(other.marks.length);
  // A piece may have got its code since.
  return extra.lt(0) ? new Marks(marks.slice(-extra.toNumber())) : new Marks(marks, extra);
}

/** A fixed sum that was taken off counts for what is sold, not for the rest. */
const withoutFixedDiscount = <Part extends Editable>(part: Part): Part =>
  'discount' in part && part.discount.type === 'ABSOLUTE'
    ? (withFields<Editable>(part, { discount: ZeroDiscount }) as Part)
    : part;

/** Of goods that come back each piece has its part in the discount: `whole` is the quantity that had all of it. */
const withPartOfDiscount = (part: OfflinePosition, whole: Decimal) =>
  withFields(part, {
    discount: { ...part.discount, value: part.discount.value.times(part.quantity).div(whole).round(2) },
  });

/** A customer's order is closed once it is sold, and its prepayment spent. */
const WITHOUT_ORDER: Partial<OfflineReceipt> = {
  ...{ customerOrderId: undefined, orderName: undefined, ordered: undefined },
  ...{ reserved: new Map(), prepaidSum: new Cash(new Decimal(0)) },
};

/** What has come onto a receipt since it was kept as this draft, in whichever row; nothing where it holds no more. */
export function addedSince(current: OpenReceipt, draft: string): Added {
  const editable = toEditable(current);
  const toHeld = (row: OfflinePosition | OnlinePosition) => ({ row, counter: row.counter });
  const held = editable.positions.map(toHeld);
  const paid = toEditable(readReceipt(draft));
  const sold = paid.positions.map(toHeld);
  const soldIds = sold.map(({ row }) => row.id);
  const isSameRow = (row: OpenRow, other: OpenRow) => row.id === other.id;
  // Goods that were taken out of the receipt may have been scanned once more, in another row.
  for (const isSame of [isSameRow, haveSameGoods]) {
    for (const one of held) {
      for (const other of sold.filter(({ row }) => isSame(one.row, row))) {
        const { counter } = one;
        one.counter = restOf(counter, other.counter);
        other.counter = restOf(other.counter, counter);
      }
    }
  }
  const positions = held.flatMap(({ row, counter }) => {
    if (counter.quantity.lte(0)) return [];
    // An open window is known by its row: this one isn't what was sold.
    const rest = withFields(row, { id: soldIds.includes(row.id) ? appRandomUUID() : row.id, counter });
    if (counter.quantity.eq(row.quantity)) return rest;
    const isSold = rest.kind === 'OfflinePosition' && rest.isSoldPrice;
    return isSold ? withPartOfDiscount(rest, row.quantity) : withoutFixedDiscount(rest);
  });
  if (positions.length === 0) return undefined;
  const isOrderSold = orderOf(paid) !== undefined && orderOf(paid) === orderOf(editable);
  // It is another receipt: what was given for the kept one isn't for this.
  const fields = { id: appRandomUUID(), positions, bonusToSpend: undefined, ...(isOrderSold && WITHOUT_ORDER) };
  return withoutFixedDiscount(withFields(editable, fields as Partial<typeof editable>));
}

/** What a kept receipt holds, and the open one no longer. */
export const takenOutSince = (current: OpenReceipt, draft: string) =>
  addedSince(readReceipt(draft), writeReceipt(current));

/** Whether the open receipt has the goods of a kept one and no others: the cashier has scanned them anew. */
export function isCopyShown({ getState }: Current, draft: string): boolean {
  const current = getState();
  if (current.kind === 'FinalReceipt' || current.isDemand !== readReceipt(draft).isDemand) return false;
  return !addedSince(current, draft) && !takenOutSince(current, draft);
}

/** What has come onto a kept receipt since, where that is in the cashier's hands. */
function addedTo({ getState }: Current, draft: string): Added {
  const current = getState();
  return current.kind !== 'FinalReceipt' && isShown({ getState }, draft) ? addedSince(current, draft) : undefined;
}

/** The paid goods leave the receipt, and the next receipt begins with what was added. */
export async function beginNext(operations: ReceiptOperations, added: Added): Promise<void> {
  await operations.reset(true);
  if (added) await operations.loadDeferredReceipt(added);
}

/** A kept receipt leaves the cashier's hands, where it is in them; what else is on it stays, for the next customer. */
export async function letGo(receipt: Current, draft: string, operations: ReceiptOperations): Promise<void> {
  const added = addedTo(receipt, draft);
  if (!added?.isDemand) return beginNext(operations, added);
  const { counterparty } = readReceipt(draft);
  const agreed = { description: undefined, ...(added.kind === 'OfflineReceipt' && { discount: ZeroDiscount }) };
  await beginNext(operations, withFields(added, agreed as Partial<typeof added>));
  // The next customer may have shown a card since.
  if (counterparty && counterparty.id === added.counterparty?.id) await operations.selectCounterparty();
}
