/*
 * Turns the service's answers into rows for the register's tables. Each function puts the columns
 * that are searched, sorted or joined beside `obj`, the JSON of the whole entity, and both carry
 * the same entity id, made of the service's id and its type. The functions keep no state and write
 * nothing; `synchronise.ts` hands their rows to its `upsert`. Folders need their whole list at
 * once, because a path is built from the parents.
 */
import type {
  ServiceCashier,
  ServiceCounterparty,
  ServiceCustomerOrder,
  ServiceFolder,
  ServiceGood,
} from '#api/contract.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { kopecks, toUnitsText } from '#shared/domain/money.ts';
import { mapValues } from '#shared/utils/objects.ts';
import type { SqlValue } from '#storage/contract.ts';
import type { GoodsRecord } from '#storage/goods-record.ts';

/**
 * `upsert` takes the columns from the first row and the bare values from each, so all rows of one
 * kind must have the same keys in the same order. A value that is missing must stay as an
 * undefined key; it is written as null.
 */
export type TableRow = Record<string, SqlValue>;

const KINDS = { product: 'Product', variant: 'Variant', service: 'Service', bundle: 'Bundle' } as const;
const PACKAGING = { piece: PackagingType.Piece, weight: PackagingType.Weight, 'on-tap': PackagingType.OnTap };

const native = (id: string, type: string) => createId('native', id, type);
/**
 * Prices come in kopecks and are kept as text: 99900 becomes "999.00".
 */
const units = (price: number) => toUnitsText(kopecks(price));
const goodsId = ({ id, kind }: Pick<ServiceGood, 'id' | 'kind'>) => native(id, KINDS[kind]);

/** The ids under which a product may stand: what is gone has no kind any more. */
export const goodsIds = (id: string) => Object.values(KINDS).map((kind) => native(id, kind));

/** An index that finds every part of a text grows with the square of its length; what a cashier looks for is short. */
const searchable = (code?: string | null) => code?.slice(0, 100);

function goodsRecord(good: ServiceGood): GoodsRecord {
  const { id: _, kind, folderId, packaging, salePrices, packs, components, product, stock, reserve, ...same } = good;
  return {
    ...same,
    id: goodsId(good),
    kind: KINDS[kind],
    packagingType: PACKAGING[packaging],
    salePrices: mapValues(salePrices, units),
    packs: packs?.map((pack) => ({ ...pack, quantity: String(pack.quantity) })),
    components: components && Object.fromEntries(components.map((part) => [goodsId(part), String(part.quantity)])),
    stock: stock?.toString(),
    reserve: reserve?.toString(),
    isDiscountProhibited: good.isDiscountProhibited ?? false,
    attributes: good.attributes ?? [],
    favorite: good.favorite ?? false,
    ...(product && { productId: native(product.id, 'Product'), productName: good.name, productCode: product.code }),
  };
}

export function goodsRow(good: ServiceGood): TableRow {
  // Codes of packs stand beside the goods' own, so that scanning a pack finds the goods. They are
  // joined by spaces, and `codesOf` splits them there again for the `gtin` table.
  const barcodes = [...good.barcodes, ...(good.packs ?? []).map(({ barcode = '' }) => barcode)];
  return {
    id: goodsId(good),
    obj: JSON.stringify(goodsRecord(good)),
    name: good.name,
    code: searchable(good.code),
    article: searchable(good.article),
    attributes: (good.attributes ?? []).join(', '),
    barcodes: barcodes.filter(Boolean).join(' '),
    sold_by_weight: good.packaging === 'weight',
    not_favorite: !good.favorite,
    not_available: false,
    is_variant: good.kind === 'variant',
    product_folder_id: good.folderId && folderId(good.folderId),
  };
}

export const folderId = (id: string) => native(id, 'ProductFolder');

/** Folders with their paths; a folder whose parent is missing lies at the top. */
export function folderRows(folders: readonly ServiceFolder[]): TableRow[] {
  const byId = new Map(folders.map((folder) => [folder.id, folder]));
  // "Milk" inside "Food" gives "/Food/Milk". In a ring the path ends after 51 names.
  const pathOf = ({ name, parentId = '' }: ServiceFolder, depth = 0): string => {
    const parent = byId.get(parentId);
    // A ring of parents must not keep the shop from opening.
    return `${parent && depth < 50 ? pathOf(parent, depth + 1) : ''}/${name}`;
  };
  return folders.map((folder) => {
    const id = folderId(folder.id);
    const path = pathOf(folder);
    return { id, name: folder.name, path, obj: JSON.stringify({ id, name: folder.name, path }) };
  });
}

/**
 * There is no `id` column here: `uid` is the key by which cashiers are updated and dropped.
 */
export function cashierRow({ id, uid, lastName, firstName, middleName }: ServiceCashier): TableRow {
  return {
    uid,
    name: lastName,
    first_name: firstName,
    middle_name: middleName,
    obj: JSON.stringify({ id: native(id, 'Cashier'), uid, lastName, firstName, middleName }),
  };
}

export function counterpartyRow(counterparty: ServiceCounterparty): TableRow {
  const { id, meta, name, phone, email, discountCardNumber } = counterparty;
  // The type comes from the service, so one id may stand as 'native' or as 'sync'. A removed one
  // comes without its type, which is why `loadPeople` tries both.
  const entityId = createId(meta.idType, id, 'Counterparty');
  return {
    id: entityId,
    name,
    phone: searchable(phone),
    email,
    discount_card_number: searchable(discountCardNumber),
    obj: JSON.stringify({ ...counterparty, id: entityId }),
  };
}

export function orderRow(order: ServiceCustomerOrder): TableRow {
  const id = native(order.id, 'CustomerOrder');
  return { id, name: order.name, moment: order.moment, obj: JSON.stringify({ ...order, id }) };
}
