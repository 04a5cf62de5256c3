import { goodsIds } from '#api/sync/rows.ts';
import { goods } from '#page/bridge/storage.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';

/** The goods of a document's rows as the shop has them now; the VAT is that of the document. */
export async function goodsOf<Position extends { readonly id: string; readonly vat?: number }>(
  positions: readonly Position[],
): Promise<Map<Position, LocalItem>> {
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
