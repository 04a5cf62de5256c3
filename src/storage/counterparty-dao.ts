import type { CounterpartyRecord } from '#shared/domain/counterparty.ts';
import { localDigits } from '#shared/format/phone.ts';
import type { SqlValue } from './contract.ts';
import { DAO } from './dao.ts';
import { nameBeginsQuery, wordsQuery } from './search-text.ts';
import { COUNTED_DEBT } from './unsent-changes.ts';

export type CounterpartyPage = { totalCount: number; data: CounterpartyRecord[] };

/** The version of a row that the service doesn't know yet: no load takes it away. */
const OWN = -1;

/** A telephone, or the number of a card: digits, however they are grouped. */
export const isNumber = (text: string) => /^[\s()+-]*\d[\d\s()+-]*$/.test(text);

/** People write the same number with its prefix or without. */
const phoneQuery = (text: string) => (isNumber(text) ? `"${localDigits(text)}"*` : undefined);

/** Writes a buyer down who was made at this register. `isKnown`: the service has him too. */
export function saveCounterparty(row: Readonly<Record<string, SqlValue>>, isKnown: boolean) {
  const columns = [...Object.keys(row), 'json_version', 'load_version'];
  return {
    sql: `INSERT OR REPLACE INTO counterparty (${columns.join()}) VALUES (${columns.map(() => '?').join()})`,
    params: [...Object.values(row).map((value) => value ?? null), 0, isKnown ? 0 : OWN],
  };
}

/**
 * Keeps for an outage what buyers owe at the service by now, with what is on its way there at this moment; the next load of all
 * buyers tells it anew.
 */
export const keepDebts = (debts: readonly { readonly id: string; readonly debt: number }[]) => ({
  sql: `
    WITH told AS (
      SELECT value ->> 'id' AS buyer, max(0, (value ->> 'debt') + coalesce(
        (SELECT sum(${COUNTED_DEBT}) FROM unsent_change WHERE uuid = substr(value ->> 'id', 3, 36)), 0)) AS debt
      FROM json_each(?)
    )
    UPDATE counterparty SET obj = json_set(obj, '$.debt', told.debt)
      FROM told WHERE id = buyer AND coalesce(obj ->> '$.debt', 0) != told.debt`,
  params: [JSON.stringify(debts)],
});

/** Finds buyers in the account's database. */
export class CounterpartyDao extends DAO {
  /**
   * By words of the name or e-mail, by any part of phone or card number; everybody for an empty text. Whose name begins so
   * comes first. `isOwn`: only those whom the service doesn't know yet.
   */
  async search(text: string, offset: number, limit: number, isOwn = false): Promise<CounterpartyPage> {
    const query = phoneQuery(text) ?? wordsQuery(text);
    if (!query && text) return { totalCount: 0, data: [] };
    const meets = query
      ? 'rowid IN (SELECT rowid FROM counterparty_fts_idx WHERE counterparty_fts_idx MATCH ?)'
      : 'true';
    const found = `WHERE ${meets}${isOwn ? ` AND load_version = ${OWN}` : ''}`;
    const values = query ? [query] : [];
    const meant = query ? [nameBeginsQuery(text, 'begun')] : [];
    const meantFirst = query
      ? 'rowid IN (SELECT rowid FROM counterparty_fts_idx WHERE counterparty_fts_idx MATCH ?) DESC,'
      : '';
    const [count, rows] = await Promise.all([
      this.queryOne<{ count: number }>(`SELECT count(*) AS count FROM counterparty ${found}`, ...values),
      this.queryAll<{ obj: string }>(
        `SELECT obj FROM counterparty ${found} ORDER BY ${meantFirst} name, rowid LIMIT ? OFFSET ?`,
        ...values,
        ...meant,
        limit,
        offset,
      ),
    ]);
    return { totalCount: count?.count ?? 0, data: rows.map(({ obj }) => JSON.parse(obj)) };
  }

  /** How many the service doesn't know yet. Those whose document has arrived are its own from now on. */
  async countOwn(): Promise<number> {
    await this.run(
      `UPDATE counterparty SET load_version = 0
       WHERE load_version = ${OWN} AND substr(id, 3, 36) NOT IN (SELECT id FROM documents)`,
    );
    const row = await this.queryOne<{ count: number }>(
      `SELECT count(*) AS count FROM counterparty WHERE load_version = ${OWN}`,
    );
    return row?.count ?? 0;
  }
}
