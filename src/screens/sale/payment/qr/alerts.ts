import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import type { CodeInDoubt } from '#payments/model/sale-payment.ts';
import { priceInText } from '#shared/format/price.ts';
import { qrPaymentTxt } from './texts.ts';

const warnings = new Map<string, ReturnType<typeof showAlert>>();

/** Tells once that a code may still be paid: until the cashier has read it, or it is known what became of the code. */
export function warnOfOpenCode({ operationId, amount, isSeenPaid }: CodeInDoubt) {
  if (warnings.has(operationId)) return;
  const content = qrPaymentTxt(isSeenPaid ? 'qr.seen-paid' : 'qr.maybe-paid', { sum: priceInText(amount) });
  warnings.set(operationId, showAlert({ type: isSeenPaid ? 'info' : 'error', content }));
}

export function withdrawCodeWarning(operationId: string) {
  void warnings.get(operationId)?.close();
  warnings.delete(operationId);
}
