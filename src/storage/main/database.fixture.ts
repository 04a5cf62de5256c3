import type { SqlValue } from '../contract.ts';
import { Database } from './database.ts';
import { initializeTestDatabase } from './prepare.ts';

type Statement = { readonly sql: string; readonly params: readonly SqlValue[] };

/** An account's new database, in memory and beside all others: what an ended program still writes reaches none of them. */
export function openTestDatabase() {
  const database = new Database();
  initializeTestDatabase('src/migrations', ':memory:', database);
  const prepared = new Map<string, ReturnType<typeof database.prepare>>();
  /** Days of sales ask the same again and again. */
  function prepare(sql: string) {
    const statement = prepared.get(sql) ?? database.prepare(sql);
    prepared.set(sql, statement);
    return statement;
  }
  const run = ({ sql, params }: Statement) => prepare(sql).run(...params);
  return {
    all: async (sql: string, params: readonly SqlValue[]) => prepare(sql).all(...params),
    run: async (sql: string, params: readonly SqlValue[]) => run({ sql, params }),
    batch: async (statements: readonly Statement[]) =>
      database.getConnection().transaction(() => statements.forEach(run))(),
    [Symbol.dispose]: () => database.close(),
  };
}
