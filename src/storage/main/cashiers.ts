/*
 * Keeps the cashiers and answers pages that ask for them over a bus. Each request becomes two
 * reads, one for the rows of a page and one for the total, which are joined into one answer. Both
 * go through the main process's database client, so an account's database must be open first. Rows
 * leave as the record parsed from their stored text, together with that text.
 */
import type { Handlers } from '#bus/contract.ts';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { CASHIERS_BUS_CHANNEL, type CashierPage, type CashierRecord, type CashiersOperations } from '../contract.ts';
import { DAO } from '../dao.ts';
import { wordsQuery } from '../search-text.ts';
import { dbBusClientMain } from './bus.ts';

type CashierRow = { obj: string; json_version: number };

type NewCashier = CashierRow & {
  uid: string;
  name: string;
  first_name: string | null;
  middle_name: string | null;
  load_version: number;
};

export class CashierDAO extends DAO {
  static mapRawCashiersData(rows: readonly CashierRow[]): CashierRecord[] {
    // The raw part is set last and so wins over a field of that name in the parsed record; one
    // text that is no JSON fails the whole page.
    return rows.map(({ obj, json_version }) => ({ ...JSON.parse(obj), rawData: { obj, json_version } }));
  }

  insertCashier(cashier: NewCashier) {
    return this.run(
      `INSERT INTO cashier (obj, uid, name, first_name, middle_name, json_version, load_version)
       VALUES (@obj, @uid, @name, @first_name, @middle_name, @json_version, @load_version)`,
      cashier,
    );
  }

  /**
   * Takes the offset before the limit, the other way round than getCashiers: both are numbers, so
   * the compiler notices no mix-up.
   */
  async searchCashier(searchText: string, offset: number, limit: number): Promise<CashierRecord[]> {
    const query = wordsQuery(searchText);
    if (!query) return this.getCashiers(limit, offset);
    // The row number comes last, or equal ranks would repeat rows on the next page.
    const rows = await this.queryAll<CashierRow>(
      `SELECT cashier.* FROM cashier_fts_idx AS found JOIN cashier ON cashier.rowid = found.rowid
       WHERE cashier_fts_idx MATCH ?
       ORDER BY found.rank, cashier.name, cashier.rowid LIMIT ? OFFSET ?`,
      query,
      limit,
      offset,
    );
    return CashierDAO.mapRawCashiersData(rows);
  }

  async getCashiers(limit: number, offset: number): Promise<CashierRecord[]> {
    const rows = await this.queryAll<CashierRow>(
      'SELECT * FROM cashier ORDER BY name, rowid LIMIT ? OFFSET ?',
      limit,
      offset,
    );
    return CashierDAO.mapRawCashiersData(rows);
  }

  /** How many cashiers the text finds; all of them for a text without words. */
  async countCashiers(searchText = ''): Promise<number> {
    // Built from the text the same way as in searchCashier, so that the total belongs to the same
    // matches as the rows.
    const query = wordsQuery(searchText);
    const row = query
      ? await this.queryOne<{ count: number }>(
          'SELECT count(*) AS count FROM cashier_fts_idx WHERE cashier_fts_idx MATCH ?',
          query,
        )
      : await this.queryOne<{ count: number }>('SELECT count(*) AS count FROM cashier');
    return row?.count ?? 0;
  }
}

export const cashierDAO = new CashierDAO(dbBusClientMain);

/**
 * Both reads have begun before this waits; when either fails, there is no answer at all.
 */
async function page(...answers: [Promise<number>, Promise<CashierRecord[]>]): Promise<CashierPage> {
  const [totalCount, data] = await Promise.all(answers);
  return { totalCount, data };
}

export const cashiersBusHandlers: Handlers<CashiersOperations> = {
  searchCashier: (searchText, offset, limit) =>
    page(cashierDAO.countCashiers(searchText), cashierDAO.searchCashier(searchText, offset, limit)),
  getCashiers: (limit, offset) => page(cashierDAO.countCashiers(), cashierDAO.getCashiers(limit, offset)),
};

export const cashiersBus = createBus(CASHIERS_BUS_CHANNEL, cashiersBusHandlers, createWindowTransport());
