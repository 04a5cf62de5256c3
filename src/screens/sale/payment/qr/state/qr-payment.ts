import type { QrData, QrState } from '#api/clients/qr.ts';
import { qrClient } from '#api/page/clients.ts';
import { $giftCards, $order } from '#payments/model/payment.ts';
import { askStatus, closeCode, endCodeFx, getQrStatus, type QrStatus } from '#payments/model/qr-code.ts';
import type { OpenQrCode, QrPayment } from '#payments/model/sale-payment.ts';
import { isPaidOtherwise } from '#payments/model/withdrawal.ts';
import { paymentTxt } from '#payments/texts.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { appStore, createSliceWithThunk, registerSlice } from '#shared/page/store/store.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { delay } from '#shared/utils/retry.ts';
import { qrPaymentTxt } from '../texts.ts';

/** One attempt to be paid by a QR code. An answer counts only while the attempt still waits for its request. */
export interface QrPaymentState {
  /** Names the payment to the service once it is made. */
  readonly operationId: string;
  readonly qrRequestId?: string;
  readonly statusRequestId?: string;
  readonly cancelRequestId?: string;
  readonly status: QrStatus;
  /** In kopecks. */
  readonly amount: number;
  readonly qrData?: QrData;
  readonly qrAdditionalData?: QrState;
  readonly error: string;
}

/** How long a poll goes on asking a service that doesn't answer: the customer may be paying just now. */
const PATIENCE = 30_000;
const PAUSE = 2000;

async function askPatiently(code: OpenQrCode, isAwaited: () => boolean): Promise<QrState> {
  for (const end = performance.now() + PATIENCE; ; await delay(PAUSE)) {
    try {
      return await askStatus(code);
    } catch (failure) {
      if (performance.now() > end || !isAwaited()) throw failure;
    }
  }
}

const initialState: QrPaymentState = { operationId: '', status: 'WAITING_FOR_QR', amount: 0, error: '' };

/** The attempt with its code, which the conditions have seen. */
const codeOf = ({ operationId, amount, qrData }: QrPaymentState): OpenQrCode => ({
  operationId,
  amount,
  qrData: qrData!,
});

/** The same as `closeCode`, and the till hears of a code that can't be paid any more. */
async function endCode(code: OpenQrCode, lastAnswer?: QrState): Promise<QrPayment | undefined> {
  const payment = await closeCode(code, lastAnswer);
  if (!payment) runInBackground(endCodeFx({ operationId: code.operationId }), 'QR-код остался в записях');
  return payment;
}

const stateOf = (getState: () => unknown) => (getState() as { qrPayment: QrPaymentState }).qrPayment;
/** Keeps the code: before another is shown, this one has to be cancelled. */
const failed = (error: { message?: string }) => ({ status: 'ERROR', error: wordsForCashier(error) }) as const;

type Requested = { requestId: string };
const isCurrent = (id: string | undefined, { requestId }: Requested) => id === requestId;

