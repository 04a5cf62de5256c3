/*
 * Subscribes to the given types by a POST that carries them as params and has no body; without an
 * argument the list is empty.
 */
import type { HttpClient } from '../client.ts';

export class SubscribeSyncClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;

  constructor(httpClient: Pick<HttpClient, 'fetch'>) {
    this.#httpClient = httpClient;
  }

  subscribe(types: readonly string[] = []): Promise<unknown> {
    const options = { arrayFormat: 'repeat' } as const;
    return this.#httpClient.fetch({ method: 'POST', path: 'rpc/subscribesync', params: { type: types }, options });
  }
}
