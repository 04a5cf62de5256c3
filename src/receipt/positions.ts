import { immerable } from 'immer';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { CountryFieldsUz, Pack } from '#shared/domain/goods/assortment.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { FieldsOf } from '#shared/utils/fields.ts';
import { copyFields } from '#shared/utils/objects.ts';
import type { Counter } from './counters.ts';
import { discountSum } from './discount-sum.ts';
import { remember } from './remember.ts';

/**
 * One row of a receipt. What follows from its fields is computed when read: a changed copy never runs the constructor.
 * No private fields, for a draft of the row fails on them.
 */
export abstract class ReceiptPosition {
  static readonly [immerable] = true;
  abstract readonly kind: string;
  abstract readonly assortment: AssortmentImprint;
  /** Tells the row from the others of its receipt, and stays when the row changes. */
  readonly id: string;
  /** The pack that the row is sold in. */
  declare readonly pack?: Pack;
  /** Of one counted unit, in currency units; it may have more than two places. */
  declare readonly price: Decimal;
  declare readonly counter: Counter;
  declare readonly taxSystem?: TaxSystem;
  declare readonly countryFieldsUz?: CountryFieldsUz;

  constructor(fields: NewRow<ReceiptPosition, 'assortment'>) {
    copyFields(this, fields);
    this.id = fields.id ?? appRandomUUID();
  }

  get quantity(): Decimal {
    return this.counter.quantity;
  }
}

type NewRow<P extends ReceiptPosition, Derived extends keyof P = never> = Omit<
  FieldsOf<P, 'kind' | 'quantity' | Derived>,
  'id'
> & { readonly id?: string };

export abstract class EditableReceiptPosition extends ReceiptPosition {
  declare readonly item: Item;
  /** The price was typed in a return: it is what the customer has paid, and nothing is taken off it. */
  declare readonly isPaidPrice?: boolean;
  /** The price is that of the sale which it comes back from: whoever buys it again pays today's. */
  declare readonly isSoldPrice?: boolean;
  /** The weight is still the one that was ordered: what the scales show takes its place. */
  declare readonly isUnweighed?: boolean;

  get assortment(): AssortmentImprint {
    return this.item.imprint;
  }
}

const sumBeforeDiscount = remember(({ quantity, price }: EditableReceiptPosition) => quantity.times(price).round(2));

const sumAfterDiscount = remember((row: OfflinePosition) => row.subAmount.minus(row.discountAmount(row.discount)));

/** A row whose discount the register computes itself. */
export class OfflinePosition extends EditableReceiptPosition {
  readonly kind = 'OfflinePosition';
  declare readonly discount: Discount;

  constructor(fields: NewRow<OfflinePosition, 'assortment' | 'subAmount' | 'amount'>) {
    super(fields);
  }

  /** Before the row's discount. */
  get subAmount(): Decimal {
    return sumBeforeDiscount(this);
  }

  /** After the row's discount. */
  get amount(): Decimal {
    return sumAfterDiscount(this);
  }

  /** The money that a discount would take from this row. */
  discountAmount(discount: Discount): Decimal {
    return discountSum(this.subAmount, discount);
  }

  /** The percent that a discount would make of this row. */
  discountPercent(discount: Discount): Decimal {
    const { subAmount } = this;
    const sum = discountSum(subAmount, discount);
    if (discount.type !== 'ABSOLUTE') return discount.value;
    return subAmount.gt(0) ? sum.div(subAmount).times(100) : new Decimal(0);
  }
}

/** A row whose discounts the service computes. */
export class OnlinePosition extends EditableReceiptPosition {
  readonly kind = 'OnlinePosition';

  constructor(fields: NewRow<OnlinePosition, 'assortment' | 'amount'>) {
    super(fields);
  }

  get amount(): Decimal {
    return sumBeforeDiscount(this);
  }
}

/** A row as the service recalculated it. `amount` and `subAmount` mean the reverse of an offline row's. */
export class OnlineRecalcPosition extends ReceiptPosition {
  readonly kind = 'OnlineRecalcPosition';
  declare readonly assortment: AssortmentImprint;
  /** The unit price after the service's discounts. */
  declare readonly priceWithDiscount: Decimal;
  /** The discount as a fraction of the price. */
  declare readonly discountRatio: Decimal;
  declare readonly vat?: number;

  constructor(fields: NewRow<OnlineRecalcPosition, 'amount' | 'subAmount' | 'discountValue'>) {
    super(fields);
  }

  /** Before the discount. */
  get amount(): Decimal {
    return this.quantity.times(this.price).round(2);
  }

  /** After the discount. */
  get subAmount(): Decimal {
    return this.quantity.times(this.priceWithDiscount).round(2);
  }

  get discountValue(): Decimal {
    return this.amount.minus(this.subAmount);
  }
}

/** A row of a paid receipt. */
export class FinalPosition extends ReceiptPosition {
  readonly kind = 'FinalPosition';
  declare readonly assortment: AssortmentImprint;
  declare readonly discount: Discount;
  declare readonly priceWithDiscount: Decimal;
  declare readonly discountRatio: Decimal;
  declare readonly vat?: number;
  /** The row's sum where it is fixed, whatever quantity and price give. */
  declare readonly nativeAmount?: Decimal;

  constructor(fields: NewRow<FinalPosition, 'amount'>) {
    super(fields);
  }

  get amount(): Decimal {
    return this.nativeAmount ?? this.quantity.times(this.priceWithDiscount).round(2);
  }
}

/** What a row adds to the sum to pay. */
export const amountAfterDiscount = (
  position: OfflinePosition | OnlinePosition | OnlineRecalcPosition | FinalPosition,
): Decimal => (position.kind === 'OnlineRecalcPosition' ? position.subAmount : position.amount);

export const offlineToOnlinePosition = ({ discount: _, ...row }: OfflinePosition): OnlinePosition =>
  new OnlinePosition(row);

export const onlineToOfflinePosition = (online: OnlinePosition): OfflinePosition =>
  new OfflinePosition({ ...online, discount: ZeroDiscount });
