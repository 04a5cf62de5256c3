import { isRegisterBusy } from '#fiscal/page/calls.ts';
import { $stage } from '#payments/model/payment.ts';
import { isBeingFilledIn } from '#screens/shell/login/model.ts';
import { hasWaitingWindow } from '#shared/page/page-work.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import { sessionStore } from './session-state.ts';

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
    hasWaitingWindow() ||
    isRegisterBusy()
  );
}

/** Whether somebody is on his way in, and nothing has refused him yet. */
function isSigningIn(): boolean {
  const { state } = sessionStore;
  if (state.kind === 'signed-out') return isBeingFilledIn();
  return state.kind === 'registering' || state.kind === 'warned' || ('error' in state && state.error === '');
}

/** For the main process, which looks before it restarts the register or asks the cashier anything. */
export const describeWork = () => ({
  isBusy: isAtWork(),
  isSigningIn: isSigningIn(),
  language: getCurrentAppLanguage(),
});
