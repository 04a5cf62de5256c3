/*
 * Leads a repayment from the sum to its result. The local step chooses between the form, the
 * checkout and the mixed payment, and every way of paying ends in pay, which dispatches repayDebt.
 * From then on the store speaks: loading covers the step, success replaces the whole window, and a
 * failure is shown above the form. The store outlives this window, so the last result is reset
 * when it opens.
 */
import { yupResolver } from '@hookform/resolvers/yup';
import { useLayoutEffect, useMemo, useState } from 'react';
import { useForm } from 'react-hook-form';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import {
  createDebtPaymentFormSchema,
  type DebtPaymentRequest,
  debtPaymentSelectors,
  debtPaymentTxt,
  repayDebt,
  resetDebtPayment,
} from '#payments/debt/index.ts';
import { useQuestionShown } from '#shared/page/meant-presses.ts';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Button, Modal, Notification } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';
import { DebtPaymentCheckout } from './DebtPaymentCheckout.tsx';
import { DEBT_PAYMENT_FORM_ID, DebtPaymentForm, type DebtPaymentValues } from './DebtPaymentForm.tsx';
import { DebtPaymentLoading } from './DebtPaymentLoading.tsx';
import { DebtPaymentMixedPayment } from './DebtPaymentMixedPayment.tsx';
import { DebtPaymentSuccess } from './DebtPaymentSuccess.tsx';

export type DebtPaymentModalProps = {
  ac: DebtPaymentRequest['ac'];
  /** Both debts in kopecks: what he owes for certain, and what he may owe. */
  counterparty: { readonly id: string; readonly name: string; readonly debt: number; readonly mostDebt?: number };
  /** Another till may have taken money since this was told. */
  isOutdated?: boolean;
  /** What he has given for it before, in kopecks, when a card didn't pay the rest. */
  findCashTaken?: () => Promise<number>;
  /** False: a card pays at a terminal of its own, as in a sale. */
  hasTerminal?: boolean;
  onClose: () => void;
  onNewSale: () => void;
};

