/*
 * Tests the storage on real files in a temporary folder, with the real migration scripts and the
 * client of the main process, so no window is needed. One account's database is opened for the
 * whole run, and a test that opens another must open this one again before it ends. The first
 * group covers updating, damage, rescue and the handling of statements; the others cover the
 * searches for cashiers, goods and buyers. Each search group fills in its own rows beforehand, and
 * its last test may change or delete them, so the order within a group matters.
 */
import {
  closeSync,
  cpSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import SQLite from 'better-sqlite3';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { registry } from '#shared/run/registry.ts';
import { AssortmentDao } from '../assortment-dao.ts';
import { CounterpartyDao, keepDebts, saveCounterparty } from '../counterparty-dao.ts';
import { dbBusClientMain as client } from './bus.ts';
import { cashierDAO, cashiersBusHandlers } from './cashiers.ts';
import { Database, db } from './database.ts';
import { sendDelay } from './functions.ts';
import { prepareAccount, prepareDatabase } from './prepare.ts';

const SCRIPTS = join(import.meta.dirname, '../../migrations');
const folder = mkdtempSync(join(tmpdir(), 'storage-'));
/**
 * Has to fit the pattern for account files and lie directly in the user data folder, or the
 * handlers refuse it.
 */
const path = join(folder, 'retail_shop-1.sqlite');

beforeAll(async () => {
  registry.userdataPath = folder;
  // The handlers look for `migrations` below the app path, hence the parent of the scripts'
  // folder.
  registry.appPath = join(SCRIPTS, '..');
  // Preparing creates the file; opening alone would fail, as it demands that the file exists.
  await client.prepareDb(path);
  await client.initDb(path);
});

afterAll(() => {
  // Closed before the folder goes: Windows deletes no file that is open.
  db.close();
  rmSync(folder, { recursive: true });
});

/**
 * The record may lack a code or an article: the handlers bind null for a name that only the SQL
 * has. One flag fills all four columns at the end.
 */
const insertGood = (id: string, name: string, more: { code?: string; article?: string; barcodes?: string } = {}) => ({
  sql: `INSERT INTO assortment (id, json_version, load_version, obj, name, code, article, attributes, barcodes,
          sold_by_weight, not_favorite, not_available, is_variant)
        VALUES (@id, 1, 1, '{}', @name, @code, @article, '', @barcodes, @weighed, @weighed, @weighed, @weighed)`,
  params: [{ id, name, barcodes: '', weighed: false, ...more }] as const,
});

/** Writes over a tenth of the file, from this share of it on. */
function overwrite(path: string, from: number) {
  const { size } = statSync(path);
  const file = openSync(path, 'r+');
  // With 0.5 this covers the stretch from 50 to 60 percent. The header at the front stays whole,
  // so the file still passes for a database.
  writeSync(file, Buffer.alloc(Math.floor(size / 10), 'x'), 0, undefined, Math.floor(size * from));
  closeSync(file);
}

/**
 * The handlers' type asks for a last argument that the cashiers' handlers never read.
 */
const context = {} as never;

describe('the database', () => {
  it('brings a file up to date that already holds goods, and leaves a finished one alone', () => {
    const some = join(folder, 'some');
    const old = join(folder, 'old.sqlite');
    mkdirSync(some);
    // A folder with just the first script yields a file as the oldest version would have left it.
    const [first] = readdirSync(SCRIPTS).sort();
    cpSync(join(SCRIPTS, first!), join(some, first!));
    prepareDatabase(old, some);
    db.init(old);
    // These rows are there before the later scripts run, so the searches below show that the index
    // holds them after the update.
    db.exec(`INSERT INTO assortment VALUES ('1', 1, 1, '{}', 'Кефир', '', '', '', '', 0, 0, 0, 0, NULL);
      INSERT INTO cashier VALUES ('1', 'Котова', 'Анна', NULL, '{}', 1, 1);`);
    db.close();
    // The second round finds no script missing; applying one again would add to the count of
    // migrations or fail.
    for (let start = 0; start < 2; start++) prepareDatabase(old, SCRIPTS);
    db.init(old);
    // Counts every entry of the folder, so it holds only while nothing but scripts lies there.
    expect(db.prepare('SELECT count(*) AS count FROM migrations').get()).toEqual({
      count: readdirSync(SCRIPTS).length,
    });
    for (const [index, word] of [
      ['assortment', 'кефир'],
      ['cashier', 'анна'],
    ]) {
      expect(db.prepare(`SELECT rowid FROM ${index}_fts_idx(?)`).all(word)).toHaveLength(1);
    }
    db.init(path);
  });

  it.each<[string, (path: string) => void, number]>([
    ['overwritten in the middle', (file) => overwrite(file, 0.5), 2],
    ['cut in half', (file) => truncateSync(file, Math.floor(statSync(file).size / 2)), 1],
    ['no database any more', (file) => writeFileSync(file, 'x'.repeat(10_000)), 0],
  ])('begins a new file for one that is %s, with what can be read of its own rows', async (name, damage, least) => {
    // The names have 25, 11 and 20 characters, which gives each case a file of its own with a name
    // the handlers accept.
    const id = `retail_damaged-${name.length}`;
    const file = join(folder, `${id}.sqlite`);
    expect(await client.prepareDb(file)).toEqual({ kind: 'new' });
    await client.initDb(file);
    const sql = 'INSERT INTO documents (id, type, obj) VALUES (?, ?, ?)';
    // They get the row numbers 1, 2 and 3 in this order, which the check after the rescue relies
    // on.
    const documents = ['first', 'gone', 'last'].map((text) => [text, 'entity/retaildemand', '{"sum":1}']);
    await client.batch([{ sql, rows: documents.slice(0, 2) }]);
    // About one and a half million characters of filler, so that the middle of the file belongs to
    // this table and not to the documents. Its load_version of 1 marks the rows as loaded, not as
    // the register's own.
    const rows = Array.from({ length: 3000 }, (_, index) => [`M_${index}`, 'x'.repeat(500)]);
    const insert = `INSERT INTO counterparty (id, json_version, load_version, name, obj) VALUES (?, 1, 1, ?, '{}')`;
    // The text of `torn` breaks off in the middle. The rescue must pass over that document, and
    // then also drop the change that refers to it.
    await client.batch([
      { sql: insert, rows },
      { sql, rows: documents.slice(2) },
      { sql, params: ['torn', 'entity/retaildemand', '{"su'] },
      { sql: "INSERT INTO unsent_change (document_id, uuid, debt) VALUES ('last', 'buyer', 1), ('torn', 'buyer', 2)" },
    ]);
    // Leaves a gap at row number 2: were the rescued rows numbered anew, `last` would move from 3
    // to 2.
    await client.run("DELETE FROM documents WHERE id = 'gone'", []);
    await client.run("INSERT INTO settings VALUES ('synchronisation', 1, '{}'), ('local_settings', 1, '{}')", []);
    // Closing the last connection brings the write-ahead log back into the file, so the damage is
    // done to a file that holds everything.
    await client.closeDb();
    damage(file);

    // Damage in the midst of the file is met by whoever reads there; the next start knows of it.
    const found = prepareAccount(file, SCRIPTS);
    // Only the short tables are read at the start, so damage among the buyers can go unseen and
    // the file counts as ready. Reading them through the client fails and leaves the note that
    // makes the next preparation a rescue.
    if (found.kind === 'ready') {
      await client.initDb(file);
      expect(() => client.all('SELECT name FROM counterparty', [])).toThrow('malformed');
      await client.closeDb();
    }
    const prepared = found.kind === 'ready' ? prepareAccount(file, SCRIPTS) : found;
    expect(prepared).toEqual({
      kind: 'rescued',
      documents: expect.any(Number),
    });
    await client.initDb(file);
    const kept = await client.values('SELECT id, rowid FROM documents', []);
    // Needed beside the next check, which an empty list would pass.
    expect(kept.length).toBeGreaterThanOrEqual(least);
    // Turned round on purpose: each row that was kept must be one of these two with its old
    // number, but not both have to be there.
    expect(Object.entries({ first: 1, last: 3 })).toEqual(expect.arrayContaining(kept));
    const ofLost = 'SELECT * FROM unsent_change WHERE document_id NOT IN (SELECT id FROM documents)';
    expect(await client.values(ofLost, [])).toEqual([]);
    // Loaded rows are left behind, since the service sends them again.
    expect(await client.values('SELECT id FROM counterparty', [])).toEqual([]);
    // Without this setting the next load fetches everything, which makes up for the rows left
    // behind.
    expect(await client.values("SELECT id FROM settings WHERE id = 'synchronisation'", [])).toEqual([]);
    // The file is open by now, so the answer is `ready` as soon as no note of damage lies beside
    // it.
    expect(await client.prepareDb(file)).toEqual({ kind: 'ready' });
    await client.initDb(path);
  });

  it('lets go of a file that is none, which Windows could not move otherwise', () => {
    const file = join(folder, 'none.sqlite');
    writeFileSync(file, 'x'.repeat(10_000));
    const close = vi.spyOn(SQLite.prototype, 'close');
    expect(() => new Database().init(file)).toThrow('not a database');
    // The one call comes from the failed opening itself: the new Database holds no connection yet
    // that its own close could reach.
    expect(close).toHaveBeenCalledOnce();
    close.mockRestore();
  });

  it('rescues what is known of kegs that are on no tap', async () => {
    const file = join(folder, 'retail_kegs.sqlite');
    await client.prepareDb(file);
    await client.initDb(file);
    await client.run("INSERT INTO former_keg VALUES ('code', 'keg', 30, 'then', '')", []);
    await client.closeDb();
    // An empty note is enough to have an intact file treated as damaged, so the rescue can be
    // tested on a row that is surely readable.
    writeFileSync(`${file}.damaged`, '');
    expect(prepareAccount(file, SCRIPTS).kind).toBe('rescued');
    await client.initDb(file);
    expect(await client.values('SELECT * FROM former_keg', [])).toEqual([['code', 'keg', 30, 'then', '']]);
    await client.initDb(path);
  });

  it('opens no file but those of accounts', async () => {
    // In turn a wrong beginning, a wrong ending, the folder above and a folder below.
    for (const name of ['other.sqlite', 'retail_1.sqlite.txt', '../retail_1.sqlite', 'some/retail_1.sqlite']) {
      // The client in the same process throws at once instead of returning a rejected promise, so
      // nothing is awaited here.
      expect(() => client.prepareDb(join(folder, name)), name).toThrow('Недопустимый путь');
      expect(() => client.initDb(join(folder, name)), name).toThrow('Недопустимый путь');
    }
  });

  it('has none open after a missing file', async () => {
    // The open database is closed before the new one is tried. After the failure no query may
    // reach the former account by mistake.
    expect(() => client.initDb(join(folder, 'retail_none.sqlite'))).toThrow();
    expect(() => client.all('SELECT 1', [])).toThrow('Не удается подключиться к базе данных');
    await client.initDb(path);
  });

  it('takes flags, absent values and names that the record lacks, and any kind of statement', async () => {
    await client.run('CREATE TABLE kinds (a, b, c)', undefined);
    // `b` is present but undefined and `c` is missing altogether; both are stored as null, and
    // true as 1. An insert has no rows to give, so `all` answers an empty list.
    expect(await client.all('INSERT INTO kinds VALUES (@a, @b, @c)', [{ a: true, b: undefined }])).toEqual([]);
    await client.run('SELECT * FROM kinds', []);
    expect(await client.get('SELECT * FROM kinds', [])).toEqual({ a: 1, b: null, c: null });
    expect(await client.values('SELECT a, c FROM kinds', [])).toEqual([[1, null]]);
    expect(await client.get('SELECT * FROM kinds WHERE a = ?', [2])).toBeUndefined();
  });

  it('writes a whole batch or nothing of it', async () => {
    const insert = 'INSERT INTO offline_requests VALUES (?, ?, ?)';
    const rows = [
      ['1', 'a', '{}'],
      ['2', 'b', '{}'],
    ] as const;
    // The second statement repeats the id `1` after two rows have gone in, so an empty table
    // proves that the transaction took those back.
    expect(() =>
      client.batch([
        { sql: insert, rows },
        { sql: insert, params: rows[0] },
      ]),
    ).toThrow('UNIQUE');
    expect(await client.all('SELECT * FROM offline_requests', [])).toEqual([]);
  });

  // Covers the change of formula: 12 attempts give 2 ** 12 * 10,000 = 40,960,000 ms, while 13 give
  // one half day, 43,200,000 ms, and each further one adds another.
  it.each([
    [0, 0],
    [1, 20_000],
    [12, 40_960_000],
    [13, 43_200_000],
    [14, 86_400_000],
  ])('waits after %i attempts', (attempts, delay) => {
    expect(sendDelay(attempts)).toBe(delay);
  });
});

describe('the search for cashiers', () => {
  const search = (text: string, offset = 0, limit = 100) =>
    cashiersBusHandlers.searchCashier(text, offset, limit, context);

  beforeAll(async () => {
    // All 150 share the last name; the even 75 are called Пётр and the odd 75 Иван. The numbered
    // middle name keeps each uid unique.
    const names = Array.from({ length: 150 }, (_, index) => ['Иванов', index % 2 ? 'Иван' : 'Пётр', `Номер${index}`]);
    for (const [lastName, firstName, middleName] of [...names, ['Ann&Co', 'Anna', ''], ['Абрамов', 'Яков', '']]) {
      const uid = `${lastName} ${firstName} ${middleName}`;
      await cashierDAO.insertCashier({
        obj: JSON.stringify({ id: uid, uid, lastName, firstName, middleName }),
        uid,
        name: lastName!,
        first_name: firstName!,
        middle_name: middleName!,
        json_version: 3,
        load_version: 1,
      });
    }
  });

  it('pages without repeating or losing a row, and counts all matches', async () => {
    // With equal last names the order hangs on rank and row number alone, which is where pages
    // could overlap. The sizes 60, 60 and 30 add up to 150.
    const pages = [await search('иванов', 0, 60), await search('иванов', 60, 60), await search('иванов', 120, 60)];
    expect(pages.map(({ totalCount, data }) => [totalCount, data.length])).toEqual([
      [150, 60],
      [150, 60],
      [150, 30],
    ]);
    expect(new Set(pages.flatMap(({ data }) => data.map(({ uid }) => uid))).size).toBe(150);
    // An offset beyond the end gives no rows, but still the full total.
    expect(await search('иванов', 500)).toEqual({ totalCount: 150, data: [] });
  });

  // `bdfy` is «иван» typed on the English layout and `фттф` is `anna` on the Russian one. «номер7»
  // is a beginning, so it finds 7 and 70 to 79, eleven in all. `OR` is sought as a word: a text
  // without words would count all 152.
  it.each([
    ['bdfy', 150],
    ['Петр', 75],
    ['фттф', 1],
    ['Ann&Co', 1],
    ['№ & иван номер7', 11],
    ['"OR* (', 0],
  ])('finds %s', async (text, count) => {
    expect((await search(text)).totalCount).toBe(count);
  });

  it('lists all by last name for a text without words', async () => {
    const { totalCount, data } = await search(' - ', 0, 2);
    // The 150 and the two others; Latin letters sort before Cyrillic ones.
    expect([totalCount, data.map(({ lastName }) => lastName)]).toEqual([152, ['Ann&Co', 'Абрамов']]);
    expect(data[0]!.rawData).toEqual({ obj: expect.stringContaining('"Anna"'), json_version: 3 });
    expect(await cashiersBusHandlers.getCashiers(2, 0, context)).toEqual({ totalCount, data });
  });
});

describe('the search for goods', () => {
  const goods = new AssortmentDao(client);

  beforeAll(async () => {
    await client.batch([
      insertGood('milk', 'Молоко «Луговое» 3,2%, 0,93 л', {
        code: '00042',
        article: 'МЛ-77/1',
        barcodes: '4600000000015 46000019',
      }),
      insertGood('chocolate', 'Шоколад молочный "Ёлочка"', { code: '00107', article: 'AB007-X' }),
      insertGood('shirt', 'Рубашка Black & White, р. 48'),
      { sql: 'INSERT INTO gtin (gtin_code, assortment_id) VALUES (?, ?)', params: ['04600000000015', 'milk'] },
    ]);
  });

  // `vjkj` stands for «моло», which begins a word in both names, and `идфсл` for `black`. `07x`
  // lies within `AB007-X` once case and the hyphen are ignored. Signs alone find nothing here,
  // whereas the cashiers' search then lists everybody.
  it.each([
    ['the name', 'молоко луговое', ['milk']],
    ['beginnings of words in any order', 'луг мол', ['milk']],
    ['the wrong layout', 'vjkj', ['milk', 'chocolate']],
    ['the wrong layout, the other way', 'идфсл', ['shirt']],
    ['«е» for «ё»', 'елочка', ['chocolate']],
    ['quotes and "&"', '"Black & White"', ['shirt']],
    ['a barcode', '4600000000015', ['milk']],
    ['a GTIN', '04600000000015', ['milk']],
    ['the beginning of a barcode', '460000', ['milk']],
    ['the end of a code', '107', ['chocolate']],
    ['an article in Russian letters', 'мл-77', ['milk']],
    ['a part of an article', '07x', ['chocolate']],
    ['a number without its zeros', '42', ['milk']],
    ['a text of the query language', 'NOT ( *', []],
    ['nothing but signs', ' №-& ', []],
  ])('finds by %s', async (_, text, ids) => {
    const { totalCount, data } = await goods.search(text, 0, 10);
    // Sorted on both sides, because only the set of matches counts here; the order has tests of
    // its own below.
    expect(data.map(({ id }) => id).sort()).toEqual([...ids].sort());
    expect(totalCount).toBe(ids.length);
  });

  it('names what holds the typed text as it stands first', async () => {
    await client.batch([
      insertGood('bottle', 'Вода негазированная, 5 л', { code: '00005' }),
      insertGood('glass', 'Вода «Горный ключ» питьевая негазированная в стекле, 0,5 л', { code: '00300' }),
    ]);
    // Both goods match, but only `glass` has «0,5» in its name; `bottle` offers just «5 л» and the
    // code 00005.
    const { data } = await goods.search('негаз 0,5', 0, 10);
    expect(data.map(({ id }) => id)).toEqual(['glass', 'bottle']);
  });

  // The exact name comes first, then the word followed by others, then a longer word, and last a
  // name that has it further on. `,fnjy` is «батон» on the English layout.
  it.each([
    ['батон', ['Батон', 'Батон нарезной', 'Батончик', 'Шоколадный батончик']],
    ['шок бат', ['Шоколадный батончик']],
    ['батон н', ['Батон нарезной']],
    [',fnjy', ['Батон', 'Батон нарезной', 'Батончик', 'Шоколадный батончик']],
  ])('names what is called "%s", or begins so, first', async (text, names) => {
    const codes = { code: '00045', article: 'БТ-45/1', barcodes: '4600000000022 4600000000039 46000020' };
    // Inserted in the reverse of the order expected for «батон», so that the order of insertion
    // can't pass for a ranking.
    await client.batch([
      insertGood('bar', 'Шоколадный батончик'),
      insertGood('small', 'Батончик'),
      insertGood('sliced', 'Батон нарезной'),
      insertGood('loaf', 'Батон', codes),
    ]);
    const { data } = await goods.search(text, 0, 10);
    expect(data.map(({ name }) => name)).toEqual(names);
    // Each case inserts these four ids again.
    await client.run("DELETE FROM assortment WHERE id IN ('bar', 'small', 'sliced', 'loaf')", []);
  });

  // Nothing here touches the index or the GTIN table directly; both must follow the row by
  // themselves. The milk is gone afterwards, so tests that search for it have to come before.
  it('follows a changed name and a deleted row', async () => {
    await client.run("UPDATE assortment SET name = 'Кефир' WHERE id = 'milk'", []);
    expect((await goods.search('луговое', 0, 10)).totalCount).toBe(0);
    expect((await goods.search('кефир', 0, 10)).totalCount).toBe(1);
    await client.run("DELETE FROM assortment WHERE id = 'milk'", []);
    expect((await goods.search('кефир', 0, 10)).totalCount).toBe(0);
    expect(await client.all('SELECT * FROM gtin', [])).toEqual([]);
  });
});

describe('the search for buyers', () => {
  const buyers = new CounterpartyDao(client);
  // The 36 characters in the middle of the id are what documents and unsent changes use to name a
  // buyer.
  const insert = (id: string, name: string, phone: string, isKnown: boolean) =>
    saveCounterparty(
      { id: `S_${id.padEnd(36, '0')}_Counterparty`, name, phone, obj: JSON.stringify({ name }) },
      isKnown,
    );

  beforeAll(async () => {
    await client.batch([
      insert('a', 'Семёнов Олег', '+7 (916) 123-45-67', true),
      insert('b', 'Ким Анна', '89031234500', false),
      insert('c', 'Gʻulom Maʼmurov', '90 765 43 21', true),
      insert('d', 'Белов Игорь Петрович', '', true),
      insert('e', 'Петрова Анна', '', true),
      insert('f', 'Петров Яков', '', true),
      { sql: "INSERT INTO documents (id, type, obj) VALUES (?, 'x', '{}')", params: ['b'.padEnd(36, '0')] },
    ]);
  });

  // 8 and +7 are interchangeable before a number, and the last four digits are enough. «Петров»
  // finds the exact surname first, then the longer one, and the patronymic last. An empty text
  // lists all six, signs alone none.
  it.each([
    ['a number that begins with 8', '8 916 123 45 67', ['Семёнов Олег']],
    ['one that begins with +7', '+7 903 123-45-00', ['Ким Анна']],
    ['its end', '45-67', ['Семёнов Олег']],
    ['the beginning of a name', 'семен', ['Семёнов Олег']],
    ['a number that was written down without its prefix', '+998 90 765 43 21', ['Gʻulom Maʼmurov']],
    ['letters whose sign the keyboard lacks', "ma'mur g'ulom", ['Gʻulom Maʼmurov']],
    ['a surname, which is a patronymic as well', 'Петров', ['Петров Яков', 'Петрова Анна', 'Белов Игорь Петрович']],
    [
      'nothing',
      '',
      ['Gʻulom Maʼmurov', 'Белов Игорь Петрович', 'Ким Анна', 'Петров Яков', 'Петрова Анна', 'Семёнов Олег'],
    ],
    ['nothing but signs', '«»', []],
  ])('finds by %s', async (_, text, names) => {
    const { totalCount, data } = await buyers.search(text, 0, 10);
    expect([totalCount, data.map(({ name }) => name)]).toEqual([names.length, names]);
  });

  it('keeps a debt that the service has told, with what was paid or bought since', async () => {
    // The buyer whose debt is told, and the document that changed it.
    const [uuid, document] = ['a', 'b'].map((id) => id.padEnd(36, '0'));
    await client.run('INSERT INTO unsent_change (document_id, uuid, debt) VALUES (?, ?, ?)', [document, uuid, -300]);
    const { sql, params } = keepDebts([{ id: `S_${uuid}_Counterparty`, debt: 1000 }]);
    await client.run(sql, params);
    // The service's 1000 and the unsent change of -300 make 700.
    expect((await buyers.search('семен', 0, 1)).data).toMatchObject([{ debt: 700 }]);
  });

  it('finds and counts those of whom the service has not heard', async () => {
    const findOwn = async (text: string) => (await buyers.search(text, 0, 10, true)).data.map(({ name }) => name);
    // «петров» fits three buyers, but the service has heard of each of them.
    expect([await findOwn('анна'), await findOwn(''), await findOwn('петров')]).toEqual([
      ['Ким Анна'],
      ['Ким Анна'],
      [],
    ]);
    expect(await buyers.countOwn()).toBe(1);
    // The document was what made the buyer count as unsent. No test after this one may need the
    // documents.
    await client.run('DELETE FROM documents', []);
    expect(await buyers.countOwn()).toBe(0);
  });
});
