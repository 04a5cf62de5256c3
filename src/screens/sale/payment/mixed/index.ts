export { MixedPayment } from './MixedPayment.tsx';
export { MixedPaymentForm } from './MixedPaymentForm.tsx';
export { MIXED_PAYMENT_ID, useEnterToPay } from './use-enter-to-pay.ts';
