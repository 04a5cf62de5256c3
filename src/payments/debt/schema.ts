import { number, object } from 'yup';
import { debtPaymentTxt } from './texts.ts';

/** What may be repaid of a debt; both in kopecks. */
export const createDebtPaymentFormSchema = ({ debtAmount }: { debtAmount: number }) =>
  object({
    amount: number()
      // An empty or unreadable entry; one that is missing never comes here.
      .transform((value: unknown) => (Number.isFinite(value) ? value : 0))
      .max(debtAmount, debtPaymentTxt('amount-error-greater-than-debt'))
      .min(1, debtPaymentTxt('amount-error-greater-than-zero'))
      .required(debtPaymentTxt('amount-error-required')),
  });
