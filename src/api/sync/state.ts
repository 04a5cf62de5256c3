import type { Statement } from '#storage/contract.ts';

/** What the database holds of the service's lists. */
export type SyncState = {
  /** The number of the last full load; 0 before the first one. */
  version: number;
  /** The service's time from which the next load asks for changes. */
  moment?: string;
  /** A full load that has begun and not ended; the next start goes on where it stopped. */
  running?: {
    version: number;
    moment: string;
    finished: string[];
    /** Its goods come with their codes. Older versions of the register wrote those in the end. */
    hasCodes?: boolean;
    /** The last row written of the stage under way. */
    offsetId?: string;
    /** How many rows of that stage are written. */
    done?: number;
  };
};

const ID = 'synchronisation';

export const SELECT_STATE = { sql: 'SELECT obj, json_version FROM settings WHERE id = ?', params: [ID] } as const;

/** A state of another layout of rows counts as none: everything is loaded again. So does a load without codes. */
export function readState(row: { obj?: unknown; json_version?: unknown } | undefined, jsonVersion: number): SyncState {
  const state = row ? (JSON.parse(String(row.obj)) as SyncState) : { version: 0 };
  const { running } = state;
  const isKnown = row === undefined || (row.json_version === jsonVersion && (!running || running.hasCodes));
  return isKnown ? state : { version: running?.version ?? state.version };
}

export const writeState = (state: SyncState, jsonVersion: number): Statement => ({
  sql: `INSERT INTO settings (id, json_version, obj) VALUES (?, ?, ?)
    ON CONFLICT (id) DO UPDATE SET json_version = excluded.json_version, obj = excluded.obj`,
  params: [ID, jsonVersion, JSON.stringify(state)],
});
