/*
 * Decides whether the QR button may be pressed and what a press does. Both decisions go in the
 * same order: Uzbekistan, then the terminal, then the service's code. The handler doesn't ask
 * again whether it is disabled, so whoever draws the button must heed the flag.
 */
import type { PaymentScreen } from '../model/contract.ts';

export type QrFacts = {
  isCountryUz: boolean;
  /** The payment terminal takes it, by the fast payment system. */
  isSBP: boolean;
  /** Nothing is left to pay. */
  isPrepaid: boolean;
  hasQrPrepayment: boolean;
  hasNonQrPrepayment: boolean;
  hasSeveralTaxSystems: boolean;
};

type Options = QrFacts & {
  onScreenChange: (screen: PaymentScreen) => void;
  /** True: through the terminal. */
  onPayQr: (isThroughTerminal?: true) => void;
};

export function isQrDisabled({
  isCountryUz,
  isSBP,
  hasQrPrepayment,
  hasNonQrPrepayment,
  hasSeveralTaxSystems,
}: QrFacts) {
  if (isCountryUz) return false;
  // Several tax systems bar only the service's code; through the terminal they are no hindrance.
  return isSBP ? hasQrPrepayment : hasSeveralTaxSystems || hasNonQrPrepayment;
}

export function useQR(options: Options) {
  const { isCountryUz, isSBP, isPrepaid, onScreenChange, onPayQr } = options;
  return {
    disabled: isQrDisabled(options),
    onQrButtonClick() {
      if (isCountryUz) onScreenChange('EPS');
      else if (isSBP) onPayQr(true);
      else if (isPrepaid) onPayQr();
      else onScreenChange('QR');
    },
  };
}
