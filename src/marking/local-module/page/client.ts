import type { PiotOfflineValidation } from '../../check-libraries/local-module/local-module-check.ts';
import type {
  PiotOfflineModuleStatusDetails,
  ReplicationStatusDocInfo,
} from '../../check-libraries/local-module/status.ts';
import type { VRPiotClient } from '../../marks-check/vr-client.ts';

export type LocalModuleStatus = Lowercase<PiotOfflineModuleStatusDetails['status']>;

/** How much of one list the module holds. */
type ReplicationEntry = { serverDocCount?: number; localDocCount?: number } | null | undefined;

/** Nothing for an entry that tells nothing: the record leaves it out. */
export function formatReplicationStatus(part: ReplicationStatusDocInfo | null | undefined): ReplicationEntry {
  if (!part) return null;
  const { serverDocCount, localDocCount } = part;
  const counts = Object.entries({ serverDocCount, localDocCount }).filter(([, count]) => typeof count === 'string');
  return counts.length > 0 ? Object.fromEntries(counts.map(([name, count]) => [name, Number(count)])) : undefined;
}

function toStatusRecord(details: PiotOfflineModuleStatusDetails) {
  const { version, status, requiresDownload, lastSyncTimestamp, inst, replicationStatus } = details;
  const lastSync = Number(lastSyncTimestamp);
  return {
    version,
    status: status.toLowerCase() as LocalModuleStatus,
    requiresDownload,
    lastUpdate: lastSync,
    lastSync,
    inst,
    dbState: {
      blocked_series: formatReplicationStatus(replicationStatus?.blockedSeries),
      blocked_gtin: formatReplicationStatus(replicationStatus?.blockedGtin),
      blocked_cis: formatReplicationStatus(replicationStatus?.blockedCis),
    },
  };
}

type MarksClient = Pick<VRPiotClient, 'instance'>;

let marksClient: MarksClient | undefined;

/** The page's marks check client, whose library speaks to the module too. */
export const providePiotClient = (client: MarksClient) => {
  marksClient = client;
};

function getModule(): PiotOfflineValidation {
  const module = marksClient?.instance?.localModule;
  if (!module) throw new Error('Клиент для ЛМ ЧЗ не проинициализирован');
  return module;
}

/** Asks the library as it is configured at each call. */
const client = {
  /** The library holds the token already. */
  init: async (_token: string) => getModule().initialization(),
  status: async () => toStatusRecord(await getModule().getStatus()),
  config: async (): Promise<unknown> => JSON.parse(await getModule().configJson()),
  stats: async (): Promise<unknown> => JSON.parse(await getModule().statsJson()),
  async outCheck(_mark: string): Promise<never> {
    throw new Error('Не поддерживается клиентом');
  },
};
export type ChZLocalModuleClient = typeof client;

/** Nothing until the marks check is configured. */
export const getChZLocalModuleClient = (): ChZLocalModuleClient | null => (marksClient?.instance ? client : null);
