import { type FormEvent, type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Button, NumberInput, Text } from '#ui-kit/index.ts';
import { validateCash } from '#ui-kit/number-input/validators.ts';
import type { useCash } from '../steps/index.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';

export type CashRef = { focus(): void };

export type CashProps = Pick<ReturnType<typeof useCash>, 'cash' | 'change' | 'error'> & {
  ref?: Ref<CashRef>;
  onCashChange: (cash: number) => void;
  onPay: () => void;
  /** Absent where each payment has its fiscal receipt. */
  onPayNoneFiscal?: () => void;
  /** What is due, in kopecks, beside what was `taken` before: that counts, and isn't typed again. */
  sum: number;
  taken?: number;
  isDemand: boolean;
  /**
   * How a return goes back as it came: Enter does that, and cash alone is the other choice. Not for an application: it may
   * have its money back although nobody has heard of it.
   */
  back?: { ways: string; cash: number; isRecorded: boolean; isToApp: boolean; onReturn: () => void };
  /** The customer has just tried to pay in another way: the button says that this one is cash. */
  isOtherWay?: boolean;
  /** The last attempt has come to nothing: no change is due. */
  isUnpaid?: boolean;
  /** Why, or what to know before the sum is named. */
  advice?: string;
  /** He may have paid in that way already: its button stands out, not this one. */
  isSecond?: boolean;
  /** Another payment runs. */
  disabled?: boolean;
};

/** Says what Enter does: nothing goes to a card that only another terminal can reach. */
const backButton = ({ isRecorded, cash }: NonNullable<CashProps['back']>) =>
  !isRecorded ? 'back.button' : cash > 0 ? 'back.pay-out-button' : 'back.record-button';

/** The customer's money on the table: the exact sum stands there already, so that Enter pays it. */
export function Cash({
  ref,
  sum,
  taken = 0,
  isDemand,
  back,
  disabled,
  isOtherWay,
  isUnpaid,
  advice,
  isSecond,
  cash,
  change,
  error,
  ...actions
}: CashProps) {
  const { onCashChange, onPay, onPayNoneFiscal } = actions;
  const id = useUniqueId();
  const field = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const focus = () => {
    const target = field.current ?? button.current;
    target?.focus();
    field.current?.select();
  };
  useImperativeHandle(ref, () => ({ focus }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is typed next takes the place of a refused sum
  useEffect(() => {
    if (error !== null) focus();
  }, [error]);

  // Tab leads on to the other ways, for Enter pays from the field; but whoever has typed a sum means cash.
  const payIndex = isDemand && cash === sum ? -1 : 95;
  const payText = isOtherWay ? 'cash.pay-cash-button' : 'cash.pay-button';
  const backText = back && paymentTxt(backButton(back), { cash: priceInText(back.cash) });
  const obstacle = error ?? (isUnpaid ? paymentTxt('cash.unpaid') : null);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    (back?.onReturn ?? onPay)();
  };
  return (
    <form className={styles.cash} aria-label={paymentTxt('cash.heading')} inert={disabled} onSubmit={submit}>
      {isDemand && (
        <>
          <div className={styles.given}>
            <Text as="label" variant="body-s" htmlFor={id}>
              {taken > 0
                ? paymentTxt('cash.given-more-label', { sum: priceInText(taken) })
                : paymentTxt('cash.given-label')}
            </Text>
            <NumberInput.Price
              ref={field}
              id={id}
              inputSize="large"
              autoFocus
              value={cash}
              validate={validateCash}
              tabIndex={90}
              isError={error !== null}
              dataTestId="pay-cash-input"
              onChange={onCashChange}
            />
          </div>
          <output className={styles.change} data-test="pay-cash-change" data-error={obstacle !== null || undefined}>
            {obstacle ?? (
              <>
                <span>{paymentTxt('cash.change-label')}</span>
                <span>{priceInText(change)}</span>
              </>
            )}
          </output>
        </>
      )}
      {advice && (
        <div role="alert" className={styles.why} data-error={isUnpaid || undefined} data-test="payment-advice">
          {advice}
        </div>
      )}
      {back && <Text variant="body-s">{paymentTxt('back.ways', { ways: back.ways })}</Text>}
      {back && !back.isToApp && back.cash !== sum && (
        <Button view="secondary" fullWidth testId="pay-cash" tabIndex={82} onClick={onPay}>
          {paymentTxt('cash.return-all-button')}
        </Button>
      )}
      {onPayNoneFiscal && (
        <Button view="secondary" fullWidth testId="pay-cash-non-fiscal" tabIndex={85} onClick={onPayNoneFiscal}>
          {paymentTxt('cash.non-fiscal-button')}
        </Button>
      )}
      {/* The last one: in this place lay the button that has led to a sale, and a hasty second tap means no other way. */}
      <Button
        ref={button}
        type="submit"
        view={isSecond ? 'secondary' : 'primary'}
        size="big"
        fullWidth
        testId={back ? 'pay-back' : 'pay-cash'}
        tabIndex={payIndex}
      >
        {backText ?? paymentTxt(isDemand ? payText : 'cash.return-button')}
        <kbd>Enter</kbd>
      </Button>
    </form>
  );
}
