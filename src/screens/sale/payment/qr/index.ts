export { warnOfOpenCode } from './alerts.ts';
export { QRPayment } from './QRPayment.tsx';
export { closeCode } from './state/open-code.ts';
