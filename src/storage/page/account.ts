import { logger } from '#shared/logger/logger.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { dbBusClient } from './client.ts';
import { resetQueryDb } from './query.ts';

/** Where the account's database lies. */
export const accountDbPath = (id: string) => `${getUserdataPath()}/retail_${id}.sqlite`;

let openAccount: string | undefined;

/** The account whose database is open, while one is. */
export const getOpenAccount = () => openAccount;

/** Opens and closes the account's database for this page. */
export const dbApiClient = {
  async initDb(id: string) {
    openAccount = undefined;
    try {
      await dbBusClient.initDb(accountDbPath(id));
      openAccount = id;
    } catch (failure) {
      logger.error('[dbApi] не удалось открыть БД в main-процессе', failure);
      throw failure;
    }
  },

  async closeDb() {
    openAccount = undefined;
    try {
      await dbBusClient.closeDb();
    } catch (failure) {
      logger.error('[dbApi] закрытие БД через шину завершилось ошибкой', failure);
    } finally {
      resetQueryDb();
    }
  },
};
