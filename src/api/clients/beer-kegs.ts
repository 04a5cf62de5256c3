import { appRandomUUID } from '#shared/run/ids.ts';
import type { HttpClient } from '../client.ts';
import { MetaHelper } from '../meta.ts';

export type TapConnectRequest = {
  /** An entity id. */
  assortmentId: string;
  mark: { cis: string; moment: string; bestBefore?: string; tap: string; volume: unknown };
};

export class BeerKegsClient {
  readonly #httpClient: HttpClient;

  constructor(httpClient: HttpClient) {
    this.#httpClient = httpClient;
  }

  /** Tells the service that a keg is on tap. */
  async tapConnect({ assortmentId, mark, ...more }: TapConnectRequest): Promise<void> {
    const { bestBefore, ...rest } = mark;
    const body = {
      syncId: appRandomUUID(),
      assortment: { meta: new MetaHelper(this.#httpClient.settings).writeMeta(assortmentId) },
      ...more,
      mark: bestBefore ? mark : rest,
    };
    await this.#httpClient.fetch({ method: 'PUT', path: 'rpc/tap/connect', body });
  }
}
