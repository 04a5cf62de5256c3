import { existsSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import SQLite from 'better-sqlite3';
import { logger } from '#shared/logger/logger.ts';
import type { Connection } from './database.ts';

const isDamage = (failure: unknown) =>
  /^SQLITE_(CORRUPT|NOTADB)/.test((failure as { code?: string } | null)?.code ?? '');

/** Beside a database in which a statement has met damage: the next start looks for it. */
const noteOf = (path: string) => `${path}.damaged`;

export const isNotedAsDamaged = (path: string) => existsSync(noteOf(path));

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

/** Takes a database out of the way, or what is left of it; answers where it lies now, or nothing without any file. */
export function setAside(path: string): string | undefined {
  const files = filesOf(path);
  const kept = path.replace(/\.sqlite$/, `.damaged-${Date.now()}.sqlite`);
  for (const name of files) renameSync(join(dirname(path), name), kept + name.slice(basename(path).length));
  rmSync(noteOf(path), { force: true });
  return files.length > 0 ? kept : undefined;
}

/** After so many unreadable rows in a row there is nothing left of a table. */
const MOST_LOST = 10_000;

/** What came into being at this register: the rest has the number of a load, and the service sends it again. */
const OWN_TABLES = `SELECT name, EXISTS (SELECT 1 FROM pragma_table_info(list.name) WHERE name = 'load_version') AS isLoaded
  FROM pragma_table_list AS list
  WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite%' AND name NOT IN ('migrations', 'bulk_load')`;

/** Copies all that can still be read of this register's own rows, one by one. */
export function rescue(kept: string, connection: Connection) {
  const old = tryTo(() => new SQLite(kept));
  if (!old) return;
  // Opens what is left of a file that was cut off.
  tryTo(() => old.unsafeMode().pragma('writable_schema=1'));
  connection.pragma('foreign_keys=0');
  for (const { name, isLoaded } of connection.prepare(OWN_TABLES).all() as { name: string; isLoaded: number }[]) {
    const own = isLoaded ? 'AND load_version = -1' : '';
    const select = tryTo(() => old.prepare<number, StoredRow>(`SELECT * FROM ${name} WHERE rowid = ? ${own}`));
    if (!select) continue;
    const last = tryTo(() => Number(old.prepare(`SELECT max(rowid) FROM ${name}`).pluck().get())) ?? Infinity;
    connection.transaction(() => {
      for (let id = 1, lost = 0; id <= last && lost < MOST_LOST; id++) {
        const found = tryTo(() => ({ row: select.get(id) }));
        lost = found ? 0 : lost + 1;
        if (found?.row) tryTo(() => insert(connection, name, found.row!));
      }
    })();
  }
  // Without the note of how far the last load came, everything is loaded.
  connection.exec("DELETE FROM settings WHERE id = 'synchronisation'");
  connection.pragma('foreign_keys=1');
  old.close();
}

type StoredRow = Record<string, unknown>;

function insert(connection: Connection, table: string, row: StoredRow) {
  // Damage within a text would be found by whoever needs it.
  if ('obj' in row) JSON.parse(String(row.obj));
  const columns = Object.keys(row);
  return connection
    .prepare(`INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()})`)
    .run(...Object.values(row));
}

/** Nothing for a part that can't be read: the next one may be whole. */
function tryTo<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
