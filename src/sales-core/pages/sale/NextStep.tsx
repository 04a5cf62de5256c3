/*
 * Draws what stands beside the receipt while no payment is shown: key hints, the last payment, the
 * totals, and the buttons for discount and payment. It keeps no state of its own; sums are worked
 * out again from the receipt at each render, and clicks go back to the owner through callbacks.
 * Two tables supply the wording: one follows the direction of the receipt, the other that of a
 * payment left over from an earlier one. A separate block with ways out appears while a payment is
 * being opened.
 */
import { LastPaid } from '#payments/content/index.ts';
import type { UnfinishedPayment } from '#payments/model/contract.ts';
import { paymentTxt } from '#payments/texts.ts';
import { type Receipt, returnedSaleOf } from '#receipt/receipts.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button, Notification, Text } from '#ui-kit/index.ts';
import { serviceWait } from '../../desk/service-wait.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import styles from './SalePage.module.css';

/**
 * Pairs of a key's caption and the key of its text. The text key is also React's list key, so no
 * two rows may share one. The pairs are only shown: a caption changed here rebinds nothing.
 */
const KEYS = [
  ['F2', 'keys.search'],
  ['↑ ↓ Enter', 'keys.choose'],
  ['→ ←', 'keys.receipt'],
  ['→ Enter', 'keys.edit'],
  ['→ Delete', 'keys.remove'],
  ['F6', 'keys.receipt-menu'],
  ['Ctrl+Q', 'keys.menu'],
] as const;

/** The way out of a return that has not begun. */
const RETURN_KEYS = [['Escape', 'receipt.to-sale'], ...KEYS] as const;

/**
 * Both directions need the same four fields, because NextStep picks one entry and reads it without
 * checking. The const assertion keeps the text keys literal, so the compiler can check them.
 */
const WORDS = {
  sale: { total: 'totals.to-pay', pay: 'next.pay', finish: 'next.finish', unfinished: 'next.unfinished' },
  return: {
    total: 'totals.to-return',
    pay: 'next.return',
    finish: 'next.finish-return',
    unfinished: 'next.unfinished-return',
  },
} as const;

/** Of a payment that isn't the receipt's own. */
const EARLIER = {
  sale: { finish: 'next.finish-earlier', unfinished: 'next.earlier' },
  return: { finish: 'next.finish-earlier-return', unfinished: 'next.earlier-return' },
} as const;

/**
 * Everything that can change comes from the owner, who must also decide what a click means in the
 * present state.
 */
type Props = {
  receipt: Receipt;
  /**
   * Shows the ways out of the wait and turns the pay button to its loading look.
   */
  isOpening: boolean;
  /** It has no end yet: nothing else is paid before. */
  unfinished?: UnfinishedPayment;
  /** That payment is the receipt's own; else it was left by an earlier one. */
  isHeld: boolean;
  /**
   * Also called for a receipt marked with aria-disabled only, as that leaves the button clickable;
   * the owner then tells why there is no discount.
   */
  onDiscount: () => void;
  /**
   * One callback for two cases: a new payment, or going on with the unfinished one.
   */
  onPay: () => void;
  onCallOff: () => void;
};

type WayOutProps = { keyName: string; testId: string; onClick: () => void; children: string };

/**
 * The key name is both shown and announced through aria-keyshortcuts, but no key is listened for
 * here. The rest of the props, testId and onClick, pass on to the button.
 */
const WayOut = ({ keyName, children, ...button }: WayOutProps) => (
  <Button view="secondary" size="medium" fullWidth aria-keyshortcuts={keyName} {...button}>
    {children}
    <kbd>{keyName}</kbd>
  </Button>
);

/** Appears only when the payment takes a while to open. */
function OpeningWait({ onCallOff }: Pick<Props, 'onCallOff'>) {
  // While the store holds no such function, calling off is the one way out offered; once it does,
  // the F9 button appears and calls it.
  const leave = useSelector(serviceWait, (wait) => wait.leave);
  return (
    <div className={styles.wait} data-test="opening-wait">
      {leave && (
        <>
          <Text variant="body-s">{salePageTxt('next.asking')}</Text>
          <WayOut keyName="F9" testId="pay-without-service" onClick={leave}>
            {salePageTxt('next.without-service')}
          </WayOut>
        </>
      )}
      <WayOut keyName="Escape" testId="opening-call-off" onClick={onCallOff}>
        {paymentTxt('payment.cancel')}
      </WayOut>
    </div>
  );
}

