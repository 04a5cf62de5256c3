import type { Decimal } from '#shared/domain/decimal.ts';
import { sumBy } from '#shared/format/decimal.ts';
import type { OfflineReceipt, Receipt } from './receipts.ts';

/** The percent that one discount may take where others have made `after` of `before`: all together keep to the limit. */
function restOf(limit: number, before: Decimal, after: Decimal): number {
  if (after.lte(0)) return limit;
  const left = before
    .times(100 - limit)
    .div(after)
    .times(-1)
    .plus(100);
  return Math.max(0, left.round(2, 0).toNumber());
}

/** What the store's limit, in percent, leaves for the discount on the whole receipt, beside those on its rows. */
export const limitOnReceipt = ({ positions, subAmount }: OfflineReceipt, limit: number): number =>
  restOf(
    limit,
    sumBy(positions, (row) => row.subAmount),
    subAmount,
  );

/** What it leaves for the discount on a row, beside that on the whole receipt. */
export const limitOnRow = (receipt: Receipt, limit: number): number =>
  receipt.kind === 'OfflineReceipt' ? restOf(limit, receipt.subAmount, receipt.amount()) : limit;
