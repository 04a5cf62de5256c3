/*
 * Finds an item for each row of a stored sale, including products that the shop no longer has.
 * Rows known to the goods storage are read from there; for the others a minimal goods row is made
 * out of the printed receipt and turned into an item by the same storage call. The result follows
 * the order of the sale's rows, so the two can be paired by index.
 */
import { goodsIds } from '#api/sync/rows.ts';
import type { ReceiptPosition } from '#fiscal/records.ts';
import { historyTxt } from '#screens/shell/history/texts.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import type { AssortmentRow, GoodsRecord } from '#storage/goods-record.ts';
import { goods } from '#storage/page/daos.ts';
import type { Sale } from '../../journal/sale.ts';
import { printedRows } from './take-back.ts';

type Position = Sale['body']['document']['positions'][number];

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
      // A document row without VAT removes the shop's rate as well, as `JSON.stringify` drops an
      // undefined `vat`.
      return { ...row, obj: JSON.stringify({ ...JSON.parse(row.obj), vat }) };
    }),
  );
  // Keys are the position objects themselves: two rows of one product may differ in VAT, and a
  // lookup needs the same objects that were passed in.
  return new Map(known.map((position, index) => [position, items[index]!]));
}

/** A product that the shop no longer has can come back all the same: its receipt tells what it was. */
function rowOfReceipt({ id: uuid, vat }: Position, printed: ReceiptPosition | undefined): AssortmentRow {
  const id = createId('native', uuid, 'Product');
  const name = printed?.name ?? historyTxt('operation.unknown-product');
  const record: GoodsRecord = {
    ...{ id, name, kind: 'Product', uom: printed?.uom, article: printed?.article },
    packagingType:
      Object.values(PackagingType).find(({ type }) => type === printed?.packagingType.type) ?? PackagingType.Piece,
    vat,
    markType: printed?.marks?.markType,
    isDiscountProhibited: false,
    salePrices: {},
    attributes: [],
    favorite: false,
  };
  return { id, name, obj: JSON.stringify(record), json_version: 1, path: null };
}

/** The goods of a sale, row by row. */
export async function soldGoods(sale: Sale): Promise<LocalItem[]> {
  const { positions } = sale.body.document;
  const known = await goodsOf(positions);
  const printed = printedRows(sale);
  const gone = positions.filter((position) => !known.has(position));
  // The printed row is found by the place among all rows, the item below by the place among the
  // gone ones. If only the second of three is gone, it uses `printed[1]` and `others[0]`.
  const rows = gone.map((position) => rowOfReceipt(position, printed[positions.indexOf(position)]?.position));
  const others = await goods.items(rows);
  return positions.map((position) => known.get(position) ?? others[gone.indexOf(position)]!);
}
