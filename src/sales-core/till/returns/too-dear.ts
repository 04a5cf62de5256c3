import { baseQuantity } from '#receipt/base-quantity.ts';
import { type OpenReceipt, toEditable } from '#receipt/stored-receipt.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { StoreSettings } from '#shared/domain/goods/stock.ts';
import { type Kopecks, toKopecks } from '#shared/domain/money.ts';
import type { Journal } from '../../journal/journal.ts';

/** How many sales tell what goods have cost. */
const REACH = 1000;

/**
 * The first row of a return that would bring more than its goods cost, or have cost here: a zero too many goes out of the
 * drawer. `most`: the highest price that is known.
 */
export async function findTooDear(
  journal: Pick<Journal, 'recentSales'>,
  settings: StoreSettings,
  current: OpenReceipt,
) {
  for (const row of toEditable(current).positions) {
    // A pack of tobacco tells its price itself.
    if (row.counter.marks.length > 0 && !row.isPaidPrice) continue;
    const price = toKopecks(row.price.times(row.quantity).div(baseQuantity(row)));
    const now = toKopecks(row.item.itemPrice(settings));
    // What has no price has nothing to be compared with.
    if (now === 0 || price <= now) continue;
    const { uuid } = parseId(row.assortment.id);
    const sold = (await journal.recentSales(REACH, [uuid])).flatMap(({ body }) => body.document.positions);
    const most = Math.max(now, ...sold.filter(({ id }) => id === uuid).map((one) => one.price)) as Kopecks;
    if (price > most) return { row, most };
  }
  return undefined;
}
