export { DebtPaymentCheckout } from './DebtPaymentCheckout.tsx';
export { DebtPaymentForm } from './DebtPaymentForm.tsx';
export { DebtPaymentLoading } from './DebtPaymentLoading.tsx';
export { DebtPaymentMixedPayment } from './DebtPaymentMixedPayment.tsx';
export { DebtPaymentModal } from './DebtPaymentModal.tsx';
export { DebtPaymentSuccess } from './DebtPaymentSuccess.tsx';
