import { apiConnection } from '#api/client.ts';
import { DravikError } from '#api/errors.ts';
import { httpClientWithOfflineMode, syncBusClient } from '#api/page/clients.ts';
import type { SyncType } from '#api/sync/contract.ts';
import { syncMetric } from '#maintenance/metrics/page/metrics.ts';
import { afresh } from '#shared/utils/turns.ts';
import type { SettingsManager } from './settings-manager.ts';
import { statusStore } from './status.ts';

interface Edges {
  /** Ends with the sign-in. */
  readonly signal: AbortSignal;
  sendDocuments(): Promise<void>;
  loadSettings(): Promise<void>;
  /** Takes up what has been loaded, wherever it is kept in memory. */
  takeUp(): Promise<void>;
  readonly settingsManager: Pick<SettingsManager, 'updateLastSyncDate'>;
  onAuthExpired(): void;
}

/** Loads what has changed at the service until somebody asks; by hand, everything. */
export function createSynchronisation(edges: Edges) {
  const { signal, sendDocuments, loadSettings, takeUp, settingsManager, onAuthExpired } = edges;

  const load = async (type: SyncType) => {
    const run = async (stage: string, work: () => Promise<unknown>) => {
      syncMetric.mark(`${stage}_started`, { type });
      await work();
      syncMetric.mark(`${stage}_finished`, { type });
    };
    // What comes back then knows of them.
    await run('send_data', () => Promise.all([sendDocuments(), httpClientWithOfflineMode.retrySend()]));
    // New prices don't wait for settings that can't be read: those before stay in force.
    const [settings] = await Promise.allSettled([run('remote_settings', loadSettings)]);
    signal.throwIfAborted();
    await syncBusClient.load({ type, authorization: apiConnection.authorization });
    await takeUp();
    if (settings.status === 'rejected') throw settings.reason;
  };

  return afresh(async (type: SyncType): Promise<void> => {
    syncMetric.begin();
    statusStore.setState((status) => ({ ...status, isSyncing: true }));
    try {
      await load(type);
      await settingsManager.updateLastSyncDate(new Date());
      statusStore.setState((status) => ({ ...status, isOutdated: false, loadedAt: performance.now() }));
      syncMetric.finish();
    } catch (failure) {
      if (failure instanceof DravikError && failure.kind === 'auth-error') onAuthExpired();
      else statusStore.setState((status) => ({ ...status, isOutdated: true }));
      throw failure;
    } finally {
      statusStore.setState((status) => ({ ...status, isSyncing: false, progress: undefined }));
    }
  });
}
