export { warnOfOpenCode } from './alerts.ts';
export { QRPayment } from './QRPayment.tsx';
