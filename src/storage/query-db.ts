import type { DbOperations, SqlParams } from './contract.ts';

type Method = 'run' | 'get' | 'all' | 'values';
type Answer<Name extends Method> = Promise<Awaited<ReturnType<DbOperations[Name]>>>;

/** A connection as queries use it. */
export type QueryDb = {
  prepare(sql: string): { [Name in Method]: (...params: SqlParams) => Answer<Name> };
};

/** A connection over a client of the database's bus; one of its own could wait for the main process's for ever. */
export const createConnection = (
  client: {
    [Name in Method]: (sql: string, params: SqlParams | undefined) => Answer<Name>;
  },
): QueryDb => ({
  prepare: (sql) => ({
    run: (...params) => client.run(sql, params),
    get: (...params) => client.get(sql, params),
    all: (...params) => client.all(sql, params),
    values: (...params) => client.values(sql, params),
  }),
});
