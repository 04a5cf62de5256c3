import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import { qrPaidInVain } from '#payments/model/payment.ts';
import { paymentTxt } from '#payments/texts.ts';
import { formatPrice } from '#shared/format/price.ts';
import { qrPaymentTxt } from './texts.ts';

// Both stay on the screen until the cashier has read them.
const tell = (content: string) => void showAlert({ type: 'error', content });

export const warnOfOpenCode = (amount: number) => tell(qrPaymentTxt('qr.maybe-paid', { sum: formatPrice(amount) }));

qrPaidInVain.watch(({ amount, transactionId }) => {
  tell(paymentTxt('payment.qr-paid-twice', { sum: formatPrice(amount), id: transactionId }));
});
