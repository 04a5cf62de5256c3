// Runs first in each process of a register: while the file FULL_DISK exists, nothing more is written.
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import SQLite from 'better-sqlite3';

const isFull = () => fs.existsSync(process.env.FULL_DISK);

/** `fail` says how the disk refuses: at once, or by a promise. */
function refuse(owner, names, fail) {
  for (const name of names) {
    const write = owner[name];
    owner[name] = function (...values) {
      return isFull() && !this?.readonly ? fail() : write.apply(this, values);
    };
  }
}
const noSpace = () => Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
refuse(fs.promises, ['writeFile', 'appendFile', 'copyFile', 'mkdir'], async () => {
  throw noSpace();
});
refuse(fs, ['writeFileSync', 'appendFileSync', 'copyFileSync', 'mkdirSync'], () => {
  throw noSpace();
});
syncBuiltinESMExports();

refuse(Object.getPrototypeOf(new SQLite(':memory:').prepare('SELECT 1')), ['run'], () => {
  throw new SQLite.SqliteError('database or disk is full', 'SQLITE_FULL');
});
