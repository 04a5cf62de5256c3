import type { HttpClient } from '../client.ts';

/** The seller as receipts name him; the service may send more. */
export type LegalInfo = { legalTitle?: string; inn?: string; address?: string };

export class LegalDataClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;

  constructor(httpClient: Pick<HttpClient, 'fetch'>) {
    this.#httpClient = httpClient;
  }

  getLegalInfo(): Promise<LegalInfo> {
    return this.#httpClient.fetch({ method: 'GET', path: 'legalinformation' });
  }
}
