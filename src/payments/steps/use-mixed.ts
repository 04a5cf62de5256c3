/*
 * Submitting switches to the 'MIXED' screen and takes no payment itself.
 */
import { goToScreen } from '../model/payment.ts';

export const useMixed = () => ({ handleSubmit: () => void goToScreen('MIXED') });
