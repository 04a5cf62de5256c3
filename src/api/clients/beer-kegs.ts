/*
 * Reports a keg connected to a tap by one PUT, handed to a client that can work offline. The body
 * joins a new syncId, the assortment's meta written from the settings and the mark, and that
 * client's promise is returned as it is.
 */
import { appRandomUUID } from '#shared/run/ids.ts';
import type { ApiSettings } from '../client.ts';
import { ServicePath } from '../contract.ts';
import { MetaHelper } from '../meta.ts';
import type { HttpClientWithOfflineMode } from '../offline-queue.ts';

export type TapConnectRequest = {
  /** An entity id. */
  assortmentId: string;
  mark: { cis: string; moment: string; bestBefore?: string; tap: string; volume: unknown };
};

export class BeerKegsClient {
  readonly #settings: ApiSettings;
  readonly #httpClient: Pick<HttpClientWithOfflineMode, 'put'>;

  constructor(settings: ApiSettings, httpClient: Pick<HttpClientWithOfflineMode, 'put'>) {
    this.#settings = settings;
    this.#httpClient = httpClient;
  }

  /** Tells the service that a keg is on tap; false when it can't hear now and is told later. */
  tapConnect({ assortmentId, mark, ...more }: TapConnectRequest): Promise<boolean> {
    // An absent or empty bestBefore leaves its key out of the mark: '' sends only cis, moment, tap
    // and volume.
    const { bestBefore, ...rest } = mark;
    const body = {
      syncId: appRandomUUID(),
      assortment: { meta: new MetaHelper(this.#settings).writeMeta(assortmentId) },
      ...more,
      mark: bestBefore ? mark : rest,
    };
    return this.#httpClient.put({ path: ServicePath.tapConnect, body });
  }
}
