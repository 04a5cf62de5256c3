/*
 * Shows that the advance was taken and what change is due, then offers a receipt or a new sale.
 * The sums come ready for display; nothing is counted here. Enter is heard on the whole document
 * and leads to the same handler as the confirm button.
 */
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon, WorkButton } from '#ui-kit/index.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { Icon as OlderIcon } from '#ui-kit/legacy/primitives/index.ts';
import { SubHeaderLightbox } from '#ui-kit/widgets/small/index.ts';
import { advanceTxt } from './state/index.ts';
import { SReceiptButtonContainer, SSuccessMessageContainer } from './styles.ts';

/**
 * Serves as the window's id and in the selector of the key listener; if the two differed, Enter
 * would find no window and do nothing.
 */
const ID = 'advance-deposit-success';

type Props = {
  advanceSum: number | string;
  /** In currency units. */
  change?: string;
  successMessageText?: string;
  onClose: () => void;
  onSubmitButtonClick: () => void;
  /**
   * Handed to `WorkButton` unwrapped, so the button receives the promise of the printing.
   */
  onReceiptButtonClick: () => Promise<unknown>;
};

export function DepositAdvanceSuccessModal(props: Props) {
  const { advanceSum, change = '', onClose, onSubmitButtonClick, onReceiptButtonClick } = props;
  // The default steps in for undefined only; a text from the caller is shown as it is.
  const { successMessageText = advanceTxt('deposit-advance-success-modal.success-message-text') } = props;
  // With the focus on the receipt button, Enter prints and no new sale begins; elsewhere inside
  // the window it confirms. Keys pressed outside the window are left alone.
  useDocumentKeyDown((event) => {
    const target = event.target as Element;
    // On a button the key presses that.
    if (event.key !== 'Enter' || !target.closest(`#${ID}`) || target.closest('button')) return;
    // The window may be gone by now, and a control behind it has the focus.
    event.preventDefault();
    onSubmitButtonClick();
  });
  return (
    <Lightbox
      id={ID}
      data-test="advance-deposit-success"
      title={advanceTxt('deposit-advance-success-modal.modal-title', { advanceSum })}
      headerBlock={
        <SubHeaderLightbox amount={change}>
          {advanceTxt('deposit-advance-success-modal.change-label')}
        </SubHeaderLightbox>
      }
      onClose={onClose}
      closeByOutsideClick
      textButton={advanceTxt('deposit-advance-success-modal.new-sale-button')}
      onConfirm={onSubmitButtonClick}
    >
      <SSuccessMessageContainer>
        <OlderIcon name="ok" />
        {successMessageText}
      </SSuccessMessageContainer>
      <SReceiptButtonContainer>
        <WorkButton tabIndex={1} testId="advance-receipt" onClick={onReceiptButtonClick}>
          <Icon data={Icons.Print24} size={24} aria-hidden="true" />
          {advanceTxt('deposit-advance-success-modal.receipt-button')}
        </WorkButton>
      </SReceiptButtonContainer>
    </Lightbox>
  );
}
