import type { ReceiptPosition } from '#receipt/positions.ts';
import { setSelectedPosition } from '#screens/sale/receipt-body/selection.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { editedCounter } from './edited-counter.ts';
import type { OpenWindow } from './open-window.ts';
import type { createReceiptEdits } from './receipt-edits.ts';
import type { ReceiptStore } from './receipt-store.ts';

const hasCode =
  (mark: string) =>
  ({ counter }: Pick<ReceiptPosition, 'counter'>) =>
    counter.marks.some(({ value }) => value === mark);

type Edits = Pick<ReturnType<typeof createReceiptEdits>, 'update' | 'remove'>;

/** Leads the cashier to the rows of the receipt, and takes them or single packs out. */
export function createRowsByCode(
  receipt: Pick<ReceiptStore, 'getState'>,
  { update, remove: removeWhole }: Edits,
  show: (open: OpenWindow) => void,
) {
  /** Leads the keys to a row of the receipt. */
  function showRow(rowId: string) {
    const { positions } = receipt.getState();
    const index = positions.findIndex(({ id }) => id === rowId);
    // The newest row stands on top.
    if (index >= 0) setSelectedPosition(positions.length - 1 - index);
  }

  /** Opens a row that comes back, to put its price right. */
  const showPrice = (positionId: string) =>
    show({ kind: 'position', id: appRandomUUID(), positionId, isPriceMeant: true });

  /** Shows which pack of the receipt has this code: the only one of its row, or the one among several. A keg can be changed. */
  function showCode(mark: string) {
    const row = receipt.getState().positions.find(hasCode(mark));
    if (!row) return;
    const { markType, packagingType } = row.assortment;
    if (row.counter.marks.length > 1 || isOnTapBeer(markType, packagingType))
      show({ kind: 'position', id: appRandomUUID(), positionId: row.id, mark });
    else showRow(row.id);
  }

  /**
   * Takes a row out of the receipt. Of one with packs that may not be sold, or with the one that the cashier was led to
   * (`mark`), only these go: the others still lie before the customer.
   */
  async function remove(rowId: string, mark?: string) {
    const { isDemand, positions } = receipt.getState();
    const counter = positions.find(({ id }) => id === rowId)?.counter;
    const opened = (counter?.kind === 'Marks' ? counter.marks : [])
      .filter((own) => own.value === mark || (isDemand && own.chzCheckResult && refusesSale(own.chzCheckResult)))
      .map(({ value }) => value);
    if (opened.length === 0 || counter?.quantity.lte(opened.length)) await removeWhole(rowId);
    else await update(rowId, (now) => ({ counter: editedCounter(now.counter, { opened, codes: [] }) }));
  }

  /** Takes the pack with this code out of the receipt. */
  async function takeOut(mark: string) {
    const { id, counter } = receipt.getState().positions.find(hasCode(mark)) ?? {};
    if (!id || !counter) return;
    // Only the cashier knows how much of the weight is this piece's.
    if (counter.kind !== 'Marks' && counter.marks.length > 1) showCode(mark);
    else await remove(id, mark);
  }

  return { showRow, showPrice, showCode, remove, takeOut };
}
