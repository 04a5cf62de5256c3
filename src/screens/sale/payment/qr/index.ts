export { QRPayment } from './QRPayment.tsx';
export { closeCode, warnOfOpenCode } from './state/open-code.ts';
