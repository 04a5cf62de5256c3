import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import SQLite from 'better-sqlite3';
import { logger } from '#shared/logger/logger.ts';
import { moveFileSync, removeFile } from '#shell/node/files.ts';
import type { Connection } from './database.ts';

const codeOf = (failure: unknown) => (failure as { code?: string } | null)?.code ?? '';
const isDamage = (failure: unknown) => /^SQLITE_(CORRUPT|NOTADB)/.test(codeOf(failure));

/**
 * Stands beside a damaged database until another one has taken its place with all that could be rescued: a start that
 * finds it begins with that, or goes on. It holds the number under which the damaged file is kept, once there is one.
 */
const noteOf = (path: string) => `${path}.damaged`;

export const isNotedAsDamaged = (path: string) => existsSync(noteOf(path));
export const forgetDamage = (path: string) => removeFile(noteOf(path));

/** Runs the work; when it meets damage in the file, the next start begins with a new one. */
export function noteDamage<Result>(path: string | undefined, work: () => Result): Result {
  try {
    return work();
  } catch (failure) {
    if (path && isDamage(failure) && !isNotedAsDamaged(path)) {
      logger.error('База данных повреждена', { path }, failure);
      writeFileSync(noteOf(path), '');
    }
    throw failure;
  }
}

/** The files of a database, its companions before it: beside another file their pages would be taken for its own. */
function filesOf(path: string): string[] {
  const name = basename(path);
  const names = readdirSync(dirname(path)).filter((file) => file === name || file.startsWith(`${name}-`));
  return names.sort().reverse();
}

export function removeDatabase(path: string) {
  for (const name of filesOf(path)) removeFile(join(dirname(path), name));
}

/** Takes a database out of the way, or what is left of it; answers where it lies now, or nothing without any file. */
export function setAside(path: string, number = String(Date.now())): string | undefined {
  const files = filesOf(path);
  const kept = path.replace(/\.sqlite$/, `.damaged-${number}.sqlite`);
  for (const name of files) moveFileSync(join(dirname(path), name), kept + name.slice(basename(path).length));
  return files.length > 0 ? kept : undefined;
}

/** Takes the damaged database out of the way once, however often that is interrupted; answers where it lies. */
export function setDamagedAside(path: string): string {
  let number = readFileSync(noteOf(path), 'utf8');
  if (!number) {
    number = String(Date.now());
    // Once: on a full disk a second writing would only empty it.
    writeFileSync(noteOf(path), number, { flush: true });
  }
  const kept = path.replace(/\.sqlite$/, `.damaged-${number}.sqlite`);
  // The file itself goes last: where it lies there, all has been moved, and another one may stand in its place.
  if (!existsSync(kept)) setAside(path, number);
  return kept;
}

/** After so many unreadable rows in a row there is nothing left of a table. */
const MOST_LOST = 10_000;

/**
 * What came into being at this register: the rest has the number of a load, and the service sends it again. The
 * operations come last: their index names the shifts.
 */
const OWN_TABLES = `SELECT name, EXISTS (SELECT 1 FROM pragma_table_info(list.name) WHERE name = 'load_version') AS isLoaded
  FROM pragma_table_list AS list
  WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite%' AND name NOT IN ('migrations', 'bulk_load')
  ORDER BY name = 'operation'`;

const columnsOf = (connection: Connection, table: string) =>
  connection.prepare('SELECT name FROM pragma_table_info(?)').pluck().all(table) as string[];

/** Copies all that can still be read of this register's own rows, one by one; `tell` hears how far that is. */
export function rescue(kept: string, connection: Connection, tell: (done: number, total: number) => void) {
  const old = tryTo(() => new SQLite(kept, { fileMustExist: true }));
  if (!old) return;
  // Opens what is left of a file that was cut off.
  tryTo(() => old.unsafeMode().pragma('writable_schema=1'));
  connection.pragma('foreign_keys=0');
  const tables = (connection.prepare(OWN_TABLES).all() as { name: string; isLoaded: number }[]).map((table) => ({
    ...table,
    last: tryTo(() => Number(old.prepare(`SELECT max(rowid) FROM ${table.name}`).pluck().get())),
  }));
  const total = tables.reduce((sum, { last = 0 }) => sum + last, 0);
  let done = 0;
  for (const { name, isLoaded, last } of tables) {
    // Another version may have had other columns.
    const known = tryTo(() => columnsOf(old, name)) ?? [];
    const columns = columnsOf(connection, name).filter((column) => known.includes(column));
    const own = isLoaded ? 'AND load_version = -1' : '';
    const select = tryTo(() =>
      old.prepare<number, unknown[]>(`SELECT ${columns.join()} FROM ${name} WHERE rowid = ? ${own}`).raw(),
    );
    if (!select) continue;
    // A row keeps its place: others name it by that.
    const insert = connection.prepare(
      `INSERT INTO ${name} (rowid, ${columns.join()}) VALUES (?, ${columns.map(() => '?').join()})`,
    );
    const text = columns.indexOf('obj');
    connection.transaction(() => {
      for (let id = 1, lost = 0; id <= (last ?? Infinity) && lost < MOST_LOST; id++) {
        const found = tryTo(() => ({ row: select.get(id) }));
        lost = found ? 0 : lost + 1;
        if (found?.row && isWhole(found.row[text])) insertReadable(() => insert.run(id, ...found.row!));
        if (last !== undefined) tell(++done, total);
      }
    })();
  }
  // What belongs to a lost row would stay for good.
  for (const { table, rowid } of connection.pragma('foreign_key_check') as { table: string; rowid: number }[]) {
    connection.prepare(`DELETE FROM ${table} WHERE rowid = ?`).run(rowid);
  }
  // Without the note of how far the last load came, everything is loaded.
  connection.exec("DELETE FROM settings WHERE id = 'synchronisation'");
  connection.pragma('foreign_keys=1');
  old.close();
}

/** Damage within a text would be found by whoever needs it. */
const isWhole = (text: unknown) => text === undefined || tryTo(() => JSON.parse(String(text))) !== undefined;

/** Passes over a row that breaks the table's rules; a full disk ends the work, which begins anew with the next start. */
function insertReadable(insert: () => unknown) {
  try {
    insert();
  } catch (failure) {
    if (!codeOf(failure).startsWith('SQLITE_CONSTRAINT')) throw failure;
  }
}

/** Nothing for a part that can't be read: the next one may be whole. */
function tryTo<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
