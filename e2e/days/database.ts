import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CoreDatabase } from '#sales-core/sale/journal.ts';
import { Database } from '#storage/main/database.ts';
import { prepareDatabase } from '#storage/main/prepare.ts';

/** An account's database on a real file, for one day. */
export function openDayDatabase(): CoreDatabase & Disposable {
  const folder = mkdtempSync(join(tmpdir(), 'register-day-'));
  const path = join(folder, 'retail_day.sqlite');
  prepareDatabase(path, 'src/migrations');
  const database = new Database();
  database.init(path);
  return {
    all: async (sql, params) => database.prepare(sql).all(...params),
    run: async (sql, params) => database.prepare(sql).run(...params),
    batch: async (statements) =>
      database.getConnection().transaction(() => {
        for (const { sql, params } of statements) database.prepare(sql).run(...params);
      })(),
    [Symbol.dispose]() {
      database.close();
      rmSync(folder, { recursive: true });
    },
  };
}
