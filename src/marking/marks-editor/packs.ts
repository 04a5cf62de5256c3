import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { validateGroupTobaccoPack } from '#shared/domain/marks/tobacco.ts';

/** A pack of a product, with the items in it. */
export type EditorPack = { quantity: number; barcode?: string | null };

/** The pack that the code of a tobacco carton belongs to. */
export function findPackByMark<P extends Pick<EditorPack, 'barcode'>>(packs: readonly P[], code: string) {
  if (!validateGroupTobaccoPack(code)) return undefined;
  return packs.find(({ barcode }) => barcode && code.includes(extendToGtin(barcode)));
}
