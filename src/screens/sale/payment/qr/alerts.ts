import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import type { CodeInDoubt } from '#payments/model/sale-payment.ts';
import { priceInText } from '#shared/format/price.ts';
import { qrPaymentTxt } from './texts.ts';

const warnings = new Map<string, ReturnType<typeof showAlert> | undefined>();
const keysOf = (operationId: string) => ({ open: operationId, paid: `${operationId} paid` });

/** Tells once that a code may still be paid, or once that it is. */
export function warnOfOpenCode({ operationId, amount, isSeenPaid }: CodeInDoubt) {
  const { open, paid } = keysOf(operationId);
  const key = isSeenPaid ? paid : open;
  if (warnings.has(key)) return;
  const content = qrPaymentTxt(isSeenPaid ? 'qr.seen-paid' : 'qr.maybe-paid', { sum: priceInText(amount) });
  warnings.set(key, showAlert({ type: isSeenPaid ? 'info' : 'error', content }));
}

/** Somebody knows what became of the code: nobody has to check it any more, also where its cancellation fails only now. */
export function withdrawCodeWarning(operationId: string) {
  const { open, paid } = keysOf(operationId);
  for (const key of [open, paid]) void warnings.get(key)?.close();
  warnings.set(open, undefined);
}
