import { createId } from '#shared/domain/entity-id.ts';
import type { HttpClient } from '../client.ts';
import type { ServiceCounterparty, ServicePage } from '../contract.ts';

const PATH = 'entity/counterparty';

export class CounterpartyClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;

  constructor(httpClient: Pick<HttpClient, 'fetch'>) {
    this.#httpClient = httpClient;
  }

  /** What has changed since then; refused with code 68000 after two weeks. */
  getCounterparties(lastSyncDate: string): Promise<ServicePage<ServiceCounterparty>> {
    return this.#httpClient.fetch({ method: 'GET', path: PATH, params: { updatedFrom: lastSyncDate } });
  }

  /** One page, with entity ids in place of the service's. */
  async getCounterpartiesDefault({ offset, limit }: { offset?: number; limit?: number } = {}) {
    const { meta, rows } = await this.#httpClient.fetch<ServicePage<ServiceCounterparty>>({
      method: 'GET',
      path: PATH,
      params: { offset, limit },
    });
    return { meta, rows: rows.map((row) => ({ ...row, id: createId(row.meta.idType, row.id, 'Counterparty') })) };
  }
}
