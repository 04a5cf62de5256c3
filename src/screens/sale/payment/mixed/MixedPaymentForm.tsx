/*
 * Draws the two fields of a split payment, what is still to pay, the change, an error and the
 * button. It keeps no sums of its own: each input is reported upwards and comes back through the
 * props, often with the other field altered too.
 */
import { priceInText } from '#shared/format/price.ts';
import { InputGroup, NumberInput, Text } from '#ui-kit/index.ts';
import { ModalSubmitButton } from '#ui-kit/legacy/dialogs/index.ts';
import { validateCash } from '#ui-kit/number-input/validators.ts';
import { demandTxt } from '../../texts/demand-txt.ts';
import styles from './MixedPaymentForm.module.css';

/**
 * `useEnterToPay` compares the id of the focused button with this one; Enter on a button with
 * another id is left to that button.
 */
export const SUBMIT_ID = 'submit-mixed';

type Props = {
  /** All sums in whole kopecks. */
  remaining: number;
  /**
   * Below zero while something is still to pay, and shown only above it. For 90000 of 100000 the
   * model gives a change of -10000 and a remainder of 10000.
   */
  change: number;
  /**
   * May be a number that nobody typed, as the model fills this part from the other.
   */
  cash: number;
  noncash: number;
  /**
   * `null` means no error and leaves the alert out.
   */
  error: string | null;
  /** A sale, else a return. */
  isDemand: boolean;
  onCashChange: (cash: number) => void;
  onNoncashChange: (noncash: number) => void;
  onSubmit: () => void;
};

/** One sum in two parts. */
export function MixedPaymentForm(props: Props) {
  const { remaining, change, cash, noncash, error, isDemand, onCashChange, onNoncashChange, onSubmit } = props;
  // Shared so that both fields check and show sums alike. `as const` keeps `large` a literal type,
  // which a plain object would widen to `string`.
  const common = { inputSize: 'large', emptyZero: true, placeholder: '0', validate: validateCash } as const;
  return (
    <div className={styles.form}>
      <Text variant="header3">
        {demandTxt('mixed-payment.remaining-amount-to-pay')} {priceInText(remaining)}
      </Text>
      <InputGroup
        name="mixed-cash"
        label={demandTxt('mixed-payment.cash-label')}
        InputComponent={({ id }) => (
          <NumberInput.Price
            {...common}
            id={id}
            autoFocus
            tabIndex={1}
            dataTestId="pay-mixed-cash"
            value={cash}
            onChange={onCashChange}
          />
        )}
      />
      <InputGroup
        name="mixed-noncash"
        label={demandTxt('mixed-payment.noncash-label')}
        InputComponent={({ id }) => (
          <NumberInput.Price
            {...common}
            id={id}
            tabIndex={2}
            dataTestId="pay-mixed-noncash"
            value={noncash}
            onChange={onNoncashChange}
          />
        )}
      />
      {error !== null && (
        <Text role="alert" className={styles.error}>
          {error}
        </Text>
      )}
      {change > 0 && (
        <Text variant="header3">
          {demandTxt('mixed-payment.change-label')} {priceInText(change)}
        </Text>
      )}
      <ModalSubmitButton id={SUBMIT_ID} tabIndex={3} onClick={onSubmit}>
        {demandTxt(isDemand ? 'mixed-payment.pay-button' : 'mixed-payment.make-refund-button')}
      </ModalSubmitButton>
    </div>
  );
}
