import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import type { QueryDb } from './query-db.ts';

const INSERT_AT_ONCE_LIMIT = 999;
const COLUMNS = 3;

/** Writes the codes of all goods of a full load; those of goods that it didn't bring go. */
export async function writeGtins(db: QueryDb, version: number) {
  const goods = await db.prepare('SELECT id, barcodes FROM assortment WHERE load_version = ?').values(version);
  const codes = goods.flatMap(([id, barcodes]) =>
    (barcodes as string)
      .split(' ')
      .filter(Boolean)
      .map((barcode) => [extendToGtin(barcode), version, id as string]),
  );
  const atOnce = Math.floor(INSERT_AT_ONCE_LIMIT / COLUMNS);
  for (let start = 0; start < codes.length; start += atOnce) {
    const rows = codes.slice(start, start + atOnce);
    await db
      .prepare(
        `INSERT INTO gtin (gtin_code, load_version, assortment_id) VALUES ${rows.map(() => '(?, ?, ?)').join()}
         ON CONFLICT (assortment_id, gtin_code) DO UPDATE SET load_version = excluded.load_version`,
      )
      .run(...rows.flat());
  }
  await deleteOldGtins(db, version);
}

/** Rows with -1 were written outside a load and stay. */
export async function deleteOldGtins(db: QueryDb, version: number) {
  await db.prepare('DELETE FROM gtin WHERE load_version <> -1 AND load_version < ?').run(version);
}
