/*
 * Draws the first step of a repayment: who owes, how much, the sum that he brings and a comment.
 * The state lives with the parent: the amount in its react-hook-form control, the comment in a
 * plain state of its own. So the typed values survive when this component leaves the screen and
 * comes back.
 */
import { type Control, Controller, type FieldErrors } from 'react-hook-form';
import { debtPaymentTxt } from '#payments/debt/index.ts';
import { priceInText } from '#shared/format/price.ts';
import { Flex, Input, InputGroup, Notification, NumberInput, Text } from '#ui-kit/index.ts';
import styles from './DebtPayment.module.css';

/**
 * Ties the submit button to this form by its id, because the parent renders that button in the
 * window's footer, outside the form element.
 */
export const DEBT_PAYMENT_FORM_ID = 'debt-payment';

/**
 * In kopecks, though the cashier types rubles: 400 typed is 40 000 here.
 */
export type DebtPaymentValues = { amount: number };

type Props = {
  buyerName: string;
  /** In kopecks, like the next. */
  debtAmount: number;
  /**
   * The most that he may owe. It equals debtAmount when there is no doubt.
   */
  mostDebt: number;
  isOutdated?: boolean;
  /**
   * The watched value of the same field that control drives; it serves to count the rest.
   */
  amountValue: number;
  comment: string;
  onCommentChange: (comment: string) => void;
  control: Control<DebtPaymentValues>;
  errors: FieldErrors<DebtPaymentValues>;
  clearErrors: (name: 'amount') => void;
  onSubmit: () => unknown;
};

/** How much the buyer brings of what he owes: all of it, until something else is typed. */
export function DebtPaymentForm(props: Props) {
  const { buyerName, debtAmount, mostDebt, amountValue, comment, onCommentChange, control, errors, clearErrors } =
    props;
  // 100 000 owed and 40 000 typed leave 60 000. A sum above the debt shows zero and not a negative
  // rest, until the submission refuses it.
  const rest = Math.max(0, debtAmount - amountValue);
  // With a debt of 0 and a possible 71 600 the warning names 716,00, and the rest isn't shown, as
  // it would be counted from an uncertain debt. This warning also wins over the one about an
  // outdated debt.
  const isUnclear = mostDebt > debtAmount;
  return (
    <form
      id={DEBT_PAYMENT_FORM_ID}
      className={styles.column}
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and reload the page.
        event.preventDefault();
        props.onSubmit();
      }}
    >
      <div>
        <Text as="div" variant="header3" className={styles.name} dataTestId="debt-payment-buyer">
          {buyerName}
        </Text>
        <Text dataTestId="debt-payment-debt">
          {debtPaymentTxt('debt-label')} {priceInText(debtAmount)}
        </Text>
        {(isUnclear || props.isOutdated) && (
          <Notification type="warning" dataTestId="debt-payment-unclear" className={styles.unclear}>
            {debtPaymentTxt(isUnclear ? 'debt-unclear' : 'debt-outdated', { sum: priceInText(mostDebt) })}
          </Notification>
        )}
      </div>
      <Flex direction="column" gap={4}>
        <InputGroup
          name="amount"
          label={debtPaymentTxt('amount-label')}
          InputComponent={({ id }) => (
            <Controller
              control={control}
              name="amount"
              render={({ field }) => (
                <NumberInput.Price
                  ref={field.ref}
                  id={id}
                  inputSize="large"
                  autoFocus
                  tabIndex={1}
                  value={field.value}
                  isError={errors.amount !== undefined}
                  dataTestId="debt-payment-amount"
                  onChange={(amount) => {
                    field.onChange(amount);
                    // Drops the message of the last submission, which stands where the rest is
                    // shown.
                    clearErrors('amount');
                  }}
                />
              )}
            />
          )}
        />
        {errors.amount ? (
          <Text role="alert" variant="body-s" className={styles.error}>
            {errors.amount.message}
          </Text>
        ) : (
          !isUnclear && (
            <Text variant="body-s" dataTestId="debt-payment-rest">
              {debtPaymentTxt('rest-label')} {priceInText(rest)}
            </Text>
          )
        )}
      </Flex>
      <InputGroup
        name="comment"
        label={debtPaymentTxt('comment-label')}
        InputComponent={({ id }) => (
          <Input
            id={id}
            inputSize="large"
            tabIndex={2}
            maxLength={255}
            value={comment}
            dataTestId="debt-payment-comment"
            onChange={onCommentChange}
          />
        )}
      />
    </form>
  );
}
