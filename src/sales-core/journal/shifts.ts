import type { Kopecks } from '#shared/domain/money.ts';
import type { CoreDatabase, Statement } from './database.ts';

/** A retail shift as the till's book keeps it. */
export interface Shift {
  readonly id: string;
  readonly number: number;
  readonly openedAt: number;
  readonly closedAt?: number;
  /**
   * The cash that lay in the drawer when the shift was closed: others take some out, or put some in, before the next one.
   */
  readonly drawer?: Kopecks;
  /** The fiscal register was asked to open or close the shift, and may have done so. */
  readonly asked?: 'open' | 'close';
  /** What the cashier puts in when opening the shift; kept until that is booked. */
  readonly deposit?: Kopecks;
  /** The cashier is closing the shift, and takes out so much; kept until the end of that is seen. */
  readonly payout?: Kopecks;
  /** When the fiscal register was asked to close the shift; absent in what an earlier version has kept. */
  readonly askedAt?: number;
  /** The receipts that were put aside until then go with this close. */
  readonly isFinal?: boolean;
  readonly isReconciliationMissing?: boolean;
  /** Another fiscal register was connected since: the state of its own shift says nothing of this one yet. */
  readonly isMoved?: true;
  /** The fiscal register that was connected since may still have this shift open, which is over. */
  readonly leftShiftId?: string;
}

export const isRunning = (shift: Shift | undefined): shift is Shift & { readonly closedAt?: undefined } =>
  shift !== undefined && shift.closedAt === undefined && shift.asked !== 'open';

/** The newest shifts come last in the table: a clock that was set back would hide the new one behind the old one. */
export async function newestShifts(database: Pick<CoreDatabase, 'all'>): Promise<Shift[]> {
  const rows = (await database.all('SELECT obj FROM shift ORDER BY rowid DESC LIMIT 2', [])) as { obj: string }[];
  return rows.map(({ obj }) => JSON.parse(obj));
}

export const saveShift = (shift: Shift): Statement => ({
  sql: `INSERT INTO shift (id, json_version, obj, opened, closed) VALUES (?, 1, ?, ?, ?)
    ON CONFLICT (id) DO UPDATE SET obj = excluded.obj, closed = excluded.closed`,
  params: [shift.id, JSON.stringify(shift), shift.openedAt, shift.closedAt ?? null],
});

export const removeShift = (id: string): Statement => ({ sql: 'DELETE FROM shift WHERE id = ?', params: [id] });

/** The shift keeps a no: as long as no totals were compared, the terminal's next ones hold its payments, too. */
export const FORGET_RECONCILIATION: Statement = {
  sql: `UPDATE shift SET obj = json_set(obj, '$.isReconciliationMissing', json('false'))
    WHERE obj LIKE '%"isReconciliationMissing":true%'`,
  params: [],
};
