import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import type { SqlValue } from './contract.ts';
import { DAO } from './dao.ts';
import { type AssortmentRow, readItem, recordOf } from './goods-record.ts';
import { beginningsQuery, nameBeginsQuery, phrasesQuery } from './search-text.ts';

export type FolderRow = { id: string; name: string; path: string };
export type AssortmentPage = { totalCount: number; data: AssortmentRow[] };

const ROW = `assortment.id, assortment.name, assortment.obj, assortment.json_version,
  (SELECT path FROM product_folder WHERE id = assortment.product_folder_id) AS path`;
// To rank tens of thousands of hits takes longer than a cashier types; so many say that the text is only begun.
const IS_RANKED = '(SELECT total FROM hits) <= 5000';
const FOUND = 'SELECT rowid FROM assortment_fts_idx WHERE assortment_fts_idx MATCH ?';
/** How many words the index holds of a name and its codes: to read thousands of names themselves takes long. */
const SIZE = `(SELECT unicode(CAST(substr(sz, 1, 1) AS TEXT)) FROM assortment_fts_idx_docsize
  WHERE id = assortment_fts_idx.rowid)`;
/** What is named as the text says, the shortest first; then what begins so, then names that begin with its letters. */
const DISTANCE = `CASE WHEN rowid IN (${FOUND}) THEN ${SIZE} WHEN rowid IN (${FOUND}) THEN 1e6 ELSE 1e7 END`;

/** Finds goods in the account's database. */
export class AssortmentDao extends DAO {
  /** By words of the name, by any part of code or article, by barcode or GTIN, in either keyboard layout. */
  async search(text: string, offset: number, limit: number): Promise<AssortmentPage> {
    const scanned = text.trim();
    if (/^\d{8,14}$/.test(scanned)) {
      const data = await this.selectByGtin(extendToGtin(scanned));
      if (data.length > 0) return { totalCount: data.length, data: data.slice(offset, offset + limit) };
    }
    const query = beginningsQuery(text);
    if (!query) return { totalCount: 0, data: [] };
    const phrases = phrasesQuery(text);
    const data = await this.queryAll<AssortmentRow & { total: number }>(
      `WITH hits (total) AS (SELECT count(*) FROM assortment_fts_idx WHERE assortment_fts_idx MATCH ?)
       SELECT ${ROW}, (SELECT total FROM hits) AS total FROM (
         SELECT rowid AS id, ${DISTANCE} AS distance,
           ${phrases ? `iif(${IS_RANKED}, rowid NOT IN (${FOUND}), NULL)` : 'NULL'} AS is_other,
           iif(${IS_RANKED}, rank, rowid) AS place
         FROM assortment_fts_idx
         WHERE assortment_fts_idx MATCH ? ORDER BY distance, is_other, place LIMIT ? OFFSET ?
       ) AS found JOIN assortment ON assortment.rowid = found.id
       ORDER BY iif(found.distance < 1e6, length(name), found.distance), found.is_other, found.place, found.id`,
      query,
      nameBeginsQuery(text, 'whole'),
      nameBeginsQuery(text, 'begun'),
      ...(phrases ? [phrases] : []),
      query,
      limit,
      offset,
    );
    return { totalCount: data[0]?.total ?? 0, data };
  }

  selectByGtin(code: string): Promise<AssortmentRow[]> {
    return this.queryAll(
      `SELECT ${ROW} FROM gtin JOIN assortment ON assortment.id = gtin.assortment_id WHERE gtin_code = ?`,
      code,
    );
  }

  selectByIds(ids: readonly string[]): Promise<AssortmentRow[]> {
    return this.queryAll(
      `SELECT ${ROW} FROM assortment WHERE id IN (SELECT value FROM json_each(?))`,
      JSON.stringify(ids),
    );
  }

  /** Those of these goods that are marked, and the sets with a marked `part`. */
  selectMarked(ids: readonly string[]): Promise<{ id: string; name: string; part: string | null }[]> {
    return this.queryAll(
      `SELECT sold.id, sold.name, part.name AS part FROM assortment AS sold
       LEFT JOIN json_each(sold.obj, '$.components') AS component
       LEFT JOIN assortment AS part ON part.id = component.key AND part.obj ->> '$.markType' IS NOT NULL
       WHERE sold.id IN (SELECT value FROM json_each(?)) AND coalesce(part.id, sold.obj ->> '$.markType') IS NOT NULL`,
      JSON.stringify(ids),
    );
  }

  /** The rows as something to sell. */
  async items(rows: readonly AssortmentRow[]) {
    const components = rows.flatMap((row) => Object.keys(recordOf(row).components ?? {}));
    const parts = components.length > 0 ? await this.selectByIds(components) : [];
    return rows.map((row) => readItem(row, parts));
  }

  /** All goods by name, the favourites first. */
  list(offset: number, limit: number): Promise<AssortmentPage> {
    return this.#page('assortment', 'not_favorite, name', offset, limit);
  }

  /** The goods that lie in a folder itself; for null those without one. */
  browse(folderId: string | null, offset: number, limit: number): Promise<AssortmentPage> {
    return this.#page('assortment WHERE product_folder_id IS ?', 'name', offset, limit, folderId);
  }

  /** The folders directly under one, by its path; the root's is "/". */
  selectFolders(path: string): Promise<FolderRow[]> {
    const parent = path === '/' ? path : `${path}/`;
    return this.queryAll('SELECT id, name, path FROM product_folder WHERE path = ? || name ORDER BY name', parent);
  }

  async #page(
    source: string,
    order: string,
    offset: number,
    limit: number,
    ...values: SqlValue[]
  ): Promise<AssortmentPage> {
    const [totalCount, data] = await Promise.all([
      this.#count(source, ...values),
      this.queryAll<AssortmentRow>(
        `SELECT ${ROW} FROM ${source} ORDER BY ${order}, rowid LIMIT ? OFFSET ?`,
        ...values,
        limit,
        offset,
      ),
    ]);
    return { totalCount, data };
  }

  async #count(source: string, ...values: SqlValue[]): Promise<number> {
    const row = await this.queryOne<{ count: number }>(`SELECT count(*) AS count FROM ${source}`, ...values);
    return row?.count ?? 0;
  }
}