/** What to do with the receipt: a discount, then the payment. */
export function NextStep({ receipt, isOpening, unfinished, isHeld, onDiscount, onPay, onCallOff }: Props) {
  const words = WORDS[receipt.isDemand ? 'sale' : 'return'];
  // With a return on the screen and an earlier sale unfinished, isHeld is false and isReturn is
  // false, so this takes the earlier sale's words while the total keeps the return's. With nothing
  // unfinished the choice has no effect, since both places that read it check for that first.
  const left = isHeld ? words : EARLIER[unfinished?.isReturn ? 'return' : 'sale'];
  // For goods of 1000.00 sold at 900.00, sum is 100000, amount 90000 and discount 10000. A
  // prepayment of 30000 then leaves 60000 as the total shown.
  const amount = toKopecks(receipt.amount());
  const sum = toKopecks(receipt.subAmount);
  const discount = sum - amount;
  // Other kinds of receipt count as zero, which hides the line and leaves the total equal to the
  // amount. The data-long mark goes by the amount before this is taken off.
  const prepaid = receipt.kind === 'OfflineReceipt' ? toKopecks(receipt.prepaidSum.total) : 0;
  // Without goods the discount is disabled, and so is payment, unless an unfinished one waits:
  // that must stay within reach even from an empty receipt.
  const isEmpty = receipt.positions.length === 0;
  return (
    <>
      <dl className={styles.keys}>
        {(isEmpty && !receipt.isDemand ? RETURN_KEYS : KEYS).map(([key, text]) => (
          <div key={text}>
            <dt>
              <kbd>{key}</kbd>
            </dt>
            <dd>{salePageTxt(text)}</dd>
          </div>
        ))}
      </dl>
      <LastPaid />
      {isOpening && <OpeningWait onCallOff={onCallOff} />}
      <div className={styles.totals}>
        {unfinished && (
          <Notification type="warning" dataTestId="unfinished-notice">
            <span>
              {!isHeld && unfinished.about && <strong>{unfinished.about}. </strong>}
              {salePageTxt(left.unfinished)}
            </span>
          </Notification>
        )}
        {discount > 0 && (
          <div className={styles.line}>
            <span>{salePageTxt('totals.sum')}</span>
            <span>{priceInText(sum)}</span>
          </div>
        )}
        <button
          type="button"
          className={styles.discount}
          data-test="receipt-discount"
          data-log-id="receipt-discount"
          aria-keyshortcuts="F4"
          disabled={isEmpty || isHeld}
          aria-disabled={receipt.kind !== 'OfflineReceipt' || returnedSaleOf(receipt) !== undefined || undefined}
          onClick={onDiscount}
        >
          <span>{salePageTxt(receipt.kind === 'OnlineReceipt' ? 'next.discount-later' : 'next.discount')}</span>
          {discount > 0 && <span data-test="receipt-discount-sum">-{priceInText(discount)}</span>}
          <kbd>F4</kbd>
        </button>
        {prepaid > 0 && (
          <div className={styles.line}>
            <span>{salePageTxt('totals.prepaid')}</span>
            <span>-{priceInText(prepaid)}</span>
          </div>
        )}
        <Text variant="body-s" className={styles.secondary}>
          {/* What the service takes off for the buyer is known when he pays. */}
          {salePageTxt(receipt.kind === 'OnlineReceipt' && receipt.isDemand ? 'totals.before-discounts' : words.total)}
        </Text>
        <output className={styles.total} data-long={amount >= 1_000_000_00 || undefined} data-test="receipt-total">
          {priceInText(amount - prepaid)}
        </output>
        <Button
          size="big"
          fullWidth
          testId="pay-button"
          aria-keyshortcuts="Control+Enter"
          disabled={isEmpty && !unfinished}
          loading={isOpening}
          onClick={onPay}
        >
          {salePageTxt(unfinished ? left.finish : words.pay)}
          <kbd>Ctrl+Enter</kbd>
        </Button>
      </div>
    </>
  );
}
