import { MODAL_FOCUS_LOCK_SELECTOR } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { SUBMIT_ID } from './MixedPaymentForm.tsx';

/** The window in which a sum is split. */
export const MIXED_PAYMENT_ID = 'mixedPayment';

const windowOf = (element: Element | null | undefined) => element?.getAttribute('data-focus-lock');

/** Enter pays from anywhere, but for a window above this one and for a button that does something else. */
function isMeantForPayment({ target }: KeyboardEvent): boolean {
  const own = document.getElementById(MIXED_PAYMENT_ID)?.closest(MODAL_FOCUS_LOCK_SELECTOR);
  const top = [...document.querySelectorAll(MODAL_FOCUS_LOCK_SELECTOR)].at(-1);
  const button = target instanceof Element ? target.closest('button') : null;
  return windowOf(top) === windowOf(own) && (!button || button.id === SUBMIT_ID);
}

/** Enter pays the split sum once, wherever the focus stands in its window. */
export function useEnterToPay(pay: () => void) {
  useDocumentKeyDown((event) => {
    if (event.key !== 'Enter' || event.defaultPrevented || !isMeantForPayment(event)) return;
    // The focused link would hear it once more.
    event.preventDefault();
    pay();
  });
}
