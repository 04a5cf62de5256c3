import { closeSync, existsSync, fsyncSync, openSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import SQLite from 'better-sqlite3';
import { logger } from '#shared/logger/logger.ts';
import { moveFileSync } from '#shell/node/files.ts';
import type { DbProgress, PreparedDb } from '../contract.ts';
import {
  forgetDamage,
  isNotedAsDamaged,
  noteDamage,
  removeDatabase,
  rescue,
  setAside,
  setDamagedAside,
} from './damage.ts';
import { type Connection, Database, db } from './database.ts';

const MIGRATIONS_TABLE = 'CREATE TABLE IF NOT EXISTS migrations (id INTEGER PRIMARY KEY, name TEXT NOT NULL)';

const scriptsOf = (folder: string) =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.sql'))
    .sort();

/** What a register can't open without. All of it is short: damage here is found before anybody works. */
const READ_AT_START = ['settings', 'cashier', 'product_folder', 'shift', 'documents', 'deferred_receipt'];

/** Hears how far work has come that somebody waits for. */
export type TellProgress = (progress: DbProgress) => void;

/** Tells at once what begins, and then each percent. */
function byPercent(work: DbProgress['work'], tell: TellProgress) {
  let last = 0;
  tell({ work, percent: last });
  return (done: number, total: number) => {
    const percent = Math.floor((100 * done) / Math.max(total, 1));
    if (percent !== last) tell({ work, percent });
    last = percent;
  };
}

/** The scripts call it for each of many rows: `progress(row, rows)`. */
const offerProgress = (connection: Connection, tell: (done: number, total: number) => void) =>
  connection.function('progress', (done, total) => {
    tell(Number(done), Number(total));
    return 1;
  });

function missingScripts(connection: Connection, folder: string) {
  connection.exec(MIGRATIONS_TABLE);
  const applied = new Set(connection.prepare('SELECT name FROM migrations').pluck().all());
  return scriptsOf(folder).filter((name) => !applied.has(name));
}

/** Creates the file when it is missing and applies the scripts that it doesn't have yet. */
export function prepareDatabase(path: string, scriptsFolder: string, tell: TellProgress = () => {}) {
  new SQLite(path).close();
  withDatabase(path, (prepared) => {
    const connection = prepared.getConnection();
    const missing = missingScripts(connection, scriptsFolder);
    const tellPercent = byPercent('update', tell);
    let finished = 0;
    offerProgress(connection, (done, total) => tellPercent(finished + done / total, missing.length));
    // All or none: where a script of a new version fails, the version before finds its file as it was.
    connection.transaction(() => {
      for (const name of missing) {
        connection.exec(readFileSync(join(scriptsFolder, name), 'utf8'));
        connection.prepare('INSERT INTO migrations (name) VALUES (?)').run(name);
        finished += 1;
      }
    })();
  });
}

/** Opens an account's file that is ready, and makes one that is missing: both take a moment. Nothing for any other. */
export function openAccount(path: string, scriptsFolder: string): PreparedDb | undefined {
  if (isNotedAsDamaged(path)) return undefined;
  const isNew = !existsSync(path) || statSync(path).size === 0;
  // What a lost file has left beside it may hold its last sales.
  const remains = isNew && setAside(path);
  if (remains) logger.error('От базы данных остались только спутники', { remains });
  try {
    return noteDamage(path, () => {
      if (isNew) prepareDatabase(path, scriptsFolder);
      const isReady = withDatabase(path, (found) => {
        if (missingScripts(found.getConnection(), scriptsFolder).length > 0) return false;
        for (const name of READ_AT_START) found.prepare(`SELECT max(obj) FROM ${name}`).get();
        return true;
      });
      return isReady ? { kind: isNew ? 'new' : 'ready' } : undefined;
    });
  } catch (failure) {
    if (isNotedAsDamaged(path)) return undefined;
    throw failure;
  }
}

/** Makes an account's file ready whatever it takes: minutes for a damaged one with the sales of years. */
export function prepareAccount(path: string, scriptsFolder: string, tell: TellProgress = () => {}): PreparedDb {
  const opened = openAccount(path, scriptsFolder);
  if (opened) return opened;
  if (isNotedAsDamaged(path)) return rescueAccount(path, scriptsFolder, tell);
  try {
    noteDamage(path, () => prepareDatabase(path, scriptsFolder, tell));
  } catch (failure) {
    if (!isNotedAsDamaged(path)) throw failure;
  }
  return prepareAccount(path, scriptsFolder, tell);
}

/** Makes the new file beside its place, which it takes when it is whole. */
function takeOver(kept: string, path: string, scriptsFolder: string, tell: TellProgress) {
  const unfinished = `${path}.new`;
  removeDatabase(unfinished);
  try {
    prepareDatabase(unfinished, scriptsFolder);
    withDatabase(unfinished, (fresh) => {
      const connection = fresh.getConnection();
      // Nobody would miss this file: it needs no safety until it is whole, and then the disk's word for it.
      connection.pragma('journal_mode=MEMORY');
      connection.pragma('synchronous=OFF');
      rescue(kept, connection, byPercent('rescue', tell));
    });
    flush(unfinished);
    moveFileSync(unfinished, path);
  } catch (failure) {
    // Mostly the disk is full, and a half of it helps nobody.
    removeDatabase(unfinished);
    throw failure;
  }
}

/** Puts a new file in the place of a damaged one. Whenever it is broken off, the next start takes it up. */
function rescueAccount(path: string, scriptsFolder: string, tell: TellProgress): PreparedDb {
  const kept = setDamagedAside(path);
  logger.error('Повреждённая база данных сохранена', { kept });
  if (!existsSync(path)) takeOver(kept, path, scriptsFolder, tell);
  forgetDamage(path);
  return withDatabase(path, (fresh) => ({
    kind: 'rescued',
    documents: Number(fresh.prepare('SELECT count(*) FROM documents').pluck().get()),
  }));
}

function flush(path: string) {
  const file = openSync(path, 'r+');
  fsyncSync(file);
  closeSync(file);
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
  offerProgress(database.getConnection(), () => {});
  for (const name of scriptsOf(migrationsPath)) database.exec(readFileSync(join(migrationsPath, name), 'utf8'));
}

export function closeTestDatabase() {
  db.close();
}
