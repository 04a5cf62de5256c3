import type { QrCancelRequest, QrState } from '#api/clients/qr.ts';
import { qrClient } from '#api/page/application-module.ts';
import { $order } from '#payments/model/payment.ts';
import type { OpenQrCode, QrPayment } from '#payments/model/sale-payment.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';

export type QrStatus = 'WAITING_FOR_QR' | 'WAITING_FOR_PAYMENT' | 'SUCCESS' | 'REJECTED' | 'ERROR';

const STATUSES: Readonly<Record<string, QrStatus>> = {
  IN_PROGRESS: 'WAITING_FOR_PAYMENT',
  SUCCESS: 'SUCCESS',
  REJECTED: 'REJECTED',
};

/** A word that we don't know is no payment: the code goes on waiting. */
export function getQrStatus({ status }: QrState): QrStatus {
  const known = STATUSES[status];
  if (!known) logger.error('Неизвестный статус QR-платежа', status);
  return known ?? 'WAITING_FOR_PAYMENT';
}

export function toQrPayment({ operationId, amount, qrData }: OpenQrCode, paid: QrState): QrPayment {
  const { paymentId: transactionId, acquiringType } = qrData;
  const { authCode, externalOperationId } = paid;
  return { amount, uuid: operationId, transactionId, acquiringType, authCode, externalOperationId };
}

/** The codes that a customer may be paying, each with the receipt that it was asked for. */
const written = new Map<string, { receiptKey: string; forget: () => Promise<void> }>();

/** To be awaited before a code is shown: from then on it can be paid, whatever becomes of this program. */
export async function keepCode(code: OpenQrCode) {
  const terms = $order.getState()?.qr;
  if (!terms) return;
  written.set(code.operationId, { receiptKey: terms.receiptKey, forget: await terms.keepCode(code) });
}

/** News of a code may come when the next customer is already paying. */
export function isForOpenReceipt(operationId: string): boolean {
  const code = written.get(operationId);
  return !code || code.receiptKey === $order.getState()?.qr?.receiptKey;
}

/** The code can't be paid any more, or its money is known to the cashier. */
export function forgetCode(operationId: string) {
  const code = written.get(operationId);
  written.delete(operationId);
  if (code) runInBackground(code.forget(), 'QR-код остался в записях');
}

export const askStatus = ({ qrData: { paymentId, acquiringType } }: OpenQrCode) =>
  qrClient.requestQrStatus({ paymentId, acquiringType });

/** From here on the sale answers for the code. */
export const handOverCode = (operationId: string) => void written.delete(operationId);

/** Ends a code. Answers its payment when the customer was faster; fails while nobody knows. */
export async function closeCode(code: OpenQrCode, lastAnswer?: QrState): Promise<QrPayment | undefined> {
  const { paymentId, acquiringType } = code.qrData;
  const { authCode, externalOperationId } = lastAnswer ?? {};
  const body: QrCancelRequest = { amount: code.amount, authCode, externalOperationId, paymentId, acquiringType };
  try {
    await qrClient.cancelQr(body);
  } catch (failure) {
    const answer = await askStatus(code);
    const status = getQrStatus(answer);
    if (status === 'SUCCESS') return toQrPayment(code, answer);
    if (status !== 'REJECTED') throw failure;
  }
  forgetCode(code.operationId);
  return undefined;
}
