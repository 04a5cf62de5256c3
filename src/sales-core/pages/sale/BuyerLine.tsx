/*
 * Shows who buys on the sale page, with a button to change him, and tells what the bonus points do
 * to the receipt. BuyerLine decides whether the points have a place at all, and pointsOf picks the
 * one phrase for them. The order of its checks matters, since the first that fits wins.
 */
import { hasBonus, isBonusBuyer, isWithoutPoints } from '#receipt/points.ts';
import { orderOf, type Receipt } from '#receipt/receipts.ts';
import { Button, Text } from '#ui-kit/index.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import styles from './BuyerLine.module.css';

/** What the points do to the receipt, as far as it is known. */
function pointsOf(receipt: Receipt): string {
  if (isWithoutPoints(receipt)) {
    if (orderOf(receipt)) return salePageTxt('buyer.order-without-points');
    // Points that were to be spent are named before any other reason, with their count.
    const { bonusToSpend: count } = receipt;
    if (count) return salePageTxt('buyer.spends-none', { count });
    // The service reckons with no discount of the cashier's, and the customer was promised this one.
    const isKeptByDiscount = isBonusBuyer(receipt) && receipt.discount.value.gt(0);
    return salePageTxt(isKeptByDiscount ? 'buyer.discount-or-points' : 'buyer.no-points');
  }
  if (!hasBonus(receipt)) return '';
  // This kind has only the wish to spend, so nothing is said of points to earn yet. The other
  // kinds below carry reckoned values.
  if (receipt.kind === 'OnlineReceipt') {
    return receipt.bonusToSpend ? salePageTxt('buyer.will-spend', { count: receipt.bonusToSpend }) : '';
  }
  const { bonusValueToSpend: spent, bonusValueToEarn: earned } = receipt;
  // Spending wins over earning: with 50 spent and 10 earned, only the 50 are shown. With both at
  // zero the text is empty.
  if (spent) return salePageTxt('buyer.spends', { count: spent });
  return earned ? salePageTxt('buyer.earns', { count: earned }) : '';
}

type Props = {
  receipt: Receipt;
  /** Whose card was scanned, until the service has told of him. */
  asked?: string;
  isLocked: boolean;
  onFind: () => void;
  onBonus: () => void;
};

/** Who buys. */
export function BuyerLine({ receipt, asked, isLocked, onFind, onBonus }: Props) {
  const { counterparty } = receipt;
  // F3 and F7 are only shown and announced here; this component listens for no keys.
  return (
    <div className={styles.line}>
      <button
        type="button"
        className={styles.buyer}
        data-test="buyer"
        data-log-id="buyer"
        aria-keyshortcuts="F3"
        disabled={isLocked}
        onClick={onFind}
      >
        <span className={styles.name}>{asked ?? counterparty?.name ?? salePageTxt('buyer.none')}</span>
        <kbd>F3</kbd>
      </button>
      {(isWithoutPoints(receipt) || isBonusBuyer(receipt)) && (
        <Text variant="body-s" className={styles.points} dataTestId="buyer-points">
          {pointsOf(receipt)}
        </Text>
      )}
      {isBonusBuyer(receipt) && (
        <Button view="secondary" testId="buyer-bonus" aria-keyshortcuts="F7" disabled={isLocked} onClick={onBonus}>
          {salePageTxt('buyer.points')} <kbd>F7</kbd>
        </Button>
      )}
    </div>
  );
}
