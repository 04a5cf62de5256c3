import QRCode from 'qrcode';
import type { QrData } from '#api/clients/qr.ts';
import { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
import { secondDisplayClient } from '#devices/second-display/page/second-display.ts';
import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import { $order } from '#payments/model/payment.ts';
import { withdrawDemand } from '#payments/model/withdrawal.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { logQrPayment } from '#shared/logger/qr-payment.ts';
import { appStore } from '#shared/page/store/store.ts';
import { warnOfOpenCode } from './alerts.ts';
import { printCode } from './print-code.ts';
import { qrPaymentContext } from './state/follow-codes.ts';
import { type QrPaymentState, qrPaymentActions, qrPaymentSlice } from './state/qr-payment.ts';
import { qrPaymentTxt } from './texts.ts';

const POLL_PERIOD = 2000;

/** Both of the customer's displays. Nobody waits for them. */
const displays = {
  clear() {
    runInBackground(qrDisplayBusClient.clear(), 'Дисплей QR-кодов не очищен');
    secondDisplayClient.showStart();
  },
  showCode(qrData: QrData) {
    runInBackground(qrDisplayBusClient.showQr(qrData), 'Дисплей QR-кодов не показал код');
    secondDisplayClient.showPayQrCode(qrData.data);
  },
  showPaid() {
    runInBackground(qrDisplayBusClient.showOk(), 'Дисплей QR-кодов не показал оплату');
    secondDisplayClient.showResult('success');
  },
};

const stateNow = () => qrPaymentSlice.selectors.all(appStore.getState());

type Request = Pick<ReturnType<ReturnType<typeof qrPaymentActions.showQr>>, 'requestId' | 'abort'>;

/** Has one sum paid by QR code: asks for codes, shows them everywhere and waits for the money, until it is ended. */
export class QrSession {
  readonly #amount: number;
  /** Of the receipt that is paid so. */
  readonly #receipt = $order.getState()?.qr?.receipt;
  readonly #canvas: HTMLCanvasElement;
  readonly #stopFollowing: () => void;
  readonly #polling: ReturnType<typeof setInterval>;
  #request: Request | undefined;
  #seen: QrPaymentState = stateNow();
  #isActive = true;

  constructor(amount: number, canvas: HTMLCanvasElement) {
    this.#amount = amount;
    this.#canvas = canvas;
    // After the answer itself has been written to the log.
    this.#stopFollowing = appStore.subscribe(() => queueMicrotask(() => this.#follow()));
    this.#polling = setInterval(() => void appStore.dispatch(qrPaymentActions.pollStatus()), POLL_PERIOD);
    this.#requestQr();
  }

  /** A new code, where none has come or the bank has refused the payment. */
  repeat() {
    const { status, qrData } = stateNow();
    if (!this.#isCurrent(this.#request) || qrData || (status !== 'ERROR' && status !== 'REJECTED')) return;
    this.#log('Кассир запросил повтор QR-оплаты');
    this.#requestQr();
  }

  /** The cashier has seen the customer pay: the service, once it answers, says the same or calls the receipt back. */
  async seePaid() {
    this.#log('Кассир видел, что QR-код оплачен');
    await $order.getState()?.qr?.seePaid(stateNow().operationId);
  }

  /** The cashier has seen that the customer hasn't paid, and takes the money otherwise. */
  seeUnpaid() {
    this.#log('Кассир видел, что QR-код не оплачен');
    $order.getState()?.qr?.seeUnpaid(stateNow().operationId);
  }

  async print() {
    const { qrData, status } = stateNow();
    if (!qrData || !this.#isCurrent(this.#request) || status !== 'WAITING_FOR_PAYMENT') return;
    this.#log('Запрошена печать QR');
    try {
      await printCode(qrData.data);
    } catch (failure) {
      showAlert({ content: qrPaymentTxt('qr.print-error', { reason: wordsForCashier(failure) }) });
    }
  }

  /** The cashier wants no code any more. */
  close() {
    this.#log('Кассир закрыл окно QR-оплаты');
    this.end();
  }

  end() {
    if (!this.#isActive) return;
    this.#isActive = false;
    clearInterval(this.#polling);
    this.#stopFollowing();
    this.#request?.abort();
    const { status, qrRequestId } = stateNow();
    const requestId = this.#request?.requestId;
    this.#log('Закрытие или смена сессии QR-оплаты', { requestId, status });
    if (qrRequestId !== requestId) return;
    this.#cancel();
    if (status !== 'SUCCESS') displays.clear();
    appStore.dispatch(qrPaymentActions.reset());
  }

  /** After the window only an alert still reaches the cashier. */
  #cancel() {
    const { cancel } = qrPaymentActions;
    const { operationId } = stateNow();
    const end = appStore.dispatch(cancel()).then((answer) => {
      // There is no code, or it is being cancelled already.
      if (cancel.rejected.match(answer) && answer.meta.condition) return true;
      if (cancel.rejected.match(answer)) warnOfOpenCode({ operationId, amount: this.#amount });
      return cancel.fulfilled.match(answer) && !answer.payload;
    });
    withdrawDemand({ receipt: this.#receipt, end });
  }

  #requestQr() {
    logQrPayment('Запрошен новый QR; дисплеи очищаются', () => ({
      previousRequestId: this.#request?.requestId,
      previousAmount: this.#request && this.#amount,
      amount: this.#amount,
    }));
    this.#request?.abort();
    displays.clear();
    this.#request = appStore.dispatch(qrPaymentActions.showQr(this.#amount));
  }

  #isCurrent(request: Request | undefined) {
    return this.#isActive && request !== undefined && request === this.#request;
  }

  /** Keeps the displays in step with the attempt. */
  #follow() {
    if (!this.#isActive) return;
    const state = stateNow();
    const before = this.#seen;
    this.#seen = state;
    if (state.qrData && state.qrData !== before.qrData) this.#showCode(state.qrData);
    if (state.status === before.status) return;
    if (state.status === 'SUCCESS') displays.showPaid();
    // Nobody may scan a code that is over.
    if (state.status === 'ERROR' || state.status === 'REJECTED') displays.clear();
  }

  #showCode(qrData: QrData) {
    const requestId = this.#request!.requestId;
    this.#log('Отрисовка QR на экране кассира запрошена');
    QRCode.toCanvas(this.#canvas, qrData.data, { width: 300, margin: 0 }).catch(() => {
      this.#log('Ошибка отрисовки QR на экране кассира', { canvasConnected: this.#canvas.isConnected });
      appStore.dispatch(qrPaymentActions.imageFailed({ requestId }));
    });
    this.#log('Запрошена передача QR аппаратному и второму дисплеям');
    displays.showCode(qrData);
  }

  #log(event: string, details: object = {}) {
    logQrPayment(event, () => ({ ...qrPaymentContext(stateNow()), ...details }));
  }
}
