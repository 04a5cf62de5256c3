/*
 * Turns an assortment into a flat snapshot with defaults filled in. createAssortmentImprint picks
 * the facts by the class of the object, so an assortment must keep its prototype to get one.
 * Catalogue goods get a new snapshot at each call and lose their components there, while an order
 * line builds its snapshot once, with components, and hands out that same object.
 */
import type { Decimal } from '../decimal.ts';
import { type MarkType, PackagingType, type PaymentItemType } from '../goods.ts';
import {
  Assortment,
  type AssortmentRecord,
  Bundle,
  type CountryFieldsUz,
  type Pack,
  Product,
  refuseNegativeCounts,
  Service,
  Variant,
} from './assortment.ts';

const NO_COMPONENTS: ReadonlyMap<string, Decimal> = new Map();

/** The facts of a product that a receipt row keeps, whatever becomes of the product later. */
export class AssortmentImprint {
  readonly components: ReadonlyMap<string, Decimal>;
  readonly id: string;
  readonly name: string;
  readonly code?: string;
  readonly barcodes?: readonly string[];
  readonly article?: string;
  readonly uom?: string;
  readonly packagingType: PackagingType;
  readonly image?: AssortmentRecord['image'];
  readonly isSerialTrackable: boolean;
  readonly markType?: MarkType;
  readonly paymentItemType?: PaymentItemType;
  readonly isDiscountProhibited: boolean;
  readonly packs: readonly Pack[];
  readonly ppeType?: string;
  readonly partialDisposal: boolean;
  readonly countryFieldsUz?: CountryFieldsUz;
  readonly marked: boolean;
  readonly entityType: string;

  /**
   * Copies field by field, so whatever else a spread record carries, such as sale prices or VAT,
   * stays out of the snapshot. A negative component count throws.
   */
  constructor(facts: AssortmentRecord & { entityType: string }) {
    this.components = facts.components ?? NO_COMPONENTS;
    refuseNegativeCounts('AssortmentImprint', this.components);
    this.id = facts.id;
    this.name = facts.name;
    this.code = facts.code;
    this.barcodes = facts.barcodes;
    this.article = facts.article;
    this.uom = facts.uom;
    this.packagingType = facts.packagingType;
    this.image = facts.image;
    this.isSerialTrackable = facts.isSerialTrackable ?? false;
    this.markType = facts.markType;
    this.paymentItemType = facts.paymentItemType;
    this.isDiscountProhibited = facts.isDiscountProhibited;
    this.packs = facts.packs ?? [];
    this.ppeType = facts.ppeType;
    this.partialDisposal = facts.partialDisposal ?? false;
    this.countryFieldsUz = facts.countryFieldsUz;
    // Derived from the mark type again, so the two can't disagree even if the facts bring a
    // `marked` of their own.
    this.marked = facts.markType != null;
    this.entityType = facts.entityType;
  }
}

/** A line of a customer order: the order says which kind of goods it is. */
export class CustomerOrderAssortment extends Assortment {
  readonly imprint: AssortmentImprint;

  constructor(record: AssortmentRecord & { entityType: string }) {
    super(record.entityType, record);
    // Must come after super(), which fills the fields that the snapshot reads.
    this.imprint = new AssortmentImprint(this);
  }
}

export function createAssortmentImprint(assortment: Assortment): AssortmentImprint {
  // Placed after the spread in each branch below, so it replaces the assortment's own components.
  const components = NO_COMPONENTS;
  if (assortment instanceof Product || assortment instanceof Variant) {
    return new AssortmentImprint({ ...assortment, components });
  }
  if (assortment instanceof Service) {
    return new AssortmentImprint({
      ...assortment,
      article: undefined,
      packagingType: PackagingType.Piece,
      image: undefined,
      components,
      ppeType: undefined,
      partialDisposal: false,
    });
  }
  // Unlike a service, a bundle keeps its image and article.
  if (assortment instanceof Bundle) {
    return new AssortmentImprint({
      ...assortment,
      packagingType: PackagingType.Piece,
      components,
      ppeType: undefined,
    });
  }
  // An order line of a bundle ends up here too: its entity type says Bundle, but it is no instance
  // of that class.
  if (assortment instanceof CustomerOrderAssortment) return assortment.imprint;
  throw new Error('Передан неправильный instanceof IAssortmentCommonParams');
}
