/*
 * Shows a failed payment and offers two ways on: to give up or to repeat. It keeps no state; the
 * buttons only call their handlers, and the parent decides what follows. The raw error text goes
 * through `wordsForCashier` before it is shown.
 */
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { Button } from '#ui-kit/index.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { Icon, IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { advanceTxt } from './state/index.ts';
import { SActionButtonsContainer, SErrorMessageContainer } from './styles.ts';

type Props = {
  /**
   * An error's name and message, such as `Error: Нет бумаги`; wording it for the cashier is left
   * to this window.
   */
  errorMessage: string;
  /**
   * Serves the cross and the window's own closing. The cancel button has a handler of its own, so
   * the two can lead to different places.
   */
  onClose: () => void;
  /**
   * Called without the click event, so the handler cannot take that for an argument.
   */
  onRepeatActionClick: () => void;
  onCancelActionClick: () => void;
};

export function DepositAdvanceErrorModal(props: Props) {
  const { errorMessage, onClose, onRepeatActionClick, onCancelActionClick } = props;
  return (
    <Lightbox
      id="advance-error-modal"
      data-test="advance-error-modal"
      title={advanceTxt('deposit-advance-error-modal.title')}
      closeButton={<IconButton icon="close" tabIndex={1} title="Escape" onClick={() => onClose()} />}
      onClose={onClose}
      closeByOutsideClick
    >
      <SErrorMessageContainer>
        <Icon name="warning" />
        <span>
          {advanceTxt('deposit-advance-error-modal.payment-failed-message')}
          <br />
          {wordsForCashier(errorMessage)}
        </span>
      </SErrorMessageContainer>
      <SActionButtonsContainer>
        <Button
          size="medium"
          view="primary-danger"
          fullWidth
          tabIndex={2}
          testId="advance-cancel"
          onClick={() => onCancelActionClick()}
        >
          {advanceTxt('deposit-advance-error-modal.cancel-button')}
        </Button>
        <Button size="medium" fullWidth tabIndex={20} testId="advance-repeat" onClick={() => onRepeatActionClick()}>
          {advanceTxt('deposit-advance-error-modal.repeat-button')}
        </Button>
      </SActionButtonsContainer>
    </Lightbox>
  );
}
