import { priceInText } from '#shared/format/price.ts';
import { Button, Text } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';
import { Section } from './Section.tsx';

type Props = {
  showAdditionalNonCashPayment: boolean;
  showKaspiPrepaymentWarning?: boolean;
  /** The terminal shows a code of its own, which isn't the service's. */
  takesKaspiQr?: boolean;
  /** True disables both buttons: a card can't pay this receipt. */
  isNonCashMethodEnabled: boolean;
  /** The other terminal can give back its part all the same, and the customer gets this in cash. */
  cashBeside?: number;
  /** A terminal that the register doesn't know may have charged the card already. */
  isMaybeCharged?: boolean;
  /** Absent without a payment terminal. */
  onPayNonCash?: () => void;
  onPayAdditionalNonCash: () => void;
};

export function NonCash(props: Props) {
  const { showKaspiPrepaymentWarning = false, isNonCashMethodEnabled, cashBeside } = props;
  const { onPayNonCash, onPayAdditionalNonCash } = props;
  return (
    <Section type="NonCash" title={paymentTxt('non-cash.payment-method-title')}>
      {onPayNonCash && (
        <Button
          fullWidth
          view="secondary"
          testId="pay-card"
          tabIndex={30}
          disabled={isNonCashMethodEnabled}
          onClick={onPayNonCash}
        >
          {paymentTxt('non-cash.card-button')}
        </Button>
      )}
      {props.takesKaspiQr && (
        <Text variant="caption-s" className={styles.hint}>
          {paymentTxt('non-cash.kaspi-qr')}
        </Text>
      )}
      {showKaspiPrepaymentWarning && <Text variant="caption-s">{paymentTxt('kaspi-prepayment-qr-warning')}</Text>}
      {props.showAdditionalNonCashPayment && (
        <Button
          fullWidth
          view={props.isMaybeCharged ? 'primary' : 'secondary'}
          testId="pay-additional-noncash"
          tabIndex={props.isMaybeCharged ? 25 : 35}
          disabled={isNonCashMethodEnabled && !cashBeside}
          onClick={onPayAdditionalNonCash}
        >
          {paymentTxt('non-cash.non-cash-payment-button')}
        </Button>
      )}
      {cashBeside && (
        <Text variant="caption-s" className={styles.hint}>
          {paymentTxt('non-cash.cash-beside', { cash: priceInText(cashBeside) })}
        </Text>
      )}
    </Section>
  );
}
