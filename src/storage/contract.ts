import type { Channel } from '#bus/contract.ts';

export type SqlValue = string | number | bigint | boolean | Uint8Array | null | undefined;
/** Values for "?" in their order, or one record of values for "@name". */
export type SqlParams = readonly SqlValue[] | readonly [Readonly<Record<string, SqlValue>>];
export type Row = Record<string, unknown>;

/** One statement of a batch: run once with `params`, or once for each entry of `rows`. */
export type Statement =
  { readonly sql: string; readonly params?: SqlParams } | { readonly sql: string; readonly rows: readonly SqlParams[] };

/**
 * How the account's file was found. `new`: there was none. `rescued`: it was damaged and lies beside the new one; what
 * could be read of this register's own rows was taken over, `documents` of them on their way to the service.
 */
export type PreparedDb = { kind: 'ready' | 'new' } | { kind: 'rescued'; documents: number };

/** Work on the account's file that takes its time: bringing it up to date, or rescuing what can be read of it. */
export type DbProgress = { work: 'update' | 'rescue'; percent: number };

export type DbOperations = {
  initDb(path: string): void;
  closeDb(): void;
  /** Creates the account's file when it is missing and brings its tables up to date. */
  prepareDb(path: string): PreparedDb;
  /** How far `prepareDb` is, while somebody has to wait for it. */
  preparing(progress: DbProgress): void;
  run(sql: string, params: SqlParams | undefined): void;
  all(sql: string, params: SqlParams | undefined): Row[];
  values(sql: string, params: SqlParams | undefined): unknown[][];
  get(sql: string, params: SqlParams | undefined): Row | undefined;
  /** All statements in one transaction, or none. */
  batch(statements: readonly Statement[]): void;
};
export const DB_BUS_CHANNEL: Channel<DbOperations> = 'dbBus';

/** A cashier as the list shows it, with the row that it was read from. */
export type CashierRecord = {
  id: string;
  uid: string;
  lastName: string;
  firstName?: string;
  middleName?: string;
  rawData: { obj: string; json_version: number };
};
export type CashierPage = { totalCount: number; data: CashierRecord[] };

export type CashiersOperations = {
  searchCashier(searchText: string, offset: number, limit: number): CashierPage;
  getCashiers(limit: number, offset: number): CashierPage;
};
export const CASHIERS_BUS_CHANNEL: Channel<CashiersOperations> = 'cashiersBus';
