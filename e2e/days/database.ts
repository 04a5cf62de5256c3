/*
 * Gives each call a new SQLite file, copied from one template that the first call migrates, so
 * later days skip the migrations. All files lie in one temporary folder that is removed when the
 * process exits. The handle wraps synchronous calls in promises, and disposing it closes the
 * connection before its files are deleted.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CoreDatabase } from '#sales-core/journal/database.ts';
import { Database } from '#storage/main/database.ts';
import { prepareDatabase } from '#storage/main/prepare.ts';

const folder = mkdtempSync(join(tmpdir(), 'register-days-'));
process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
const template = join(folder, 'retail_template.sqlite');
let days = 0;

/** An account's database on a real file, for one day. */
export function openDayDatabase(): CoreDatabase & Disposable {
  if (days === 0) prepareDatabase(template, 'src/migrations');
  const path = join(folder, `retail_day-${++days}.sqlite`);
  copyFileSync(template, path);
  const database = new Database();
  database.init(path);
  // The program ends here, never the machine.
  database.exec('PRAGMA synchronous = OFF');
  return {
    all: async (sql, params) => database.prepare(sql).all(...params),
    run: async (sql, params) => database.prepare(sql).run(...params),
    batch: async (statements) =>
      database.getConnection().transaction(() => {
        for (const { sql, params } of statements) database.prepare(sql).run(...params);
      })(),
    [Symbol.dispose]() {
      database.close();
      // A write-ahead log and its index may lie beside the main file; force lets absent ones pass.
      for (const end of ['', '-wal', '-shm']) rmSync(path + end, { force: true });
    },
  };
}
