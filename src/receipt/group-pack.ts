import type { Pack } from '#shared/domain/goods/assortment.ts';
import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { validateGroupTobaccoPack } from '#shared/domain/marks/tobacco.ts';

/** The pack that the codes of tobacco cartons belong to; none for the codes of single packs. */
export function findGroupPack(packs: readonly Pack[], codes: readonly string[]): Pack | undefined {
  const [first] = codes;
  if (!first || !codes.some(validateGroupTobaccoPack)) return undefined;
  const gtin = marksService.getGtin(first);
  return gtin ? packs.find(({ barcode }) => barcode && extendToGtin(barcode) === gtin) : undefined;
}
