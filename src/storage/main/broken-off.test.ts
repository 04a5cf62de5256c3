import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { Database } from './database.ts';
import { prepareAccount, prepareDatabase } from './prepare.ts';

const files = vi.hoisted(() => ({ beforeChange() {} }));
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  const told =
    <Args extends unknown[]>(change: (...args: Args) => void) =>
    (...args: Args) => {
      files.beforeChange();
      change(...args);
    };
  return {
    ...fs,
    renameSync: told(fs.renameSync),
    unlinkSync: told(fs.unlinkSync),
    writeFileSync: told(fs.writeFileSync),
  };
});

const ALL_SCRIPTS = join(import.meta.dirname, '../../migrations');
const OPERATIONS = 500;
const DOCUMENTS = 50;
const folder = mkdtempSync(join(tmpdir(), 'broken-off-'));
const old = join(folder, 'old.sqlite');
afterAll(() => rmSync(folder, { recursive: true }));

/** The scripts of an older version. */
function scriptsBefore(end: string) {
  const scripts = join(folder, `before-${end}`);
  mkdirSync(scripts);
  for (const name of readdirSync(ALL_SCRIPTS).filter((script) => script < end)) {
    cpSync(join(ALL_SCRIPTS, name), join(scripts, name));
  }
  return scripts;
}
/** The last one indexes all operations. */
const SCRIPTS = scriptsBefore('018');

beforeAll(() => {
  prepareDatabase(old, scriptsBefore('017'));
  const database = new Database();
  database.init(old);
  const number = `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${OPERATIONS})`;
  const sale = `json_object('comment', 'Хлеб', 'body', json_object('document', json_object('name', '1-' || n)))`;
  database.exec(`${number} INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, obj)
      SELECT n, 'open', 'sale', 'done', n, 1, 0, ${sale} FROM numbers;
    ${number} INSERT INTO documents (id, type, obj) SELECT n, 'sale', '{}' FROM numbers WHERE n <= ${DOCUMENTS};
    INSERT INTO shift (id, json_version, obj, opened) VALUES ('open', 1, '{}', 1);`);
  database.close();
});

function countAll(path: string) {
  const database = new Database();
  database.init(path);
  const count = (table: string) => database.prepare(`SELECT count(*) AS count FROM ${table}`).get();
  const found = ['operation', "operation_fts_idx('хлеб')", 'documents', 'shift'].map(count);
  database.close();
  return found;
}

it.each([
  ['upgrade', 'ready'],
  ['rescue', 'rescued'],
] as const)('loses nothing, whenever the %s is broken off', (work, kind) => {
  const home = join(folder, work);
  mkdirSync(home);
  const path = join(home, 'retail_shop.sqlite');
  cpSync(old, path);
  if (work === 'rescue') writeFileSync(`${path}.damaged`, '');

  // What a kill would leave: before each change of a file, and at each tenth of the work.
  const left: string[] = [];
  const keep = () => {
    left.push(join(folder, `${work}-${left.length}`));
    cpSync(home, left.at(-1)!, { recursive: true });
  };
  files.beforeChange = keep;
  const prepared = prepareAccount(path, SCRIPTS, ({ percent }) => percent % 10 === 0 && keep());
  files.beforeChange = () => {};
  expect(prepared.kind).toBe(kind);
  expect(left.length).toBeGreaterThanOrEqual(10);

  const whole = [OPERATIONS, OPERATIONS, DOCUMENTS, 1].map((count) => ({ count }));
  for (const found of [home, ...left]) {
    prepareAccount(join(found, basename(path)), SCRIPTS);
    expect(countAll(join(found, basename(path))), found).toEqual(whole);
  }
});
