import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import { formatPrice } from '#shared/format/price.ts';
import { qrPaymentTxt } from './texts.ts';

/** Stays on the screen until the cashier has read it. */
export const warnOfOpenCode = (amount: number) =>
  void showAlert({ type: 'error', content: qrPaymentTxt('qr.maybe-paid', { sum: formatPrice(amount) }) });
