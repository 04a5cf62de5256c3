/*
 * Splits a repayment between cash and card. Typing either part recounts the other from the whole
 * amount, and both the form's submission and useEnterToPay lead to the same check before onPay is
 * called.
 */
import { useState } from 'react';
import { debtPaymentTxt } from '#payments/debt/index.ts';
import { useChange } from '#payments/steps/index.ts';
import { priceInText } from '#shared/format/price.ts';
import { Notification, Text } from '#ui-kit/index.ts';
import { Modal } from '#ui-kit/legacy/dialogs/index.ts';
import { MIXED_PAYMENT_ID, MixedPaymentForm, useEnterToPay } from '../../sale/payment/mixed/index.ts';
import { demandTxt } from '../../sale/texts/demand-txt.ts';
import styles from './DebtPayment.module.css';

type Props = {
  /** In kopecks, like what is handed on. */
  amount: number;
  /** The cash that he has given before. */
  taken?: number;
  onPay: (cash: number, noncash: number) => void;
  onClose: () => void;
};

/** A repayment in cash and by card; the part that is typed fills the other one. */
export function DebtPaymentMixedPayment({ amount, taken = 0, onPay, onClose }: Props) {
  // One state for all three, so that a new split and the removal of the old error come together.
  const [{ cash, noncash, error }, setParts] = useState({ cash: 0, noncash: 0, error: null as string | null });
  // Of 1000, typing 300 in cash leaves 700 for the card; typing 400 for the card then turns the
  // cash into 600. Too large a part leaves 0, not a negative sum.
  const rest = (part: number) => Math.max(0, amount - part);
  const pay = () => {
    // Both parts must be above zero and add up exactly. So 1000 and 0 is refused, being no
    // mixture, and 1500 and 0 as well; what was typed stays beside the error.
    if (cash > 0 && noncash > 0 && cash + noncash === amount) onPay(cash, noncash);
    else setParts({ cash, noncash, error: debtPaymentTxt('mixed-payment-error') });
  };
  useEnterToPay(pay);
  return (
    <Modal
      id={MIXED_PAYMENT_ID}
      title={demandTxt('mixed-payment.title-demand')}
      subheader={
        <Text className="total-pay" dataTestId="total-pay">
          {demandTxt('mixed-payment.to-pay-label')} {priceInText(amount)}
        </Text>
      }
      closeButton
      closeButtonIcon="payment-modal-back"
      onClose={onClose}
    >
      {taken > 0 && (
        <Notification type="warning" className={styles.taken}>
          {demandTxt('mixed-payment.cash-taken', { sum: priceInText(taken) })}
        </Notification>
      )}
      <MixedPaymentForm
        isDemand
        remaining={rest(cash + noncash)}
        change={useChange(amount, cash + noncash)}
        cash={cash}
        noncash={noncash}
        error={error}
        onCashChange={(typed) => setParts({ cash: typed, noncash: rest(typed), error: null })}
        onNoncashChange={(typed) => setParts({ cash: rest(typed), noncash: typed, error: null })}
        onSubmit={pay}
      />
    </Modal>
  );
}
