import { qrData, qrState } from '../answers.ts';
import type { HttpClient } from '../client.ts';

export type QrData = {
  paymentId: string;
  acquiringType: string;
  /** What the code encodes. */
  data: string;
};

export type QrState = {
  /** "IN_PROGRESS", "SUCCESS" or "REJECTED". */
  status: string;
  externalOperationId: string;
  authCode?: string;
};

export type QrCancelRequest = {
  amount: number;
  authCode?: string;
  externalOperationId?: string;
  paymentId: string;
  acquiringType: string;
};

/** In milliseconds: a customer waits for each of them, and they can be asked again. */
const LIMIT = 10_000;
/** The next customers don't wait as long again for a code: `SILENCE` after one that hasn't come. */
const SHORT_LIMIT = 3000;
const SILENCE = 60_000;

/** Payments that a customer makes by scanning a code of the service. */
export class QrClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;
  #silentUntil = 0;

  constructor(httpClient: Pick<HttpClient, 'fetch'>) {
    this.#httpClient = httpClient;
  }

  /** `amount` is in kopecks. */
  async requestQr(body: { amount: number }, signal?: AbortSignal): Promise<QrData> {
    const begun = performance.now();
    const limit = begun < this.#silentUntil ? SHORT_LIMIT : LIMIT;
    try {
      return await this.#httpClient.fetch(
        { method: 'POST', path: 'payment/qr', body },
        { signal, read: qrData, limit },
      );
    } catch (failure) {
      if (limit === LIMIT && performance.now() - begun > SHORT_LIMIT) this.#silentUntil = performance.now() + SILENCE;
      throw failure;
    }
  }

  requestQrStatus(params: { paymentId: string; acquiringType?: string }): Promise<QrState> {
    return this.#httpClient.fetch({ method: 'GET', path: 'payment/qr/state', params }, { read: qrState, limit: LIMIT });
  }

  async cancelQr(body: QrCancelRequest): Promise<void> {
    await this.#httpClient.fetch({ method: 'POST', path: 'payment/qr/cancel', body }, { limit: LIMIT });
  }
}
