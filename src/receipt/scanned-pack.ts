import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import { extendToGtin } from '#shared/domain/marks/code-text.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { validateGroupTobaccoPack } from '#shared/domain/marks/tobacco.ts';

type Packed = Pick<AssortmentImprint, 'packs' | 'partialDisposal'>;

/** The pack that each of the codes stands for: of goods that are also sold in parts always one, else a tobacco carton. */
export function findScannedPack({ packs, partialDisposal }: Packed, codes: readonly string[]): Pack | undefined {
  if (partialDisposal) return packs[0];
  const [first] = codes;
  if (!first || !codes.some(validateGroupTobaccoPack)) return undefined;
  const gtin = marksService.getGtin(first);
  return gtin ? packs.find(({ barcode }) => barcode && extendToGtin(barcode) === gtin) : undefined;
}
