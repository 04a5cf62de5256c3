import type { HttpClient } from '#api/client.ts';
import { ServicePath } from '#api/contract.ts';
import { httpClient } from '#api/page/http-client.ts';
import { persistData } from '#shared/page/persist-data.ts';
import { processKind } from '#shared/utils/process-kind.ts';
import { isAbortedError } from '#shared/utils/request-errors.ts';
import { batchFeatureFlagsChanges, isFeatureFlagEnabled, resetRemoteFeatureFlags } from '../state.ts';
import { FLAGS, isFlag } from '../table.ts';
import { createFlagChangeEvent, featureFlagsBusClient, setFeatureFlag } from './flags.ts';

/** What the service tells of its features; those that are no flags of ours are skipped. */
type RemoteFeatures = Record<string, { active?: unknown } | null>;

/** The flags as the service wants them for the signed-in account. */
export class RemoteFeatureFlagsService {
  readonly #httpClient: Pick<HttpClient, 'fetch'>;
  readonly #persistData: Pick<typeof persistData, 'load'>;
  #loading = new AbortController();

  constructor(client: Pick<HttpClient, 'fetch'>, cache: Pick<typeof persistData, 'load'>) {
    this.#httpClient = client;
    this.#persistData = cache;
  }

  /** Out of reach, the service's last answer counts. */
  async refreshRemoteFeatureFlags(): Promise<void> {
    this.cancelRemoteFeatureFlagsRequest();
    if (!isFeatureFlagEnabled('useRemoteFeatureFlags')) return;
    const { signal } = this.#loading;
    const ask = () =>
      this.#httpClient.fetch<RemoteFeatures>({ method: 'GET', path: ServicePath.configuration }, { signal });
    try {
      const features = await this.#persistData.load('feature-flags', ask, { signal });
      if (signal.aborted) return;
      applyRemoteFeatureFlags(
        Object.fromEntries(Object.entries(features ?? {}).map(([name, feature]) => [name, feature?.active])),
      );
    } catch (failure) {
      if (!isAbortedError(failure)) throw failure;
    }
  }

  cancelRemoteFeatureFlagsRequest() {
    this.#loading.abort();
    this.#loading = new AbortController();
  }
}

export const remoteFeatureFlagsService = new RemoteFeatureFlagsService(httpClient, persistData);

export const remoteFeatureFlagsApi = {
  refreshRemoteFeatureFlags: () => remoteFeatureFlagsService.refreshRemoteFeatureFlags(),
  cancelRemoteFeatureFlagsRequest: () => remoteFeatureFlagsService.cancelRemoteFeatureFlagsRequest(),
};

/** Takes over what is a flag of ours and new; what was set by hand stays. */
export function applyRemoteFeatureFlags(flags: Record<string, unknown>) {
  batchFeatureFlagsChanges(() => {
    for (const [key, value] of Object.entries(flags)) {
      if (isFlag(key) && typeof value === 'boolean' && value !== FLAGS[key].enabled)
        setFeatureFlag(key, value, 'remote');
    }
  }, 'результат применения загруженных флагов');
}

/** Ends the remote values; settles when the main process has ended them too. */
export async function resetFeatureFlags(): Promise<void> {
  if (processKind() !== 'renderer') throw new Error('resetRemoteFeatureFlags доступен только в renderer-процессе');
  remoteFeatureFlagsApi.cancelRemoteFeatureFlagsRequest();
  for (const flag of resetRemoteFeatureFlags()) {
    window.dispatchEvent(createFlagChangeEvent({ flag, enabled: isFeatureFlagEnabled(flag) }));
  }
  await featureFlagsBusClient.resetRemoteFeatureFlags();
}
