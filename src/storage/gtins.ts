import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import type { QueryDb } from './query-db.ts';

/** So few that a scan hardly waits for them to be written. */
const AT_ONCE = 1000;

/** Writes the codes of all goods of a full load; those of goods that it didn't bring go. */
export async function writeGtins(db: QueryDb, version: number) {
  const goods = await db.prepare('SELECT id, barcodes FROM assortment WHERE load_version = ?').values(version);
  const codes = goods.flatMap(([id, barcodes]) =>
    (barcodes as string)
      .split(' ')
      .filter(Boolean)
      .map((barcode) => [extendToGtin(barcode), id]),
  );
  const insert = db.prepare(
    `INSERT INTO gtin (gtin_code, load_version, assortment_id)
     SELECT value ->> 0, ?, value ->> 1 FROM json_each(?) WHERE true
     ON CONFLICT (assortment_id, gtin_code) DO UPDATE SET load_version = excluded.load_version`,
  );
  for (let start = 0; start < codes.length; start += AT_ONCE) {
    await insert.run(version, JSON.stringify(codes.slice(start, start + AT_ONCE)));
  }
  await deleteOldGtins(db, version);
}

/** Rows with -1 were written outside a load and stay. */
export async function deleteOldGtins(db: QueryDb, version: number) {
  await db.prepare('DELETE FROM gtin WHERE load_version <> -1 AND load_version < ?').run(version);
}
