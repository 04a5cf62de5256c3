/*
 * Carries out the database operations that arrive over the bus, all on the one shared connection.
 * A page first has an account's file prepared, which may create, update or rescue it, and then
 * opens it. Each statement is prepared anew, its parameters are turned into values the library
 * takes, and it is read or run depending on whether it returns rows. The exported handlers wrap
 * all of this to note damage in the open file.
 */
import { basename, dirname, join, resolve } from 'node:path';
import type { Handlers } from '#bus/contract.ts';
import { getAppPath, getUserdataPath } from '#shared/run/registry.ts';
import type { DbOperations, Row, SqlParams, SqlValue, Statement } from '../contract.ts';
import { isNotedAsDamaged, noteDamage } from './damage.ts';
import { db } from './database.ts';
import { prepareInThread } from './preparation.ts';
import { openAccount } from './prepare.ts';

const ACCOUNT_FILE = /^retail_[\w-]+\.sqlite$/;

/** A page may open the databases of accounts and no other file of this machine. */
function checkAccountPath(path: string) {
  // Resolved first, so that `../retail_1.sqlite` shows the folder it really leads to.
  if (dirname(resolve(path)) !== resolve(getUserdataPath()) || !ACCOUNT_FILE.test(basename(path))) {
    throw new Error(`Недопустимый путь к базе данных: ${path}`);
  }
}

const toStored = (value: SqlValue) => (typeof value === 'boolean' ? Number(value) : (value ?? null));

type PreparedStatement = ReturnType<typeof db.prepare>;

/** The library refuses flags and absent values, a name in the text that the record lacks, and `all` for a change. */
function prepare(sql: string) {
  const statement = db.prepare(sql);
  const names = Array.from(sql.matchAll(/[@:$](\w+)/g), ([, name]) => name as string);
  const bind = (params: SqlParams = []): unknown[] => {
    const [named] = params;
    // Bytes are an object too, but one positional value and no record of names.
    return typeof named === 'object' && named !== null && !(named instanceof Uint8Array)
      ? [Object.fromEntries(names.map((name) => [name, toStored(named[name])]))]
      : (params as SqlValue[]).map(toStored);
  };
  return <Answer>(params: SqlParams | undefined, read: (query: PreparedStatement, values: unknown[]) => Answer) => {
    // A statement without rows runs and answers undefined, which `all` and `values` turn into an
    // empty list.
    if (statement.reader) return read(statement, bind(params));
    statement.run(...bind(params));
  };
}

const readAll = (query: PreparedStatement, values: unknown[]) => query.all(...values);

function runBatch(statements: readonly Statement[]) {
  db.getConnection().transaction(() => {
    for (const statement of statements) {
      const execute = prepare(statement.sql);
      // A statement with neither rows nor params still runs once, with nothing bound.
      for (const params of 'rows' in statement ? statement.rows : [statement.params]) execute(params, readAll);
    }
  })();
}

const handlers: Handlers<DbOperations> = {
  initDb(path) {
    checkAccountPath(path);
    db.init(path);
  },
  closeDb: () => db.close(),
  prepareDb(path) {
    checkAccountPath(path);
    // Lets go of the file so that it can be moved, and keeps the next line from calling it ready.
    if (isNotedAsDamaged(path)) db.close();
    if (db.path === path) return { kind: 'ready' };
    const scripts = join(getAppPath(), 'migrations');
    return openAccount(path, scripts) ?? prepareInThread(path, scripts);
  },
  preparing() {},
  run(sql, params) {
    prepare(sql)(params, readAll);
  },
  all: (sql, params) => (prepare(sql)(params, readAll) ?? []) as Row[],
  values: (sql, params) =>
    (prepare(sql)(params, (query, values) => query.raw(true).all(...values)) ?? []) as unknown[][],
  get: (sql, params) => prepare(sql)(params, (query, values) => query.get(...values)) as Row | undefined,
  batch: runBatch,
};

export const dbBusHandlers = Object.fromEntries(
  Object.entries(handlers).map(([name, handle]) => [
    name,
    (...args: unknown[]) => noteDamage(db.path, () => (handle as (...args: unknown[]) => unknown)(...args)),
  ]),
) as unknown as Handlers<DbOperations>;
