export { MixedPayment } from './MixedPayment.tsx';
export { MixedPaymentForm } from './MixedPaymentForm.tsx';
