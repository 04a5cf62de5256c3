export { normalizeDebtPaymentError } from './normalize-error.ts';
export { createDebtPaymentFormSchema } from './schema.ts';
export {
  type DebtPaymentRequest,
  debtPaymentSelectors,
  debtPaymentSlice,
  repayDebt,
  resetDebtPayment,
} from './state.ts';
export { debtPaymentTxt } from './texts.ts';
