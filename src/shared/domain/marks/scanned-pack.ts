import { extendToGtin } from './code-text.ts';
import { marksService } from './service.ts';
import { validateGroupTobaccoPack, validateSingleTobaccoPack } from './tobacco.ts';

type Barcoded = { readonly barcode?: string | null };

/** The pack that carries this marking code: a carton, or drinks under one film. A single pack of tobacco is none. */
export function findCodedPack<P extends Barcoded>(packs: readonly P[], code: string): P | undefined {
  if (validateSingleTobaccoPack(code) && !validateGroupTobaccoPack(code)) return undefined;
  const gtin = marksService.getGtin(code);
  return gtin ? packs.find(({ barcode }) => barcode && extendToGtin(barcode) === gtin) : undefined;
}

/** The same of tobacco alone. */
export const findPackByMark = <P extends Barcoded>(packs: readonly P[], code: string): P | undefined =>
  validateGroupTobaccoPack(code) ? findCodedPack(packs, code) : undefined;

type Packed<P> = { readonly packs?: readonly P[]; readonly partialDisposal?: boolean };

/** The pack that each of these codes stands for: goods that are also sold in parts have their code on the first one. */
export function findScannedPack<P extends Barcoded>(
  { packs = [], partialDisposal }: Packed<P>,
  [first = '']: readonly string[],
): P | undefined {
  return findCodedPack(packs, first) ?? (partialDisposal ? packs[0] : undefined);
}
