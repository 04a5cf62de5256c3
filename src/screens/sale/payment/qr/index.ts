export { QRPayment } from './QRPayment.tsx';