/** A buyer pays off what he owes, or a part of it. */
export function DebtPaymentModal(props: DebtPaymentModalProps) {
  const { ac, counterparty, isOutdated, findCashTaken, hasTerminal = true, onClose, onNewSale } = props;
  // Without a mostDebt the debt is certain, and the two are equal.
  const { id: counterpartyId, name, debt, mostDebt = debt } = counterparty;
  const dispatch = useAppDispatch();
  const isLoading = useAppSelector(debtPaymentSelectors.isDebtPaymentLoading);
  const isSuccess = useAppSelector(debtPaymentSelectors.isDebtPaymentSuccess);
  const paidAmount = useAppSelector(debtPaymentSelectors.debtPaymentLastPaidAmount);
  const failure = useAppSelector(debtPaymentSelectors.debtPaymentError);
  // While it is 'mixed' the checkout stays mounted under the second window, so going back finds
  // the cash that was typed there.
  const [step, setStep] = useState<'form' | 'checkout' | 'mixed'>('form');
  // Kept here because the form is unmounted during the checkout and the loading; a failed
  // repayment would otherwise lose the comment.
  const [comment, setComment] = useState('');
  // The success window needs it, and the store is asked only for the paid amount.
  const [change, setChange] = useState(0);
  const [taken, setTaken] = useState(0);
  // The limit is what he may owe, not what he owes for certain: with a debt of 0 and a mostDebt of
  // 71 600, 716 rubles pass and 717 don't.
  const resolver = useMemo(() => yupResolver(createDebtPaymentFormSchema({ debtAmount: mostDebt })), [mostDebt]);
  // What he owes may turn out to be less while the window opens; a typed sum stays.
  const form = useForm<DebtPaymentValues>({
    values: { amount: debt },
    resetOptions: { keepDirtyValues: true },
    resolver,
  });
  // Watching renders the window again at each change, which keeps the rest under the field up to
  // date.
  const amount = form.watch('amount');
  const isDebtPaymentCheckoutEnabled = useFeatureFlag('debtPaymentCheckout');

  // Of the repayment before.
  useLayoutEffect(() => void dispatch(resetDebtPayment()), [dispatch]);
  // Loading counts as a question of its own. Outside the form Enter is named as heard at once, so
  // a quick cashier can type the cash and press it without a pause.
  useQuestionShown({ step: isLoading || step, heardAtOnce: step === 'form' ? undefined : 'Enter' });

  // The two sums make up the debt that is paid, not the money on the table: 500 rubles given for
  // 400 come as 40 000, 0 and 10 000 to give back. The order, cash first, is also that of the
  // mixed payment's onPay, which passes no change.
  const pay = (cashAmount: number, nonCashAmount: number, toGiveBack = 0) => {
    setChange(toGiveBack);
    // Where it begins anew if nothing comes of it.
    setStep('form');
    // Cash taken earlier is included: with 40 000 taken of 100 000, cashAmount is still 100 000.
    void dispatch(repayDebt({ ac, amount, comment, counterpartyId, cashAmount, nonCashAmount, change: toGiveBack }));
  };
  // The body runs only once the schema has accepted the amount; otherwise the error goes to the
  // field.
  const submit = form.handleSubmit(async () => {
    // With the checkout switched off there is nothing to choose: all of it is cash, without
    // change.
    if (!isDebtPaymentCheckoutEnabled) return pay(amount, 0);
    // Awaited before the step changes, because the checkout fills in its cash field once, on
    // mounting. No function means that nothing was taken.
    setTaken((await findCashTaken?.()) ?? 0);
    setStep('checkout');
  });

  // Stands after all the hooks, since React needs the same hooks in each render.
  if (isSuccess) {
    return (
      <DebtPaymentSuccess open paidAmount={paidAmount} changeAmount={change} onClose={onClose} onNewSale={onNewSale} />
    );
  }
  // Loading hides the form although pay has already set the step back to it; when a failure ends
  // the loading, the form appears with the reason.
  const isForm = !isLoading && step === 'form';
  return (
    <>
      <Modal
        open
        title={debtPaymentTxt(isLoading || isForm ? 'title' : 'checkout-title')}
        dataTestId="debt-payment"
        onClose={isForm ? onClose : () => setStep('form')}
        options={{
          // What has begun is not left.
          closable: isLoading ? false : isForm || undefined,
          actionButton: isForm ? null : undefined,
          autoFocusable: true,
          footer: isForm ? undefined : null,
          cancelButton: null,
          okButton: (
            <Button
              type="submit"
              form={DEBT_PAYMENT_FORM_ID}
              fullWidth
              size="medium"
              view="primary"
              tabIndex={3}
              testId="debt-payment-submit"
            >
              {debtPaymentTxt(isDebtPaymentCheckoutEnabled ? 'go-to-payment-button' : 'pay-to-casch-button')}
            </Button>
          ),
        }}
      >
        {isLoading && <DebtPaymentLoading />}
        {isForm && failure && (
          <Notification type="warning" dataTestId="debt-payment-error" className={styles.failure}>
            {failure}
          </Notification>
        )}
        {isForm && (
          <DebtPaymentForm
            buyerName={name}
            debtAmount={debt}
            mostDebt={mostDebt}
            isOutdated={isOutdated}
            amountValue={amount}
            comment={comment}
            onCommentChange={setComment}
            control={form.control}
            errors={form.formState.errors}
            clearErrors={form.clearErrors}
            onSubmit={submit}
          />
        )}
        {!isLoading && !isForm && (
          <DebtPaymentCheckout
            amount={amount}
            taken={taken}
            hasTerminal={hasTerminal}
            onPayCash={(toGiveBack) => pay(amount, 0, toGiveBack)}
            onPayCard={() => pay(0, amount)}
            onMixed={() => setStep('mixed')}
          />
        )}
      </Modal>
      {!isLoading && step === 'mixed' && (
        <DebtPaymentMixedPayment amount={amount} taken={taken} onPay={pay} onClose={() => setStep('checkout')} />
      )}
    </>
  );
}
