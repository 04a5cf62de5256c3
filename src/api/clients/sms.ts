import type { HttpClient } from '../client.ts';

/** Milliseconds: the customer waits, and another code can be asked for. */
const LIMIT = 15_000;

export type SmsAnswer = {
  /** The SHA-512 digest of the code that was sent, in lower-case hexadecimal. */
  verificationCode: string;
  /** Seconds. */
  timeForRepeat: number;
  messageForCashier: string;
};

/** Has the service send a code to a customer's phone. */
export class SmsClient {
  readonly #httpClient: HttpClient;

  constructor(httpClient: HttpClient) {
    this.#httpClient = httpClient;
  }

  /** To a customer whom the service knows, by the service's own id. */
  verify({ counterpartyId: id }: { counterpartyId: string }): Promise<SmsAnswer> {
    const meta = { href: this.#address(id), type: 'counterparty', id, idType: 'native' };
    const body = { agent: { meta } };
    return this.#httpClient.fetch({ method: 'POST', path: 'rpc/retaildemand/verify', body }, { limit: LIMIT });
  }

  /** To a customer who is being created, by the id that the page gave him. */
  verifyCounterparty({ counterpartyId: id, ...fields }: { counterpartyId: string; [field: string]: unknown }) {
    const meta = { href: this.#address(`syncid/${id}`), id, idType: 'sync', type: 'counterparty' };
    const body = { meta, ...fields };
    return this.#httpClient.fetch<SmsAnswer>(
      { method: 'POST', path: 'rpc/counterparty/verify', body },
      { limit: LIMIT },
    );
  }

  #address(id: string) {
    return `${this.#httpClient.settings.posApiUrl}/entity/counterparty/${id}`;
  }
}
