import type { Receipt } from '#receipt/receipts.ts';
import { areCodesNeeded } from '#shared/page/check-rules.ts';
import { recordOf } from '#storage/goods-record.ts';
import { goods } from '#storage/page/daos.ts';
import { saleTxt } from '../texts/sale-txt.ts';

/**
 * The first row that would leave the shop without a code: its product has become marked since it came into the receipt, or
 * is in a set, whose row holds no codes of its parts. Answers what the cashier reads.
 */
export async function findUncoded({ positions }: Receipt): Promise<{ rowId: string; advice: string } | undefined> {
  if (!areCodesNeeded()) return undefined;
  const rows = positions.filter(({ assortment, counter }) => !assortment.markType && counter.marks.length === 0);
  const known = (await goods.selectByIds(rows.map(({ assortment }) => assortment.id))).map(recordOf);
  const partIds = known.flatMap(({ components = {} }) => Object.keys(components));
  const parts = partIds.length > 0 ? (await goods.selectByIds(partIds)).map(recordOf) : [];
  for (const { id: rowId, assortment } of rows) {
    const { name, markType, components = {} } = known.find(({ id }) => id === assortment.id) ?? assortment;
    if (markType) return { rowId, advice: saleTxt('sale.became-marked', { name }) };
    const part = parts.find((one) => one.markType && one.id in components);
    if (part) return { rowId, advice: saleTxt('sale.marked-in-set', { name, part: part.name }) };
  }
  return undefined;
}
