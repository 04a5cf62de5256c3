import type { MeasuredKeg } from '#marking/beer-kegs/keg-dao.ts';
import { baseQuantity } from '#receipt/base-quantity.ts';
import { kegOf } from '#receipt/counters.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { maxBig, sumBy } from '#shared/format/decimal.ts';
import type { Journal } from '../journal/journal.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import type { ReceiptStore } from './receipt-store.ts';

/**
 * Tells what its label says that a keg still holds, in litres, without the row that is being changed; nothing where nobody
 * knows. A real one holds a little more, and this register knows of its own beer alone.
 */
export const createKegGauge =
  (
    journal: Pick<Journal, 'soldFrom'>,
    deferred: Pick<DeferredReceiptManager, 'rowsBy'>,
    receipt: Pick<ReceiptStore, 'getState'>,
  ) =>
  async ({ id: kegId, markCode, volume }: MeasuredKeg, rowId?: string): Promise<Decimal | undefined> => {
    // Beer without a code may come from any keg.
    if (markCode === NO_CODE) return undefined;
    const sold = await journal.soldFrom(markCode, kegId);
    const { isDemand, positions } = receipt.getState();
    const own = (isDemand ? [...positions] : []).filter(
      ({ id, counter }) => id !== rowId && counter.marks.some(({ value }) => value === markCode),
    );
    const poured = [...own, ...deferred.rowsBy(markCode)].filter(
      ({ counter }) => (kegOf(counter)?.id ?? kegId) === kegId,
    );
    return maxBig(0, new Decimal(volume).minus(sold).minus(sumBy(poured, baseQuantity)));
  };
