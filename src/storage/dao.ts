import type { DbOperations, Row, SqlParams, SqlValue } from './contract.ts';

/** What an access object needs of a database: the bus client of the page, or that of the main process. */
export type DbClient = {
  [Name in 'all' | 'get' | 'run']: (
    sql: string,
    params: SqlParams | undefined,
  ) => Promise<Awaited<ReturnType<DbOperations[Name]>>>;
};

type Values = readonly SqlValue[] | readonly [Readonly<Record<string, SqlValue>>];

/** Base of the access objects: SQL with positional values, or with one record of named ones. */
export class DAO {
  protected readonly client: DbClient;

  constructor(client: DbClient) {
    this.client = client;
  }

  queryAll<Result = Row>(sql: string, ...params: Values): Promise<Result[]> {
    return this.client.all(sql, params) as Promise<Result[]>;
  }

  queryOne<Result = Row>(sql: string, ...params: Values): Promise<Result | undefined> {
    return this.client.get(sql, params) as Promise<Result | undefined>;
  }

  run(sql: string, ...params: Values): Promise<void> {
    return this.client.run(sql, params);
  }
}
