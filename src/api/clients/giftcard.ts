import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { giftCard } from '../answers.ts';
import { COUNTER_LIMIT, type HttpClient } from '../client.ts';

/** Knows the gift cards of the account. */
export class GiftcardClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;

  constructor(httpClient: Pick<HttpClient, 'fetch'>) {
    this.#httpClient = httpClient;
  }

  /** `name` is the card's number, as it was scanned or typed. */
  getGiftcardDetailsByName(name: string): Promise<GiftcardDetails> {
    return this.#httpClient.fetch(
      { method: 'GET', path: 'giftcard', params: { name } },
      { limit: COUNTER_LIMIT, read: giftCard },
    );
  }
}
