import { createEffect } from 'effector';
import type { QrCancelRequest, QrState } from '#api/clients/qr.ts';
import { qrClient } from '#api/page/clients.ts';
import { logger } from '#shared/logger/logger.ts';
import type { OpenQrCode, QrPayment } from './sale-payment.ts';

export type QrStatus = 'WAITING_FOR_QR' | 'WAITING_FOR_PAYMENT' | 'SUCCESS' | 'REJECTED' | 'ERROR';

const STATUSES: Readonly<Record<string, QrStatus>> = {
  IN_PROGRESS: 'WAITING_FOR_PAYMENT',
  SUCCESS: 'SUCCESS',
  REJECTED: 'REJECTED',
};

/** What became of a code: its payment, or nothing when it can't be paid any more. */
export interface CodeEnd {
  readonly operationId: string;
  readonly payment?: QrPayment;
}
/** Whoever learns the end of a code tells the till, which decides what the money is for. */
export const endCodeFx = createEffect<CodeEnd, void>();

/** A status that we don't know is no payment: the code goes on waiting. */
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

export const askStatus = ({ qrData: { paymentId, acquiringType } }: OpenQrCode) =>
  qrClient.requestQrStatus({ paymentId, acquiringType });

/** Cancels a code. Answers its payment when the customer was faster; fails while nobody knows what became of it. */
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
  return undefined;
}
