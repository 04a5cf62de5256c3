import type { DbOperations, SqlParams } from '../contract.ts';
import { dbBusClient } from './client.ts';

type Operation<Name extends 'run' | 'get' | 'all' | 'values'> = (
  ...params: SqlParams
) => Promise<Awaited<ReturnType<DbOperations[Name]>>>;

export type QueryDb = {
  prepare(sql: string): { [Name in 'run' | 'get' | 'all' | 'values']: Operation<Name> };
};

/** The main process's one connection as the page's queries use it; a second connection could wait for the first for ever. */
export const accountConnection: QueryDb = {
  prepare: (sql) => ({
    run: (...params) => dbBusClient.run(sql, params),
    get: (...params) => dbBusClient.get(sql, params),
    all: (...params) => dbBusClient.all(sql, params),
    values: (...params) => dbBusClient.values(sql, params),
  }),
};

// On the global object: the sales core is a program of its own and must reach the same slot.
const slot = globalThis as { accountQueryDb?: QueryDb };

/** Hands over the signed-in account's connection; needed anew after each `closeDb`. */
export async function setQueryDb(connection: QueryDb) {
  if (typeof connection?.prepare !== 'function') {
    throw new Error('Ожидается соединение с SQLite, у которого есть операция prepare');
  }
  slot.accountQueryDb = connection;
}

export function getQueryDb(): QueryDb {
  if (!slot.accountQueryDb) {
    throw new Error(
      'База данных построителя запросов не задана: вызовите setQueryDb до первого запроса. Отдельного соединения через межпроцессные вызовы больше нет: оно зависало на второй копии базы',
    );
  }
  return slot.accountQueryDb;
}

export function resetQueryDb() {
  slot.accountQueryDb = undefined;
}
