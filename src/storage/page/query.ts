import { createConnection, type QueryDb } from '../query-db.ts';
import { dbBusClient } from './client.ts';

/** What `setQueryDb` is given after each `initDb`. */
export const accountConnection = createConnection(dbBusClient);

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
