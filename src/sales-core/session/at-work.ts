import { isRegisterBusy } from '#fiscal/page/calls.ts';
import { $stage } from '#payments/model/payment.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import { sessionStore } from './session-state.ts';

/** Names the one window that waits for the new version itself. */
export const VERSION_BLOCK = 'version-block';

/** A question that waits for its answer, or something half typed. */
const hasOpenWindow = () => document.querySelector(`[role="dialog"]:not([data-test="${VERSION_BLOCK}"])`) !== null;

/** Whether a customer is being served, or the fiscal register is at work: nothing may end or cover that. */
export function isAtWork(): boolean {
  const { state } = sessionStore;
  if (state.kind !== 'working') return false;
  const { receipt } = state.workstation.getDesk();
  return (
    receipt.getState().positions.length > 0 ||
    receipt.isChanging() ||
    // The change that is due still stands on the screen of a payment that has ended.
    $stage.getState().kind !== 'closed' ||
    hasOpenWindow() ||
    isRegisterBusy()
  );
}

/** For the main process, which asks before it restarts the register. */
export const describeWork = () => ({ isBusy: isAtWork(), language: getCurrentAppLanguage() });
