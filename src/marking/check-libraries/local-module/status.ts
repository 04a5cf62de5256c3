/*
 * Turns the status answer of either protocol into one form for callers. The V2 mapping does the
 * work; the V1 mapping renames its replication block, passes through V2's and then puts back what
 * only V1 tells. Numbers become strings on the way, and null stays distinct from zero.
 */
import type { StatusV1, StatusV2 } from './records.ts';

export type PiotOfflineModuleStatus =
  'READY' | 'INITIALIZATION' | 'NOT_CONFIGURED' | 'SYNC_ERROR' | 'FAILURE' | 'UNKNOWN';

/** The module's own words for its states; case counts. */
const STATES: ReadonlyMap<string, PiotOfflineModuleStatus> = new Map([
  ['ready', 'READY'],
  ['initialization', 'INITIALIZATION'],
  ['not_configured', 'NOT_CONFIGURED'],
  ['sync_error', 'SYNC_ERROR'],
  ['failure', 'FAILURE'],
]);

/** How much of one list the module holds; counts and times are texts of digits. */
export interface ReplicationStatusDocInfo {
  /** "-1": the module gives none. */
  localDocCount: string;
  /**
   * Null under V2, whose reader supplies no server count.
   */
  serverDocCount: string | null;
  timeLagTimestamp: string | null;
}

/**
 * Taken from the V2 reader, so a list added there must also be mapped in `mapStatusV2` to compile.
 */
type Lists = NonNullable<StatusV2['dbState']>;

export interface PiotOfflineModuleStatusDetails {
  inst: string;
  lastSyncTimestamp: string;
  status: PiotOfflineModuleStatus;
  replicationStatus: Record<keyof Lists, ReplicationStatusDocInfo | null> | null;
  /** The module asks for its database; protocol V2 doesn't tell. */
  requiresDownload: boolean | null;
  version: string;
}

/**
 * Tests for null and not for falsehood, so that 0 becomes "0" and isn't lost.
 */
const digits = (value: number | null) => (value === null ? null : String(value));

/**
 * A null list stays null as a whole. In a present one, a local count of 0 gives "0" and a null one
 * "-1".
 */
const toDocInfo = (info: Lists[keyof Lists]): ReplicationStatusDocInfo | null =>
  info && {
    localDocCount: digits(info.localDocCount) ?? '-1',
    serverDocCount: digits(info.serverDocCount),
    timeLagTimestamp: digits(info.timeLag),
  };

/**
 * A state that `STATES` doesn't hold, even "Ready" with a capital, becomes UNKNOWN and doesn't
 * fail.
 */
export function mapStatusV2(answer: StatusV2): PiotOfflineModuleStatusDetails {
  const { inst, lastSync, status, dbState, version } = answer;
  return {
    inst,
    lastSyncTimestamp: String(lastSync),
    status: STATES.get(status) ?? 'UNKNOWN',
    replicationStatus: dbState && {
      blockedSeries: toDocInfo(dbState.blockedSeries),
      blockedGtin: toDocInfo(dbState.blockedGtin),
      blockedCis: toDocInfo(dbState.blockedCis),
    },
    requiresDownload: null,
    version,
  };
}

/**
 * `requiresDownload` must follow the spread, which would otherwise overwrite it with V2's null.
 */
export function mapStatusV1(answer: StatusV1): PiotOfflineModuleStatusDetails {
  return {
    ...mapStatusV2({ ...answer, dbState: answer.replicationStatus }),
    requiresDownload: answer.requiresDownload,
  };
}
