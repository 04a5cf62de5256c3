/*
 * Asks for the sum of the advance and lets the cashier go on once there is one. The field keeps
 * its own text; the parent gets the change events, turns them into an amount and hands it back as
 * `initialDepositAmount`. The refusal kept here is for display, while the way on depends on the
 * amount alone.
 */
import { type ChangeEvent, type KeyboardEvent, useRef, useState } from 'react';
import { MAX_PRICE_IN_KOPECKS } from '#shared/format/price.ts';
import { refusedEntry } from '#shared/page/refused-entry.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { FormInput, Input } from '#ui-kit/legacy/inputs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { useOverwrite } from '#ui-kit/number-input/use-overwrite.ts';
import { whyRefused } from '#ui-kit/number-input/why-refused.ts';
import { advanceTxt } from './state/index.ts';
import { SDepositAdvanceModalContent } from './styles.ts';

type Props = {
  /** In currency units. */
  initialDepositAmount?: number;
  onClose: () => void;
  onSubmitButtonClick: () => void;
  /**
   * Gets the whole event, not a number; reading the amount from it is the receiver's work.
   */
  onDepositAdvanceChange: (event: ChangeEvent<HTMLInputElement>) => void;
};

const FIELD_ID = 'id-1';

/** How much the customer leaves. */
export function DepositAdvanceModal(props: Props) {
  // The amount has two uses: it fills the field at the start, and on each render it decides
  // whether the confirm button is enabled. A zero leaves the field empty instead of showing 0.
  const { initialDepositAmount, onClose, onSubmitButtonClick, onDepositAdvanceChange } = props;
  const [refusal, setRefusal] = useState<string>();
  const field = useRef<HTMLInputElement>(null);
  // No value is passed, unlike in `CashInput`, since this field is uncontrolled.
  useOverwrite(field);
  const pressEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    // The next screen's button would be pressed by the same key.
    event.preventDefault();
    // Zero and undefined both stop Enter, just as they disable the confirm button, so the two ways
    // on agree.
    if (initialDepositAmount) onSubmitButtonClick();
  };
  return (
    <Lightbox
      id="deposit-advance-modal"
      data-test="deposit-advance-modal"
      title={advanceTxt('deposit-advance-modal.title')}
      closeButton={<IconButton icon="close" tabIndex={200} title="Escape" onClick={() => onClose()} />}
      onClose={onClose}
      closeByOutsideClick
      textButton={advanceTxt('deposit-advance-modal.continue-button')}
      onConfirm={onSubmitButtonClick}
      confirmIsDisabled={!initialDepositAmount}
      confirmDataTest="deposit-advance-continue"
    >
      <SDepositAdvanceModalContent>
        <FormInput
          colorLabel="inherit"
          id={FIELD_ID}
          label={advanceTxt('deposit-advance-modal.amount-label')}
          info={refusal}
        >
          <Input
            {...refusedEntry(refusal !== undefined)}
            ref={field}
            id={FIELD_ID}
            data-test="input-sum-advance"
            size="big"
            state={refusal ? 'error' : 'default'}
            type="decimal"
            inputMode="decimal"
            autoComplete="off"
            autoFocus
            defaultValue={initialDepositAmount || ''}
            onChange={(event) => {
              // The limit is kept in kopecks and the field is in currency units, hence the
              // division: 150 050 kopecks are 1500.5 here.
              setRefusal(whyRefused(event.target.value, { max: MAX_PRICE_IN_KOPECKS / 100 }));
              // Passed on even when the text is refused; otherwise the parent would go on holding
              // the amount of the earlier text.
              onDepositAdvanceChange(event);
            }}
            onKeyDown={pressEnter}
          />
        </FormInput>
      </SDepositAdvanceModalContent>
    </Lightbox>
  );
}
