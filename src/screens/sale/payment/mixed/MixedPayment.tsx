/*
 * Connects the window for splitting a sum to its model: the stores feed the form, and its input
 * goes back as events. Enter and the button both fire `model.pay`, so the checks are the same for
 * either.
 */
import { useUnit } from 'effector-react';
import { useEffect } from 'react';
import { $cardTaken, $cashTaken, $requiredSum, $wayToRepeat } from '#payments/model/payment.ts';
import { priceInText } from '#shared/format/price.ts';
import { Notification, Text } from '#ui-kit/index.ts';
import { Modal } from '#ui-kit/legacy/dialogs/index.ts';
import { demandTxt } from '../../texts/demand-txt.ts';
import styles from './MixedPaymentForm.module.css';
import { MixedPaymentForm } from './MixedPaymentForm.tsx';
import * as model from './model.ts';
import { MIXED_PAYMENT_ID, useEnterToPay } from './use-enter-to-pay.ts';

/** The split of a sum into cash and card. */
export function MixedPayment({ isDemand, onClose }: { isDemand: boolean; onClose: () => void }) {
  // What remains in `state` is spread into the form, so these keys have to match its props.
  const { sum, taken, ...state } = useUnit({
    sum: $requiredSum,
    taken: $cashTaken,
    remaining: model.$remaining,
    change: model.$change,
    cash: model.$cash,
    noncash: model.$noncash,
    error: model.$error,
  });
  // When a split is repeated, the card's earlier part is entered as if typed, and the model fills
  // in the cash: 80000 of 100000 leaves 20000. Leaving clears the model, whose stores would
  // otherwise keep the sums for the next opening.
  useEffect(() => {
    if ($wayToRepeat.getState() === 'mixed') model.noncashInputChanged($cardTaken.getState());
    return () => model.unmount();
  }, []);
  // Listens on the document, so Enter works outside the fields too.
  useEnterToPay(model.pay);
  return (
    <Modal
      id={MIXED_PAYMENT_ID}
      title={demandTxt(isDemand ? 'mixed-payment.title-demand' : 'mixed-payment.return-title')}
      subheader={
        <Text dataTestId="total-pay">
          {demandTxt(isDemand ? 'mixed-payment.to-pay-label' : 'mixed-payment.return-label')} {priceInText(sum)}
        </Text>
      }
      isMoneyOut={!isDemand}
      closeButton
      closeButtonIcon="payment-modal-back"
      onClose={onClose}
    >
      {isDemand && taken > 0 && (
        <Notification type="warning" className={styles.taken}>
          {demandTxt('mixed-payment.cash-taken', { sum: priceInText(taken) })}
        </Notification>
      )}
      <MixedPaymentForm
        {...state}
        isDemand={isDemand}
        onCashChange={model.cashInputChanged}
        onNoncashChange={model.noncashInputChanged}
        onSubmit={model.pay}
      />
    </Modal>
  );
}
