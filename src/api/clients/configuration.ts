/*
 * Asks the service for its configuration and adds the region that a header of the answer names.
 * The header gets out through a variable that a callback fills during the request, so the two are
 * joined only after the await. A failed request is answered from a saved value instead.
 */
import type { HttpClient } from '../client.ts';
import type { ServiceConfiguration } from '../contract.ts';

const REGION_HEADER = 'x-dravik-content-region';

export type ConfigurationInfo = Omit<Partial<ServiceConfiguration>, 'onlineFiscalization'> & {
  onlineFiscalization?: unknown;
  contentRegion?: string;
};

export class ConfigurationClient {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;
  readonly #savedOnlineFiscalization: () => unknown;

  constructor(httpClient: Pick<HttpClient, 'fetch'>, savedOnlineFiscalization: () => unknown) {
    this.#httpClient = httpClient;
    this.#savedOnlineFiscalization = savedOnlineFiscalization;
  }

  /** Never fails: what the register knows stands in for a service that is away. So it says nothing about the sign-in. */
  async getConfigurationInfo(): Promise<ConfigurationInfo> {
    let contentRegion: string | undefined;
    try {
      // The await keeps a rejection inside this try; a promise returned bare would bypass the
      // catch.
      const configuration = await this.#httpClient.fetch<ServiceConfiguration>(
        { method: 'GET', path: 'configuration' },
        {
          onResponse: ({ headers }) => {
            contentRegion = headers.get(REGION_HEADER)?.trim();
          },
        },
      );
      return { ...configuration, contentRegion };
    } catch {
      // The saved value is read only now, at the failure, and contentRegion is left out.
      return { marking__ru: { active: true }, onlineFiscalization: this.#savedOnlineFiscalization() };
    }
  }
}
