import SQLite from 'better-sqlite3';
import { sqlExtensions } from './functions.ts';

export type Connection = SQLite.Database;

const IN_MEMORY = ':memory:';

function openDatabase(path: string): Connection {
  const connection = new SQLite(path, { fileMustExist: path !== IN_MEMORY });
  try {
    return prepareConnection(connection);
  } catch (failure) {
    // On Windows nobody could move a damaged file out of the way while it is open.
    connection.close();
    throw failure;
  }
}

function prepareConnection(connection: Connection): Connection {
  for (const { name, options, cb } of sqlExtensions) connection.function(name, options, cb);
  connection.pragma('journal_mode=WAL');
  connection.pragma('recursive_triggers=1');
  connection.pragma('wal_checkpoint(PASSIVE)');
  connection.pragma('foreign_keys=1');
  // In pages: a load changes the same ones again and again, and most of its time went into copying them back.
  connection.pragma('wal_autocheckpoint=8000');
  // A paid sale must survive the power cut.
  connection.pragma('synchronous=FULL');
  return connection;
}

/** Holds the one connection to the account's database. */
export class Database {
  connection: Connection | undefined;
  path: string | undefined;

  init(path: string) {
    if (this.connection && path === this.path) return;
    this.close();
    this.connection = openDatabase(path);
    this.path = path;
  }

  close() {
    this.connection?.close();
    this.connection = undefined;
    this.path = undefined;
  }

  getConnection(): Connection {
    if (!this.connection) throw new Error('Не удается подключиться к базе данных');
    return this.connection;
  }

  prepare(sql: string) {
    return this.getConnection().prepare<unknown[], unknown>(sql);
  }

  exec(sql: string) {
    this.getConnection().exec(sql);
  }
}

export const db = new Database();

/** Fails where the library can't load, as one that was made for another Node. */
export function tryDatabase() {
  openDatabase(IN_MEMORY).close();
}
