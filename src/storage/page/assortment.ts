import { useCallback } from 'react';
import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { deleteOldGtins, writeGtins } from '../gtins.ts';
import { getQueryDb } from './query.ts';

export { extendToGtin };

/** The ids of the goods that carry a 14-digit code. */
export async function getAssortmentsByGtin(code: string): Promise<string[]> {
  const rows = await getQueryDb().prepare('SELECT assortment_id FROM gtin WHERE gtin_code = ?').values(code);
  return rows.map(([id]) => id as string);
}

export const updateGtins = async (version: number) => writeGtins(getQueryDb(), version);

export const collectGtinGarbage = async (version: number) => deleteOldGtins(getQueryDb(), version);

/** The search of the signed-in shop's goods, as one function for the life of the component. */
export function useSearchAssortment() {
  return useCallback(async (searchText: string, skip: number, limit: number) => {
    const ac = applicationContextService.getApplicationContext();
    if (!ac) throw new Error('Нет вошедшего рабочего места');
    return ac.assortmentManager.search(searchText, skip, limit);
  }, []);
}