export const qrPaymentSlice = registerSlice(
  createSliceWithThunk({
    name: 'qrPayment',
    initialState,
    reducers: (create) => ({
      showQr: create.asyncThunk(
        async (amount: number, { signal, requestId: operationId }) => {
          const terms = $order.getState()?.qr;
          const giftCards = $giftCards.getState() ?? undefined;
          if (await isPaidOtherwise(terms?.receipt)) throw new Error(paymentTxt('payment.maybe-paid'));
          await terms?.checkGoods(giftCards);
          const qrData = await qrClient.requestQr({ amount }, signal);
          const code = { operationId, amount, qrData, giftCards };
          // From here on it can be paid, whatever becomes of this program.
          await terms?.keepCode(code);
          // Its window has closed before it came: nobody else would cancel it.
          if (signal.aborted) runInBackground(endCode(code), 'QR-код, которого никто не видел, не отменён');
          return qrData;
        },
        {
          options: { idGenerator: appRandomUUID },
          pending: (_, { meta: { requestId, arg } }) => ({
            ...initialState,
            operationId: requestId,
            qrRequestId: requestId,
            amount: arg,
          }),
          fulfilled: (state, { meta, payload }) =>
            isCurrent(state.qrRequestId, meta)
              ? { ...state, qrData: payload, status: 'WAITING_FOR_PAYMENT' as const }
              : state,
          rejected: (state, { meta, error }) =>
            isCurrent(state.qrRequestId, meta) && !meta.aborted ? { ...state, ...failed(error) } : state,
        },
      ),

      pollStatus: create.asyncThunk(
        (_: undefined, { getState, requestId }) =>
          askPatiently(codeOf(stateOf(getState)), () => {
            const { statusRequestId, cancelRequestId } = stateOf(getState);
            return statusRequestId === requestId && !cancelRequestId;
          }),
        {
          options: {
            condition: (_, { getState }) => {
              const { status, qrData, statusRequestId, cancelRequestId } = stateOf(getState);
              return status === 'WAITING_FOR_PAYMENT' && !!qrData && !statusRequestId && !cancelRequestId;
            },
          },
          pending: (state, { meta }) => ({ ...state, statusRequestId: meta.requestId }),
          fulfilled: (state, { meta, payload }) => {
            if (!isCurrent(state.statusRequestId, meta) || !state.qrData || state.status !== 'WAITING_FOR_PAYMENT') {
              return state;
            }
            const status = getQrStatus(payload);
            const next = { ...state, statusRequestId: undefined, status };
            if (status === 'WAITING_FOR_PAYMENT') return { ...next, qrAdditionalData: payload };
            // A code that is paid or refused is never asked about or cancelled again.
            const over = { ...next, qrData: undefined, qrAdditionalData: undefined };
            return status === 'REJECTED' ? { ...over, amount: 0 } : over;
          },
          rejected: (state, { meta, error }) =>
            isCurrent(state.statusRequestId, meta)
              ? { ...state, statusRequestId: undefined, ...(!meta.aborted && failed(error)) }
              : state,
        },
      ),

      /** Answers the payment when the code could not be cancelled because the customer has paid it. */
      cancel: create.asyncThunk(
        (_: undefined, { getState }): Promise<QrPayment | undefined> => {
          const state = stateOf(getState);
          return endCode(codeOf(state), state.qrAdditionalData);
        },
        {
          options: {
            condition: (_, { getState }) => {
              const { status, qrData, cancelRequestId } = stateOf(getState);
              return !!qrData?.paymentId && status !== 'SUCCESS' && !cancelRequestId;
            },
          },
          pending: (state, { meta }) => ({ ...state, cancelRequestId: meta.requestId }),
          fulfilled: (state, { meta, payload }) =>
            isCurrent(state.cancelRequestId, meta)
              ? {
                  ...state,
                  cancelRequestId: undefined,
                  qrData: undefined,
                  status: payload ? ('SUCCESS' as const) : state.status,
                }
              : state,
          rejected: (state, { meta, error }) =>
            isCurrent(state.cancelRequestId, meta)
              ? {
                  ...state,
                  cancelRequestId: undefined,
                  ...(!meta.aborted && state.status !== 'SUCCESS' && failed(error)),
                }
              : state,
        },
      ),

      reset: create.reducer(() => initialState),
      /** The cashier's own picture of the code failed; the customer may pay from another display. */
      imageFailed: create.reducer<Requested>((state, { payload }) =>
        isCurrent(state.qrRequestId, payload) ? { ...state, error: qrPaymentTxt('qr.image-error') } : state,
      ),
    }),
    selectors: { all: (state) => state },
  }),
);

export const qrPaymentActions = qrPaymentSlice.actions;

/** The customer still sees this code. */
export const isCodeShown = (operationId: string) =>
  qrPaymentSlice.selectors.all(appStore.getState()).operationId === operationId;
