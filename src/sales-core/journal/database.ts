import type { SqlValue } from '#storage/contract.ts';

export interface Statement {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

/** All of these or none. */
export type Write = (...statements: readonly Statement[]) => Promise<void>;

/** The account's database, as the core needs it. */
export interface CoreDatabase {
  all(sql: string, params: readonly SqlValue[]): Promise<unknown[]>;
  run(sql: string, params: readonly SqlValue[]): Promise<unknown>;
  /** All statements or none. */
  batch(statements: readonly Statement[]): Promise<unknown>;
}
