/*
 * Puts together the payment step: the sum to pay, the customer, the cash field and the pay button.
 * The sum is read from the advance slice, while the cash, the change and the error belong to the
 * parent and pass through to `CashInput`. Enter in the field and the button both end in
 * `submitAdvance`.
 */
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Button, Flex } from '#ui-kit/index.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { SubHeaderLightbox } from '#ui-kit/widgets/small/index.ts';
import { CashInput } from './CashInput.tsx';
import { SelectCounterparty } from './SelectCounterparty.tsx';
import { advanceSlice, advanceTxt, type CounterpartyRow } from './state/index.ts';

type Props = {
  counterparty?: CounterpartyRow;
  onClose: () => void;
  handleSelectCounterparty: () => void;
  submitAdvance: () => void;
  /** As it was typed. */
  cash: string;
  onCashChange: (typed: string) => void;
  /** In kopecks. */
  change: number;
  /**
   * For display only: it disables neither the button nor Enter, so `submitAdvance` has to refuse
   * too little cash.
   */
  cashError?: string;
  /** The money is being registered. */
  isPaying: boolean;
};

/** The customer's cash for the advance. */
export function PaymentModal(props: Props) {
  // While `isPaying`, the content is `inert`, so its field and buttons cannot start a second
  // payment. The back arrow stands outside that content and is disabled separately.
  const { counterparty, onClose, handleSelectCounterparty, submitAdvance, isPaying } = props;
  // In currency units, unlike `change`: 1500.5 goes to the header as text and appears there as 1
  // 500,50.
  const { advanceAmount } = useAppSelector(advanceSlice.selectors.advance);
  return (
    <Lightbox
      id="advance-deposit-payment"
      data-test="advance-deposit-payment"
      title={advanceTxt('advance-payment-modal.title')}
      actionButton={<IconButton icon="arrowLeft" title="Escape" disabled={isPaying} onClick={() => onClose()} />}
      headerBlock={
        <SubHeaderLightbox amount={String(advanceAmount)}>
          {advanceTxt('payment-modal.amount-to-pay-label')}
        </SubHeaderLightbox>
      }
      onClose={onClose}
      closeByOutsideClick
    >
      <Flex direction="column" gap={24} inert={isPaying}>
        <SelectCounterparty name={counterparty?.name} handleClick={handleSelectCounterparty} />
        <CashInput
          value={props.cash}
          onChange={props.onCashChange}
          change={props.change}
          error={props.cashError}
          onEnter={submitAdvance}
        />
        <Button size="medium" fullWidth loading={isPaying} testId="advance-pay" onClick={() => submitAdvance()}>
          {advanceTxt('payment-modal.cash-button')}
        </Button>
      </Flex>
    </Lightbox>
  );
}
