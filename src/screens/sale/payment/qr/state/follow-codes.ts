/*
 * Watches the store's QR payment state from a middleware, logs the steps of an attempt and tells
 * the till how its code ended. The middleware compares the state before and after the reducers,
 * hands both to the STEPS writers, then looks for a payment or a refusal. A payment may come from
 * a status poll or from a cancel that was too late; both lead to sell, which drops a repeat by the
 * id in lastPaid. It all starts when followCodes registers the middleware.
 */
import type { Middleware } from '@reduxjs/toolkit';
import { type CodeEnd, endCodeFx, toQrPayment } from '#payments/model/qr-code.ts';
import type { QrPayment } from '#payments/model/sale-payment.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { logQrPayment, qrFingerprint } from '#shared/logger/qr-payment.ts';
import { registerAppMiddleware } from '#shared/page/store/store.ts';
import { type QrPaymentState, qrPaymentActions } from './qr-payment.ts';

const { showQr, pollStatus, cancel } = qrPaymentActions;

/** What every record of an attempt says. */
export function qrPaymentContext({ operationId, qrRequestId, amount, qrData }: QrPaymentState) {
  const { paymentId, acquiringType, data } = qrData ?? {};
  // The record carries a fingerprint in place of the code's data; until a code has come, both are
  // undefined.
  const fingerprint = typeof data === 'string' ? qrFingerprint(data) : undefined;
  return { operationId, qrRequestId, amount, paymentId, acquiringType, qrFingerprint: fingerprint };
}

type Tell<Action> = (action: Action, before: QrPaymentState, after: QrPaymentState) => object;

/** Writes a record for each action of one kind, with the attempt as it stood before. */
const step =
  <Action>(kind: { match(action: unknown): action is Action }, event: string, tell: Tell<Action>) =>
  (action: unknown, before: QrPaymentState, after: QrPaymentState) => {
    if (!kind.match(action)) return;
    // Fields from tell are spread last and win: showQr.pending thus puts the new attempt's context
    // over that of the previous one.
    logQrPayment(event, () => ({ ...qrPaymentContext(before), ...tell(action, before, after) }));
  };

const STEPS = [
  step(showQr.pending, 'Начата попытка QR-оплаты', (_, __, after) => qrPaymentContext(after)),
  step(showQr.fulfilled, 'Ответ создания QR получен', ({ meta, payload }, before) => ({
    ...qrPaymentContext({ ...before, qrData: payload }),
    responseRequestId: meta.requestId,
    requestedAmount: meta.arg,
    accepted: before.qrRequestId === meta.requestId,
  })),
  step(showQr.rejected, 'Создание QR прервано или завершилось ошибкой', ({ meta }, before) => ({
    responseRequestId: meta.requestId,
    requestedAmount: meta.arg,
    aborted: meta.aborted,
    stale: before.qrRequestId !== meta.requestId,
  })),
  step(pollStatus.fulfilled, 'Ответ статуса QR получен', ({ meta, payload }, before, after) => ({
    responseRequestId: meta.requestId,
    currentStatusRequestId: before.statusRequestId,
    responseStatus: payload.status,
    externalOperationId: payload.externalOperationId,
    accepted: after !== before,
  })),
  step(pollStatus.rejected, 'Опрос статуса QR прерван или завершился ошибкой', ({ meta }, before) => ({
    responseRequestId: meta.requestId,
    currentStatusRequestId: before.statusRequestId,
    aborted: meta.aborted,
  })),
  step(cancel.pending, 'Отмена QR-платежа запрошена', ({ meta }, { qrAdditionalData }) => ({
    cancelRequestId: meta.requestId,
    externalOperationId: qrAdditionalData?.externalOperationId,
    hasAuthCode: qrAdditionalData?.authCode !== undefined,
  })),
  step(cancel.fulfilled, 'Отмена QR-платежа подтверждена API', ({ meta, payload }) => ({
    cancelRequestId: meta.requestId,
    isPaid: payload !== undefined,
  })),
  step(cancel.rejected, 'Отмена QR-платежа прервана или завершилась ошибкой', ({ meta }, before) => ({
    responseRequestId: meta.requestId,
    currentCancelRequestId: before.cancelRequestId,
    aborted: meta.aborted,
  })),
];

const tellTill = (end: CodeEnd) => runInBackground(endCodeFx(end), 'Не ясно, что с оплатой по QR-коду');

let lastPaid: string | undefined;

/** Hands a payment that the customer has made on to the till; once, whoever brings the news. */
function sell(payment: QrPayment) {
  // authCode is taken out so that details doesn't carry it into the record; the till still gets
  // the whole payment.
  const { uuid: operationId, transactionId: paymentId, authCode: _, ...details } = payment;
  // A poll may answer SUCCESS while a cancel is under way, and that cancel may then bring the same
  // payment: the second call stops here.
  if (operationId === lastPaid) return;
  lastPaid = operationId;
  logQrPayment('Запрошено оформление QR-продажи', () => ({ operationId, paymentId, ...details }));
  tellTill({ operationId, payment });
}

const followQrPayment: Middleware<object, { qrPayment: QrPaymentState }> =
  ({ getState }) =>
  (next) =>
  (action) => {
    // Has to be read ahead of next: an accepted SUCCESS clears qrData, and the payment is built
    // from the code that was there before.
    const before = getState().qrPayment;
    const result = next(action);
    const after = getState().qrPayment;
    for (const write of STEPS) write(action, before, after);
    const { qrData } = before;
    // For an outdated answer the reducer returns the same state object, so after !== before lets
    // through just an accepted one.
    if (pollStatus.fulfilled.match(action) && after !== before && after.status === 'SUCCESS' && qrData) {
      sell(toQrPayment({ ...before, qrData }, action.payload));
    }
    if (after.status === 'REJECTED' && before.status !== 'REJECTED') tellTill({ operationId: before.operationId });
    // The new state isn't consulted: after a reset the reducer ignores this answer, but a payment
    // in it still has to be sold.
    if (cancel.fulfilled.match(action) && action.payload) sell(action.payload);
    return result;
  };

/** To be called by whoever answers for the money: from then on each step is written down, and the till hears how a code ends. */
export const followCodes = () => registerAppMiddleware(followQrPayment);
