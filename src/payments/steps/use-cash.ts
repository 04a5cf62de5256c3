import { useUnit } from 'effector-react';
import { $cash, $error, cashInputChanged, payCash } from '../model/payment.ts';
import { useChange } from './use-change.ts';

type Options = {
  /** The shop may sell without a fiscal receipt. */
  isNonFiscalAllowed: boolean;
  /** What is due, in kopecks; below zero when more was taken before. */
  sum: number;
};

export function useCash({ isNonFiscalAllowed, sum }: Options) {
  const [cash, error] = useUnit([$cash, $error]);
  return {
    cash,
    change: useChange(sum, cash),
    error,
    onCashChange: cashInputChanged,
    onPay: () => void payCash(),
    onPayNoneFiscal: isNonFiscalAllowed ? () => void payCash(true) : undefined,
  };
}
