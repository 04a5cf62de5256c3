/*
 * Joins an assortment with its availability and answers what a sale asks: what is left, what it
 * costs, which taxes apply. The base class takes the snapshot at construction and derives its
 * flags from it or from the assortment, while stock questions go to the availability. The two
 * subclasses differ in where price and taxes come from: the assortment for the catalogue, the
 * order for an order line.
 */
import { Decimal } from '../decimal.ts';
import { isOnTapBeer, MarkType } from '../goods.ts';
import type { TaxSystem } from '../tax-systems.ts';
import { type Assortment, EntityType } from './assortment.ts';
import { type AssortmentImprint, type CustomerOrderAssortment, createAssortmentImprint } from './imprint.ts';
import type { Availability, StockCorrection, StoreSettings } from './stock.ts';

/** Something to sell, with how much of it there is and what it costs. */
export abstract class Item {
  readonly assortment: Assortment;
  readonly avail: Availability;
  readonly id: string;
  readonly name: string;
  readonly entityType: string;
  readonly isBundle: boolean;
  readonly imprint: AssortmentImprint;
  readonly marked: boolean;
  readonly isSerialTrackable: boolean;
  readonly isOnTapBeer: boolean;
  readonly vat?: number;
  readonly taxSystem?: TaxSystem;

  constructor(assortment: Assortment, avail: Availability, { vat, taxSystem }: Taxes) {
    this.assortment = assortment;
    this.avail = avail;
    this.id = assortment.id;
    this.name = assortment.name;
    this.entityType = assortment.entityType;
    // Goes by the entity type and not by the class, so an order line of a bundle counts as well.
    this.isBundle = assortment.entityType === EntityType.Bundle;
    // Throws for an assortment of a class that has no snapshot. The flags below read the result,
    // so it has to come first.
    this.imprint = createAssortmentImprint(assortment);
    this.marked = this.imprint.marked;
    this.isSerialTrackable = this.imprint.isSerialTrackable;
    // Asks the assortment because the snapshot of a service or a bundle has its packaging set to
    // Piece.
    this.isOnTapBeer = isOnTapBeer(assortment.markType, assortment.packagingType);
    this.vat = vat;
    this.taxSystem = taxSystem;
  }

  /** The parts of a bundle: the snapshot of one from the catalogue doesn't keep them. */
  get components(): ReadonlyMap<string, Decimal> | undefined {
    return this.assortment.components;
  }

  /**
   * Undefined means that the stock is unknown. For a bundle the correction is looked up by the ids
   * of its parts, not by its own id.
   */
  available(settings: StoreSettings, stockCorrection: StockCorrection): Decimal | undefined {
    return this.avail.recalc(settings, stockCorrection);
  }

  /** The price of one unit, by the store's rules or under the name of a price type. */
  abstract itemPrice(settings: StoreSettings): Decimal;
  abstract itemPrice(priceType: string): Decimal | undefined;
}

interface Taxes {
  readonly vat?: number;
  readonly taxSystem?: TaxSystem;
}

/** An item of the local catalogue. */
export class LocalItem extends Item {
  readonly isTobacco: boolean;
  /** Of a variant. */
  readonly productId?: string;
  readonly path?: string;
  readonly code?: string;
  readonly article?: string;
  readonly barcodes?: readonly string[];

  constructor(assortment: Assortment & { readonly productId?: string }, avail: Availability) {
    // The assortment goes in twice: the second time as the source of VAT and tax system.
    super(assortment, avail, assortment);
    this.isTobacco = assortment.markType === MarkType.TOBACCO;
    this.productId = assortment.productId;
    this.path = assortment.path;
    this.code = this.imprint.code;
    this.article = this.imprint.article;
    this.barcodes = assortment.barcodes;
  }

  override itemPrice(settings: StoreSettings): Decimal;
  override itemPrice(priceType: string): Decimal | undefined;
  /**
   * Asked by name, a missing price stays undefined; asked by the store's settings, it becomes 0,
   * so a caller that must tell "no price" from "free" has to pass the name.
   */
  override itemPrice(source: StoreSettings | string): Decimal | undefined {
    if (typeof source === 'string') return this.assortment.salePrices?.get(source);
    const { priceType } = source.remoteSettings.moneySettings ?? {};
    return this.itemPrice(priceType ?? '') ?? new Decimal(0);
  }

  /** The same item where the store has this price for it. */
  priced(priceType: string, price: Decimal): LocalItem {
    // Copies the map, so the prices of this item stay as they are: with A at 5, priced('B', 7)
    // gives a new item with both and leaves the old one with A alone.
    const salePrices = new Map(this.assortment.salePrices).set(priceType, price);
    // Keeps the prototype without running the constructor again. A plain spread would lose the
    // class, and createAssortmentImprint would throw in the LocalItem constructor.
    const assortment = Object.assign(Object.create(Object.getPrototypeOf(this.assortment)), this.assortment);
    return new LocalItem(Object.assign(assortment, { salePrices }), this.avail);
  }
}

/** A line of a customer order: price and taxes are the order's. */
export class OrderItem extends Item {
  readonly price: Decimal;
  readonly isReserved: boolean;
  readonly productId?: string;

  constructor(
    assortment: CustomerOrderAssortment & { readonly productId?: string },
    avail: Availability,
    order: Taxes & { readonly price: Decimal; readonly isReserved?: boolean },
  ) {
    // Taxes come from the order even where it has none: there is no fallback to the assortment's
    // VAT.
    super(assortment, avail, order);
    this.price = order.price;
    this.isReserved = order.isReserved ?? false;
    this.productId = assortment.productId;
  }

  override itemPrice(settings: StoreSettings): Decimal;
  override itemPrice(priceType: string): Decimal | undefined;
  /**
   * The settings are not read: whatever price type the store uses, the order's price holds. Only a
   * lookup by name reaches the sale prices, and it may find nothing.
   */
  override itemPrice(source: StoreSettings | string): Decimal | undefined {
    return typeof source === 'string' ? this.assortment.salePrices?.get(source) : this.price;
  }
}
