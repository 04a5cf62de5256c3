export { warnOfOpenCode, withdrawCodeWarning } from './alerts.ts';
export { QRPayment } from './QRPayment.tsx';
