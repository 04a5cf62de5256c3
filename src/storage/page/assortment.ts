import { useCallback } from 'react';
import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { getQueryDb } from './query.ts';

export { extendToGtin };

const INSERT_AT_ONCE_LIMIT = 999;
const COLUMNS = 3;

/** The ids of the goods that carry a 14-digit code. */
export async function getAssortmentsByGtin(code: string): Promise<string[]> {
  const rows = await getQueryDb().prepare('SELECT assortment_id FROM gtin WHERE gtin_code = ?').values(code);
  return rows.map(([id]) => id as string);
}

/** Writes the codes of all goods of a full load; those of goods that it didn't bring go. */
export async function updateGtins(version: number) {
  const db = getQueryDb();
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
  await collectGtinGarbage(version);
}

/** Rows with -1 were written outside a load and stay. */
export async function collectGtinGarbage(version: number) {
  await getQueryDb().prepare('DELETE FROM gtin WHERE load_version <> -1 AND load_version < ?').run(version);
}

/** The search of the signed-in shop's goods, as one function for the life of the component. */
export function useSearchAssortment() {
  return useCallback(async (searchText: string, skip: number, limit: number) => {
    const ac = applicationContextService.getApplicationContext();
    if (!ac) throw new Error('Нет вошедшего рабочего места');
    return ac.assortmentManager.search(searchText, skip, limit);
  }, []);
}
