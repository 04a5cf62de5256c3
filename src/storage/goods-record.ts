import { Decimal } from '#shared/domain/decimal.ts';
import { type AssortmentRecord, Bundle, Product, Service, Variant } from '#shared/domain/goods/assortment.ts';
import { LocalItem } from '#shared/domain/goods/items.ts';
import { BundleAvailability, SingleItemAvailability } from '#shared/domain/goods/stock.ts';

/** A product as the queries answer it, with the path of its folder. */
export type AssortmentRow = { id: string; name: string; obj: string; json_version: number; path: string | null };

type Texts = Readonly<Record<string, string>>;

/** What `assortment.obj` holds: a product as the receipt takes it, with its decimals as texts in currency units. */
export type GoodsRecord = Omit<AssortmentRecord, 'components' | 'packs' | 'salePrices' | 'path'> & {
  readonly kind: 'Product' | 'Variant' | 'Service' | 'Bundle';
  readonly components?: Texts;
  readonly packs?: readonly { id: string; name: string; barcode?: string; quantity: string }[];
  /** By the name of the price type. */
  readonly salePrices: Texts;
  readonly stock?: string;
  readonly reserve?: string;
  readonly productId?: string;
  readonly productName?: string;
  readonly productCode?: string;
  readonly variantCode?: string;
  /** The picture in full size beside its miniature. */
  readonly image?: { readonly miniature: string; readonly full: string };
  readonly attributes: readonly string[];
  readonly favorite: boolean;
};

const records = new WeakMap<AssortmentRow, GoodsRecord>();

/** What a row holds, read once: a search shows dozens. */
export function recordOf(row: AssortmentRow): GoodsRecord {
  const record = records.get(row) ?? (JSON.parse(row.obj) as GoodsRecord);
  records.set(row, record);
  return record;
}

const decimals = (texts: Texts = {}) => new Map(Object.entries(texts).map(([key, text]) => [key, new Decimal(text)]));

const decimal = (text: string | undefined) => (text === undefined ? undefined : new Decimal(text));

/** The stored product as something to sell. `parts` are the rows of a bundle's parts, whose stock is the bundle's. */
export function readItem(row: AssortmentRow, parts: readonly AssortmentRow[]): LocalItem {
  const record = recordOf(row);
  const components = record.components && decimals(record.components);
  const assortmentRecord = {
    ...record,
    path: row.path ?? undefined,
    components,
    salePrices: decimals(record.salePrices),
    packs: record.packs?.map((pack) => ({ ...pack, quantity: new Decimal(pack.quantity) })),
  };
  const availability = new SingleItemAvailability(record.id, decimal(record.stock), decimal(record.reserve));
  switch (record.kind) {
    case 'Variant': {
      const { productId = '', productName = record.name } = record;
      return new LocalItem(new Variant({ ...assortmentRecord, productId, productName }), availability);
    }
    case 'Bundle':
      return new LocalItem(new Bundle(assortmentRecord), new BundleAvailability(stockOfParts(components, parts)));
    case 'Service':
      return new LocalItem(new Service(assortmentRecord), availability);
    default:
      return new LocalItem(new Product(assortmentRecord), availability);
  }
}

function stockOfParts(components: ReadonlyMap<string, Decimal> = new Map(), parts: readonly AssortmentRow[]) {
  const found = new Map(parts.map((part) => [part.id, recordOf(part)]));
  return new Map(
    Array.from(components, ([id, count]) => {
      const { stock, reserve } = found.get(id) ?? {};
      return [id, { count, stock: decimal(stock), reserve: decimal(reserve) }];
    }),
  );
}
