import type { Item } from '#shared/domain/goods/items.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import type { Journal } from '../../journal/journal.ts';
import { type KeptRow, returnableRows } from './take-back.ts';

/** What the customer of one sale still has by a code. */
export interface KeptByCode {
  readonly saleId: string;
  readonly quantity: number;
  /** All that the customer still has of that sale. */
  readonly rows: readonly KeptRow[];
}

/** How many single pieces the pack of a code holds; nothing of goods that are never sold piece by piece. */
export const piecesInPack = ({ imprint }: Pick<Item, 'imprint'>): number | undefined =>
  imprint.partialDisposal ? imprint.packs[0]?.quantity.toNumber() : undefined;

/**
 * Which customers still have how much by the code of a weight or of a pack that is sold piece by piece, the newest sale
 * first; nothing of other goods, or where this register hasn't sold the code.
 */
export async function keptByCode(
  journal: Pick<Journal, 'salesOfCodes' | 'saleWithReturns'>,
  item: Pick<Item, 'imprint'>,
  code: string,
): Promise<readonly KeptByCode[] | undefined> {
  const inPack = piecesInPack(item);
  if (!inPack && !hasPackaging(item.imprint.packagingType, PackagingType.Weight)) return undefined;
  const sales = await journal.salesOfCodes([code]);
  if (sales.length === 0) return undefined;
  /** Of several packs in one row the last one may be opened. */
  const ofCode = ({ quantity, marks = [] }: KeptRow) => {
    const index = marks.indexOf(code);
    if (index < 0) return 0;
    return inPack ? Math.min(inPack, quantity - index * inPack) : quantity;
  };
  const kept = await Promise.all(
    sales.map(async ({ id }) => {
      const known = await journal.saleWithReturns(id);
      const rows = known ? returnableRows(known.sale, known.returns) : [];
      return { saleId: id, rows, quantity: rows.reduce((sum, row) => sum + ofCode(row), 0) };
    }),
  );
  return kept.filter(({ quantity }) => quantity > 0);
}
