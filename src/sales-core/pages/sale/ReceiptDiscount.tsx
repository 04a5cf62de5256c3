/*
 * Opens the discount dialog with the tightest ceiling that applies and hands the choice to the
 * desk. Sums go in as kopecks, percentages as plain numbers.
 */
import { limitOnReceipt } from '#receipt/discount-limit.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { DiscountSelectModal } from '#screens/sale/index.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { SaleContext } from '../../desk/receipt-store.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';

type Props = { desk: SaleDesk; receipt: OfflineReceipt; context: SaleContext; onClose: () => void };

/** The discount on the whole receipt, within what the store and the goods allow. */
export function ReceiptDiscount({ desk, receipt, context, onClose }: Props) {
  const { type, value } = receipt.discount;
  // The default applies when the setting is undefined: then the store sets no limit below 100
  // percent.
  const { maxPercent = 100 } = context.remoteSettings.moneySettings?.discountSettings ?? {};
  // Clearing takes this path too, as a discount of 0 percent. The window closes right after the
  // call.
  const select = (percentOrAmount: number, kind: 'PERCENT' | 'AMOUNT') => {
    desk.selectDiscount(percentOrAmount, kind);
    onClose();
  };
  const subAmount = toKopecks(receipt.subAmount);
  const ofGoods = receipt.maxDiscountPercent().round(2, 0).toNumber();
  // The stricter limit wins: with 30 from the receipt and 12.5 from the goods the ceiling is 12.5.
  // If maxPercent is 30 and the sum is above zero, the dialog is also told that the goods are what
  // limits it.
  const maxDiscount = Math.min(limitOnReceipt(receipt, maxPercent), ofGoods);
  return (
    <DiscountSelectModal
      requiredSum={subAmount}
      subAmount={subAmount}
      maxDiscount={maxDiscount}
      isLimitedByGoods={subAmount > 0 && maxDiscount < maxPercent}
      initialDiscount={
        type === 'ABSOLUTE' ? { type: 'AMOUNT', value: toKopecks(value) } : { type: 'PERCENT', value: value.toNumber() }
      }
      onClose={onClose}
      onClearDiscount={() => select(0, 'PERCENT')}
      onSelectDiscount={select}
    />
  );
}
