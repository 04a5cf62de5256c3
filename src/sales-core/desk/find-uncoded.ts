import type { Receipt } from '#receipt/receipts.ts';
import { areCodesNeeded } from '#shared/page/check-rules.ts';
import { goods } from '#storage/page/daos.ts';
import { saleTxt } from '../texts/sale-txt.ts';

/**
 * The first row that would leave the shop without a code: its product has become marked since it came into the receipt, or
 * is in a set, whose row holds no codes of its parts. Answers what the cashier reads.
 */
export async function findUncoded({ positions }: Receipt): Promise<{ rowId: string; advice: string } | undefined> {
  if (!areCodesNeeded()) return undefined;
  const rows = positions.filter(({ assortment, counter }) => !assortment.markType && counter.marks.length === 0);
  const marked = await goods.selectMarked(rows.map(({ assortment }) => assortment.id));
  for (const { id: rowId, assortment } of rows) {
    const found = marked.find(({ id }) => id === assortment.id);
    if (!found) continue;
    const { name, part } = found;
    return { rowId, advice: saleTxt(part ? 'sale.marked-in-set' : 'sale.became-marked', { name, part }) };
  }
  return undefined;
}
