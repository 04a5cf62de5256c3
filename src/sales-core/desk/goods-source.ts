import { loadImage } from '#api/page/http-client.ts';
import type { GoodsFolder, GoodsPage, GoodsQuery } from '#screens/sale/assortment-search/model.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { asPrinted, extendToGtin } from '#shared/domain/marks/code-text.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { hasIdentifiers } from '#shared/domain/marks/tracking/tags.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { type AssortmentRow, recordOf } from '#storage/goods-record.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { goods } from '#storage/page/daos.ts';
import type { ProductView } from '#ui-kit/widgets/assortment/index.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { SaleContext } from './receipt-store.ts';

const ONE = new Decimal(1);
const KEPT_PICTURES = 500;
/** Of the goods whose codes begin alike, the one that is the same comes among the first. */
const MOST_ALIKE = 100;

/** What a scanned code stands for; a pack's barcode for all that is in the pack. */
export type FoundByCode = {
  item: Item;
  quantity: Decimal;
  /** The one whose barcode it is. */
  pack?: Pack;
  /** The code itself, when it is a marking code. */
  mark?: string;
};

/** Goods whose own code in the shop is exactly this: labels that the shop prints itself may bear it. */
async function findByOwnCode(code: string): Promise<FoundByCode[]> {
  const { data } = await goods.search(code, 0, MOST_ALIKE);
  const rows = data.filter((row) => recordOf(row).code === code);
  return (await goods.items(rows)).map((item) => ({ item, quantity: ONE }));
}

/**
 * What a code stands for: any barcode of the shop, a marking code with the GTIN in it, or a product's own code. Several
 * goods may share it.
 */
export async function findByCode(typed: string): Promise<FoundByCode[]> {
  const code = asPrinted(cyrillicToLatin(typed.trim()));
  const barcode = extendToGtin(code);
  const rows = await goods.selectByGtin(barcode);
  if (rows.length > 0) {
    const items = await goods.items(rows);
    return items.map((item) => {
      const pack = item.imprint.packs.find((one) => one.barcode && extendToGtin(one.barcode) === barcode);
      return { item, quantity: pack?.quantity ?? ONE, pack };
    });
  }
  const gtin = marksService.getGtin(code);
  if (!gtin) return findByOwnCode(code);
  const marked = await goods.items(await goods.selectByGtin(gtin));
  return marked.map((item) => ({ item, quantity: ONE, mark: code }));
}

/** Whether a code bears one of this product's barcodes, or of its packs'. */
export function isCodeOf({ imprint }: Pick<Item, 'imprint'>, code: string): boolean {
  const gtin = marksService.getGtin(code) ?? extendToGtin(code);
  const barcodes = [...(imprint.barcodes ?? []), ...imprint.packs.map(({ barcode }) => barcode)];
  return barcodes.some((barcode) => barcode && extendToGtin(barcode) === gtin);
}

/**
 * Whether a code can only be a product's: a barcode of the shop, or a marking code. What a customer's application shows may
 * be any row of digits, also one that begins like a pack of cigarettes or is some product's own code.
 */
export async function isOfGoods(code: string): Promise<boolean> {
  if (hasIdentifiers(code)) return true;
  const gtins = [extendToGtin(code), marksService.getGtin(code) ?? ''];
  return (await Promise.all(gtins.map((gtin) => goods.selectByGtin(gtin)))).flat().length > 0;
}

function findRows({ text, mode, folder, offset, limit }: GoodsQuery) {
  if (text) return goods.search(text, offset, limit);
  return mode === 'LIST' ? goods.list(offset, limit) : goods.browse(folder.id || null, offset, limit);
}

async function findFolders({ text, mode, folder }: GoodsQuery): Promise<GoodsFolder[]> {
  return text || mode === 'LIST' ? [] : goods.selectFolders(folder.path);
}

/** As the cashier reads it in a list. */
export const priceOf = (item: Item, context: SaleContext): string =>
  item.itemPrice(context.remoteSettings.moneySettings?.priceType ?? '')
    ? priceInText(toKopecks(item.itemPrice(context)))
    : salePageTxt('no-price.short');

function toView(row: AssortmentRow, item: Item, context: SaleContext): ProductView<Item> {
  const { favorite, attributes, code, article, image } = recordOf(row);
  return {
    id: item.id,
    name: item.name,
    price: priceOf(item, context),
    favorite,
    attributes,
    information: [code, article].filter(Boolean).join(' · '),
    image: image?.miniature,
    originalObject: item,
  };
}

/** One page of what the cashier looks for, or of the folder that he looks into. */
export async function findGoods(query: GoodsQuery, context: SaleContext): Promise<GoodsPage> {
  const [{ totalCount, data }, folders] = await Promise.all([findRows(query), findFolders(query)]);
  const items = await goods.items(data);
  return { products: data.map((row, index) => toView(row, items[index]!, context)), folders, total: totalCount };
}

/** Favourites are this workstation's own. */
export async function toggleFavorite({ id, favorite }: ProductView<Item>) {
  await dbBusClient.run(
    "UPDATE assortment SET obj = json_set(obj, '$.favorite', json(?)), not_favorite = ? WHERE id = ?",
    [String(!favorite), favorite, id],
  );
}

const pictures = new Map<string, Promise<Blob>>();

/** Loads each picture once: the list, the receipt and the editor show the same. */
export function loadPicture(address: string): Promise<Blob> {
  const known = pictures.get(address);
  if (known) return known;
  if (pictures.size >= KEPT_PICTURES) pictures.delete(pictures.keys().next().value!);
  const loading = loadImage(address);
  pictures.set(address, loading);
  loading.catch(() => pictures.delete(address));
  return loading;
}
