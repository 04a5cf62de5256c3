import { isOnTapBeer } from '#shared/domain/goods.ts';
import type { PastOperation } from '../../journal/history.ts';
import type { Journal } from '../../journal/journal.ts';
import { findSold } from '../../till/returns/find-sale.ts';
import { packOfCodes } from '../../till/returns/return-receipt.ts';
import { soldGoods } from '../../till/returns/sold-goods.ts';

/** The sale of a piece that the customer still has. From a keg or an opened pack others are served. */
export async function findSaleOfPiece(journal: Journal, code: string): Promise<PastOperation | undefined> {
  if (!(await journal.stillSold([code]))) return undefined;
  const sold = await findSold({ journal, soldGoods }, code);
  if (!sold) return undefined;
  const { imprint } = sold.item;
  const isShared =
    isOnTapBeer(imprint.markType, imprint.packagingType) ||
    (imprint.partialDisposal === true && !packOfCodes(sold.row, imprint));
  return isShared ? undefined : journal.pastOperation(sold.sale.id);
}
