import type { ChangeEvent, KeyboardEvent } from 'react';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { FormInput, Input } from '#ui-kit/legacy/inputs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { advanceTxt } from './state/index.ts';
import { SDepositAdvanceModalContent } from './styles.ts';

type Props = {
  /** In currency units. */
  initialDepositAmount?: number;
  onClose: () => void;
  onSubmitButtonClick: () => void;
  onDepositAdvanceChange: (event: ChangeEvent<HTMLInputElement>) => void;
};

const FIELD_ID = 'id-1';

/** How much the customer leaves. */
export function DepositAdvanceModal(props: Props) {
  const { initialDepositAmount, onClose, onSubmitButtonClick, onDepositAdvanceChange } = props;
  const pressEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    // The next screen's button would be pressed by the same key.
    event.preventDefault();
    if (initialDepositAmount) onSubmitButtonClick();
  };
  return (
    <Lightbox
      id="deposit-advance-modal"
      data-test="deposit-advance-modal"
      title={advanceTxt('deposit-advance-modal.title')}
      actionButton={<IconButton icon="close" tabIndex={200} title="Escape" onClick={() => onClose()} />}
      onClose={onClose}
      closeByOutsideClick
      textButton={advanceTxt('deposit-advance-modal.continue-button')}
      onConfirm={onSubmitButtonClick}
      confirmIsDisabled={!initialDepositAmount}
      confirmDataTest="deposit-advance-continue"
    >
      <SDepositAdvanceModalContent>
        <FormInput id={FIELD_ID} label={advanceTxt('deposit-advance-modal.amount-label')}>
          <Input
            id={FIELD_ID}
            data-test="input-sum-advance"
            size="big"
            type="decimal"
            inputMode="decimal"
            autoComplete="off"
            autoFocus
            defaultValue={initialDepositAmount || ''}
            onChange={onDepositAdvanceChange}
            onKeyDown={pressEnter}
            onFocus={({ target }) => target.select()}
          />
        </FormInput>
      </SDepositAdvanceModalContent>
    </Lightbox>
  );
}
