/*
 * Asks how a debt is paid: in cash right here, by card, or by both. Only cash is checked in this
 * step, since the sum on the table may fall short or call for change; card and mixed payments go
 * straight to the parent's callbacks. Sums are in kopecks.
 */
import { useState } from 'react';
import { Cash } from '#payments/content/index.ts';
import { debtPaymentTxt } from '#payments/debt/index.ts';
import { cashObstacle } from '#payments/model/cash-obstacle.ts';
import { useChange } from '#payments/steps/index.ts';
import { paymentTxt } from '#payments/texts.ts';
import { priceInText } from '#shared/format/price.ts';
import { Button, Notification, Text } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';

type Props = {
  /** In kopecks. */
  amount: number;
  /** What he has given in cash before: it counts, and isn't typed again. */
  taken: number;
  hasTerminal: boolean;
  onPayCash: (change: number) => void;
  onPayCard: () => void;
  onMixed: () => void;
};

/** How the buyer pays: Enter takes the cash on the table. */
export function DebtPaymentCheckout({ amount, taken, hasTerminal, onPayCash, onPayCard, onMixed }: Props) {
  // What is still to be brought: of 100 000 with 40 000 taken, 60 000. It stops at zero if more
  // was taken than is owed now.
  const due = Math.max(amount - taken, 0);
  // Read on mounting only, so taken has to be known before this step is shown.
  const [cash, setCash] = useState(due);
  const [error, setError] = useState<string | null>(null);
  // Counts all the cash against the whole amount: 40 000 taken and 70 000 typed for 100 000 give
  // 10 000 back.
  const change = useChange(amount, taken + cash);
  const pay = () => {
    // Null means that the cash will do; otherwise the answer is shown as the error and nothing is
    // paid.
    const obstacle = cashObstacle(cash, due, error);
    setError(obstacle);
    if (obstacle === null) onPayCash(change);
  };
  return (
    <div className={styles.column}>
      <Text variant="header3" dataTestId="debt-payment-due">
        {paymentTxt('payment.to-pay')} {priceInText(amount)}
      </Text>
      {taken > 0 && (
        <Notification type="warning" dataTestId="debt-payment-cash-taken">
          {paymentTxt('payment.cash-taken', { sum: priceInText(taken) })}
        </Notification>
      )}
      <div className={styles.others}>
        <Button view="secondary" size="medium" fullWidth tabIndex={30} testId="debt-payment-card" onClick={onPayCard}>
          {hasTerminal ? debtPaymentTxt('card-button') : paymentTxt('non-cash.non-cash-payment-button')}
        </Button>
        <Button view="secondary" size="medium" fullWidth tabIndex={40} testId="debt-payment-mixed" onClick={onMixed}>
          {debtPaymentTxt('mixed-button')}
        </Button>
      </div>
      <Cash
        sum={due}
        taken={taken}
        isDemand
        cash={cash}
        change={change}
        error={error}
        onCashChange={(next) => {
          setCash(next);
          // The refusal belonged to the sum before. It is also handed to cashObstacle, so it
          // mustn't outlive that sum.
          setError(null);
        }}
        onPay={pay}
      />
    </div>
  );
}
