import { goodsIds } from '#api/sync/rows.ts';
import { goods } from '#page/bridge/storage.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import type { Sale } from '../../journal/sale.ts';

type Position = Sale['body']['document']['positions'][number];

/** The goods of a document's rows as the shop has them now; the VAT is that of the sale. */
export async function goodsOf(positions: readonly Position[]): Promise<Map<Position, LocalItem>> {
  const found = await goods.selectByIds([...new Set(positions.flatMap(({ id }) => goodsIds(id)))]);
  const rows = new Map(found.map((row) => [parseId(row.id).uuid, row]));
  const known = positions.filter(({ id }) => rows.has(id));
  const items = await goods.items(
    known.map(({ id, vat }) => {
      const row = rows.get(id)!;
      return { ...row, obj: JSON.stringify({ ...JSON.parse(row.obj), vat }) };
    }),
  );
  return new Map(known.map((position, index) => [position, items[index]!]));
}
