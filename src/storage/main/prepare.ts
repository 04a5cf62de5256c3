import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import SQLite from 'better-sqlite3';
import { logger } from '#shared/logger/logger.ts';
import type { PreparedDb } from '../contract.ts';
import { isNotedAsDamaged, noteDamage, rescue, setAside } from './damage.ts';
import { Database, db } from './database.ts';

const MIGRATIONS_TABLE = 'CREATE TABLE IF NOT EXISTS migrations (id INTEGER PRIMARY KEY, name TEXT NOT NULL)';

const scriptsOf = (folder: string) =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.sql'))
    .sort();

/** What a register can't open without. All of it is short: damage here is found before anybody works. */
const READ_AT_START = ['settings', 'cashier', 'product_folder', 'shift', 'documents', 'deferred_receipt'];

/** Creates the file when it is missing and applies the scripts that it doesn't have yet. */
export function prepareDatabase(path: string, scriptsFolder: string) {
  new SQLite(path).close();
  withDatabase(path, (prepared) => {
    const connection = prepared.getConnection();
    connection.exec(MIGRATIONS_TABLE);
    const applied = new Set(connection.prepare('SELECT name FROM migrations').pluck().all());
    for (const name of scriptsOf(scriptsFolder).filter((script) => !applied.has(script))) {
      const script = readFileSync(join(scriptsFolder, name), 'utf8');
      // One transaction: after a power cut a script is there with its row, or not at all.
      connection.transaction(() => {
        connection.exec(script);
        connection.prepare('INSERT INTO migrations (name) VALUES (?)').run(name);
      })();
    }
  });
}

/** Makes an account's file ready, also where it is missing or damaged. */
export function prepareAccount(path: string, scriptsFolder: string): PreparedDb {
  const isNew = !existsSync(path) || statSync(path).size === 0;
  // What a lost file has left beside it may hold its last sales.
  const remains = isNew && setAside(path);
  if (remains) logger.error('От базы данных остались только спутники', { remains });
  try {
    if (!isNotedAsDamaged(path)) {
      noteDamage(path, () => {
        prepareDatabase(path, scriptsFolder);
        withDatabase(path, (found) => {
          for (const name of READ_AT_START) found.prepare(`SELECT max(obj) FROM ${name}`).get();
        });
      });
      return { kind: isNew ? 'new' : 'ready' };
    }
  } catch (failure) {
    if (!isNotedAsDamaged(path)) throw failure;
  }
  const file = setAside(path)!;
  logger.error('Повреждённая база данных сохранена', { file });
  prepareDatabase(path, scriptsFolder);
  return withDatabase(path, (fresh) => {
    rescue(file, fresh.getConnection());
    return { kind: 'rescued', documents: Number(fresh.prepare('SELECT count(*) FROM documents').pluck().get()) };
  });
}

function withDatabase<Result>(path: string, use: (database: Database) => Result): Result {
  const database = new Database();
  database.init(path);
  try {
    return use(database);
  } finally {
    database.close();
  }
}

/** Builds the register's database for automated runs. */
export function initializeTestDatabase(migrationsPath: string, databasePath = ':memory:', database = db) {
  database.init(databasePath);
  database.exec(MIGRATIONS_TABLE);
  for (const name of scriptsOf(migrationsPath)) database.exec(readFileSync(join(migrationsPath, name), 'utf8'));
}

export function closeTestDatabase() {
  db.close();
}
