import { withFields } from '#receipt/produce.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { LocalItem } from '#shared/domain/goods/items.ts';
import { goods } from '#storage/page/daos.ts';
import type { Editable } from './row-price.ts';

/** A receipt that has waited, with what the shop has of its goods by now. */
export async function withStockNow(receipt: Receipt): Promise<Receipt> {
  const rows = receipt.positions as readonly Editable[];
  const items = await goods.items(await goods.selectByIds(rows.map(({ assortment }) => assortment.id)));
  const stock = new Map(items.map(({ id, avail }) => [id, avail]));
  const positions = rows.map((row) => {
    const avail = stock.get(row.assortment.id);
    // An order has a stock of its own.
    if (!avail || !(row.item instanceof LocalItem)) return row;
    const item = Object.assign(Object.create(LocalItem.prototype), row.item, { avail }) as LocalItem;
    return withFields<Editable>(row, { item });
  });
  return withFields<Receipt>(receipt, { positions } as Partial<Receipt>);
}
