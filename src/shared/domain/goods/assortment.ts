import type { FieldsOf } from '../../utils/fields.ts';
import { copyFields } from '../../utils/objects.ts';
import type { Decimal } from '../decimal.ts';
import type { MarkType, PackagingType, PaymentItemType } from '../goods.ts';
import type { TaxSystem } from '../tax-systems.ts';

/** The names that end every entity id. */
export const EntityType = {
  Assortment: 'Assortment',
  Cashier: 'Cashier',
  Product: 'Product',
  Variant: 'Variant',
  Service: 'Service',
  AccumulationDiscount: 'AccumulationDiscount',
  PersonalDiscount: 'PersonalDiscount',
  SpecialPriceDiscount: 'SpecialPriceDiscount',
  BarcodeInfo: 'BarcodeInfo',
  Shift: 'Shift',
  Demand: 'Demand',
  SalesReturn: 'SalesReturn',
  DrawerCashIn: 'DrawerCashIn',
  DrawerCashOut: 'DrawerCashOut',
  CustomerOrder: 'CustomerOrder',
  Serial: 'Serial',
  Counterparty: 'Counterparty',
  BonusProgram: 'BonusProgram',
  RecalcReceipt: 'RecalcReceipt',
  RoundingDiscount: 'RoundingDiscount',
  LoyaltyDiscount: 'LoyaltyDiscount',
  Prepayment: 'Prepayment',
  PrepaymentReturn: 'PrepaymentReturn',
  OnlineDeferredReceipt: 'OnlineDeferredReceipt',
  OfflineDeferredReceipt: 'OfflineDeferredReceipt',
  ProductFolder: 'ProductFolder',
  CloudMark: 'CloudMark',
  Bundle: 'Bundle',
} as const;
export type EntityType = (typeof EntityType)[keyof typeof EntityType];

/** Several units of a product under a barcode of their own. */
export interface Pack {
  readonly id: string;
  readonly name: string;
  readonly barcode?: string;
  readonly quantity: Decimal;
}

/** What the Uzbek register wants to know of a product. */
export interface CountryFieldsUz {
  readonly classCode?: string;
  readonly packageCode?: string;
  readonly ownerType?: number;
}

/** Something that can be sold. A record may carry more than these fields: all of it stays. */
export abstract class Assortment {
  readonly entityType: string;
  readonly marked: boolean;
  declare readonly id: string;
  declare readonly name: string;
  declare readonly code?: string;
  declare readonly barcodes?: readonly string[];
  declare readonly article?: string;
  /** The label of the unit of measure. */
  declare readonly uom?: string;
  declare readonly packagingType: PackagingType;
  declare readonly image?: { readonly miniature?: string };
  /** Of a bundle: the entity id of each part and how many of it one bundle holds. */
  declare readonly components?: ReadonlyMap<string, Decimal>;
  declare readonly isSerialTrackable?: boolean;
  /** Absent for goods without marking. */
  declare readonly markType?: MarkType;
  declare readonly paymentItemType?: PaymentItemType;
  declare readonly isDiscountProhibited: boolean;
  declare readonly packs?: readonly Pack[];
  declare readonly ppeType?: string;
  /** A part of a marked pack may be sold. */
  declare readonly partialDisposal?: boolean;
  declare readonly countryFieldsUz?: CountryFieldsUz;
  /** In percent; absent without VAT. */
  declare readonly vat?: number;
  declare readonly taxSystem?: TaxSystem;
  declare readonly path?: string;
  /** In currency units, by the name of the price type. */
  declare readonly salePrices?: ReadonlyMap<string, Decimal>;

  /** What a kind of goods fixes wins over the record, and the record over the type of entity. */
  constructor(entityType: string, record: AssortmentRecord, fixed?: Partial<AssortmentRecord>) {
    this.entityType = entityType;
    copyFields(this, record);
    copyFields(this, fixed);
    this.marked = this.markType != null;
  }
}

export type AssortmentRecord = FieldsOf<Assortment, 'entityType' | 'marked'>;

export interface VariantRecord extends AssortmentRecord {
  readonly productId: string;
  /**
   * What the variant takes from its product. It holds no `id`, `barcodes`, `packs` or `salePrices`, or every size would
   * sell as its product.
   */
  readonly product?: Partial<Omit<AssortmentRecord, 'id' | 'barcodes' | 'packs' | 'salePrices'>>;
  readonly productName: string;
  readonly productCode?: string;
  readonly variantCode?: string;
}

/** Goods whose stock the service keeps: reserved ones may be sold when the store allows it. */
abstract class StockedAssortment extends Assortment {
  isAvailable(allowSalesFromReserve: boolean): boolean {
    return allowSalesFromReserve;
  }
}

export class Product extends StockedAssortment {
  constructor(record: AssortmentRecord) {
    super(EntityType.Product, record);
  }
}

export class Variant extends StockedAssortment {
  declare readonly productId: string;

  constructor(record: VariantRecord) {
    super(EntityType.Variant, record, {
      ...record.product,
      name: record.productName,
      code: record.variantCode ? record.productCode : undefined,
    });
  }
}

export class Service extends StockedAssortment {
  constructor(record: AssortmentRecord) {
    super(EntityType.Service, record, {
      article: undefined,
      isSerialTrackable: false,
      markType: undefined,
      packs: [],
    });
  }
}

export class Bundle extends Assortment {
  constructor(record: AssortmentRecord) {
    refuseNegativeCounts('Bundle', record.components);
    super(EntityType.Bundle, record, { isSerialTrackable: false, packs: [] });
  }

  isAvailable(): boolean {
    return true;
  }
}

export function refuseNegativeCounts(owner: string, components: ReadonlyMap<string, Decimal> = new Map()) {
  for (const count of components.values()) {
    if (count.lt(0)) throw new Error(`${owner}: quantity less than 0`);
  }
}
