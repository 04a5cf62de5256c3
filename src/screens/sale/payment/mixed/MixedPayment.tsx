import { useUnit } from 'effector-react';
import { useEffect } from 'react';
import { $requiredSum } from '#payments/model/payment.ts';
import { formatPrice } from '#shared/format/price.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { MODAL_FOCUS_LOCK_SELECTOR } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/useDocumentKeyDown.ts';
import { Text } from '#ui-kit/index.ts';
import { Modal } from '#ui-kit/legacy/dialogs/index.ts';
import { demandTxt } from '../../texts/demand-txt.ts';
import { MixedPaymentForm, SUBMIT_ID } from './MixedPaymentForm.tsx';
import * as model from './model.ts';

const ID = 'mixedPayment';

const windowOf = (element: Element | null | undefined) => element?.getAttribute('data-focus-lock');

/** Enter pays from anywhere, but for a window above this one and for a button that does something else. */
function isMeantForPayment({ target }: KeyboardEvent): boolean {
  const own = document.getElementById(ID)?.closest(MODAL_FOCUS_LOCK_SELECTOR);
  const top = [...document.querySelectorAll(MODAL_FOCUS_LOCK_SELECTOR)].at(-1);
  const button = target instanceof Element ? target.closest('button') : null;
  return windowOf(top) === windowOf(own) && (!button || button.id === SUBMIT_ID);
}

/** The split of a sum into cash and card. */
export function MixedPayment({ isDemand, onClose }: { isDemand: boolean; onClose: () => void }) {
  const { sum, ...state } = useUnit({
    sum: $requiredSum,
    remaining: model.$remaining,
    change: model.$change,
    cash: model.$cash,
    noncash: model.$noncash,
    error: model.$error,
  });
  useEffect(() => () => model.unmount(), []);
  useDocumentKeyDown((event) => {
    if (event.code !== KeyboardKeys.Enter || event.defaultPrevented || !isMeantForPayment(event)) return;
    // The focused link would hear it once more.
    event.preventDefault();
    model.pay();
  });
  return (
    <Modal
      id={ID}
      title={demandTxt(isDemand ? 'mixed-payment.title-demand' : 'mixed-payment.return-title')}
      subheader={
        <Text dataTestId="total-pay">
          {demandTxt(isDemand ? 'mixed-payment.to-pay-label' : 'mixed-payment.return-label')} {formatPrice(sum)}
        </Text>
      }
      closeButton
      closeButtonIcon="payment-modal-back"
      onClose={onClose}
    >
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
