import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { sumBy } from '#shared/format/decimal.ts';
import type { ReceiptHost } from './host.ts';
import { withFields } from './produce.ts';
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

/** The receipt with no more of its own discount than the store allows beside those on its rows, whatever has become of them. */
export function withinLimit({ ac }: Pick<ReceiptHost, 'ac'>, receipt: OfflineReceipt): OfflineReceipt {
  const { discount, subAmount } = receipt;
  const { maxPercent = 100 } = ac.remoteSettings.moneySettings?.discountSettings ?? {};
  if (discount.value.eq(0) || subAmount.lte(0)) return receipt;
  const percent = new Decimal(limitOnReceipt(receipt, maxPercent));
  const most = discount.type === 'ABSOLUTE' ? subAmount.times(percent).div(100).round(2, 0) : percent;
  if (discount.value.lte(most)) return receipt;
  return withFields(receipt, { discount: most.eq(0) ? ZeroDiscount : { type: discount.type, value: most } });
}
