import { immerable } from 'immer';
import type { CashierInfo } from '#shared/domain/context.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Discount } from '#shared/domain/discount.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { QuantityCalculation, type StockCorrection } from '#shared/domain/goods/stock.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { type Kopecks, toKopecks } from '#shared/domain/money.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import { minBig, sumBy } from '#shared/format/decimal.ts';
import type { FieldsOf } from '#shared/utils/fields.ts';
import { copyFields } from '#shared/utils/objects.ts';
import { baseQuantity } from './base-quantity.ts';
import type { Mark } from './counters.ts';
import { discountSum } from './discount-sum.ts';
import type { PaidSum } from './paid-sum.ts';
import type {
  EditableReceiptPosition,
  FinalPosition,
  OfflinePosition,
  OnlinePosition,
  OnlineRecalcPosition,
  ReceiptPosition,
} from './positions.ts';
import { withFields } from './produce.ts';
import { remember } from './remember.ts';
import { type ByTaxSystem, groupPositionsByTax } from './tax-groups.ts';

const ZERO = new Decimal(0);
const NO_GROUPS: ByTaxSystem<readonly FinalPosition[]> = new Map();
const NO_CORRECTION: StockCorrection = new Map();

type FollowsFromRows = 'kind' | 'subAmount' | 'positionsByTax' | 'marksQuantity' | 'hasInProgressMarks';

/**
 * A receipt never changes in place: `produce` makes the next one, without running the constructor. So everything that
 * follows from the rows is computed when read. No private fields, for a draft of the receipt fails on them.
 */
abstract class BaseReceipt<P extends ReceiptPosition> {
  static readonly [immerable] = true;
  abstract readonly kind: string;
  /** By which the receipt is known, whatever is changed in it; absent while it is empty, and in what an older version has kept. */
  declare readonly id?: string;
  declare readonly cashier: CashierInfo;
  declare readonly positions: readonly P[];
  declare readonly description?: string;
  /** The cashier is the store's main one. */
  declare readonly isDefaultCashier: boolean;
  declare readonly counterparty?: DemandCounterparty;
  /** A sale, else a return. */
  declare readonly isDemand: boolean;

  constructor(fields: FieldsOf<BaseReceipt<P>, FollowsFromRows>) {
    const { maxPositionsCount } = CONSTANTS;
    if (fields.positions.length > maxPositionsCount) throw new Error(`positions.length <= ${maxPositionsCount}`);
    copyFields(this, fields);
  }

  /** The sum to pay. */
  abstract amount(): Decimal;
  /** The sum before the receipt's discount. */
  abstract get subAmount(): Decimal;
  abstract get positionsByTax(): ByTaxSystem<readonly ReceiptPosition[]>;

  /** By how much the receipt changes the stock that the next addition sees. */
  stockCorrection(): StockCorrection {
    return NO_CORRECTION;
  }

  /** The codes of marked pieces of one product. */
  marks(assortmentId: string): Mark[] {
    return pieceMarks(this.positions.filter(({ assortment }) => assortment.id === assortmentId));
  }

  allMarks(): Mark[] {
    return pieceMarks(this.positions);
  }

  get marksQuantity(): number {
    return this.positions.reduce(
      (sum, { counter }) => (counter.kind === 'Marks' ? sum + counter.quantity.round(0).toNumber() : sum),
      0,
    );
  }

  get hasInProgressMarks(): boolean {
    return this.positions.some(hasInProgressMark);
  }

  hasDiscountNotProhibitedPos(): boolean {
    return this.positions.some(({ assortment }) => !assortment.isDiscountProhibited);
  }

  hasSeveralTaxSystems(): boolean {
    return this.positionsByTax.size > 1;
  }
}

type CommonFields = Omit<FieldsOf<BaseReceipt<ReceiptPosition>, FollowsFromRows>, 'positions'>;
type OwnField =
  | keyof FieldsOf<OfflineReceipt, keyof CommonFields | FollowsFromRows>
  | keyof FieldsOf<OnlineReceipt, keyof CommonFields | FollowsFromRows>
  | keyof FieldsOf<OnlineRecalcReceipt, keyof CommonFields | FollowsFromRows | 'discountValue'>;

/** What means something to one kind of receipt alone: it stays behind when the receipt becomes one of another kind. */
const OWN_FIELDS: Record<OwnField | 'kind', true> = {
  ...{ kind: true, positions: true, discount: true, reserved: true, prepaidSum: true, customerOrderId: true },
  ...{ orderName: true, ordered: true },
  ...{ returnedSaleId: true, isSaleFound: true, isSaleTold: true, soldCodes: true },
  ...{ bonusToSpend: true, originReceipt: true },
  ...{ valueToPay: true, chequeSumWithoutDiscount: true, recalcPositions: true, bonusProgram: true },
  ...{ needVerification: true, bonusValueToEarn: true, bonusValueToSpend: true, paidWithBonusPoint: true },
  ...{ receiptBonusInfo: true },
};

/** What all receipts have in common but their rows: whatever is made of a receipt begins with it. */
export const commonFields = (receipt: Receipt) =>
  Object.fromEntries(Object.entries(receipt).filter(([name]) => !(name in OWN_FIELDS))) as CommonFields;

const pieceMarks = (positions: readonly ReceiptPosition[]) =>
  positions.flatMap(({ counter }) => (counter.kind === 'Marks' ? counter.marks : []));

const hasInProgressMark = ({ counter }: ReceiptPosition) =>
  counter.marks.some(({ status }) => status === 'INITIAL' || status === 'IN_PROGRESS');

const sumOfAmounts = remember((positions: readonly { readonly amount: Decimal }[]) =>
  sumBy(positions, (row) => row.amount).round(2),
);

const discountableSum = remember((positions: readonly OfflinePosition[]) =>
  sumOfAmounts(positions.filter(({ assortment }) => !assortment.isDiscountProhibited)),
);

function takenFromStock(positions: readonly EditableReceiptPosition[]): QuantityCalculation {
  const calculation = new QuantityCalculation(-1);
  for (const position of positions) calculation.recalculateStock(position.item, baseQuantity(position));
  return calculation;
}

/** A product of a customer's order, in base units. */
export interface OrderedGoods {
  readonly id: string;
  readonly name: string;
  readonly quantity: Decimal;
  /** What the order asks for all of it; absent in a receipt that an older version has kept. */
  readonly sum?: Kopecks;
}

/** A receipt that the register computes itself. */
export class OfflineReceipt extends BaseReceipt<OfflinePosition> {
  readonly kind = 'OfflineReceipt';
  declare readonly discount: Discount;
  /** What the receipt's customer order reserved of each entity. */
  declare readonly reserved: StockCorrection;
  /** What was paid for the order in advance. */
  declare readonly prepaidSum: PaidSum;
  declare readonly customerOrderId?: string;
  /** By which the service finds that order. */
  declare readonly orderName?: string;
  /** All that was ordered, each product once. */
  declare readonly ordered?: readonly OrderedGoods[];
  /** Of a return: the sale that it takes back. */
  declare readonly returnedSaleId?: string;
  /** The register has found that sale by the goods, when they were about to be paid for. */
  declare readonly isSaleFound?: boolean;
  /** The customer's receipt or a code that has been taken out since has told that sale: nobody has to be asked whose it was. */
  declare readonly isSaleTold?: boolean;
  /** Of such a return: the codes that the customer has of each product, by its uuid. */
  declare readonly soldCodes?: ReadonlyMap<string, readonly string[]>;
  /** The points that the buyer has agreed to spend, once the service can be asked again. */
  declare readonly bonusToSpend?: number;

  constructor(fields: FieldsOf<OfflineReceipt, FollowsFromRows>) {
    super(fields);
  }

  get positionsByTax() {
    return groupPositionsByTax(this.positions);
  }

  get subAmount(): Decimal {
    return sumOfAmounts(this.positions);
  }

  /** The sum of the rows that a receipt discount may touch. */
  allowedDiscountAmount(): Decimal {
    return discountableSum(this.positions);
  }

  /** The percent of the whole receipt that its discountable rows make. */
  maxDiscountPercent(): Decimal {
    const { subAmount } = this;
    return subAmount.eq(0) ? ZERO : this.allowedDiscountAmount().div(subAmount.div(100)).round(6);
  }

  /** The money that the receipt's discount takes; a percent, of the whole receipt, takes at most what is allowed. */
  discountAmount(): Decimal {
    const sum = discountSum(this.subAmount, this.discount);
    return this.discount.type === 'PERCENT' ? minBig(sum, this.allowedDiscountAmount()) : sum;
  }

  amount(): Decimal {
    return this.subAmount.minus(this.discountAmount()).round(2);
  }

  override stockCorrection(): StockCorrection {
    return takenFromStock(this.positions).concat(this.reserved);
  }
}

/** What is due now, without what was paid for an order in advance. */
export function dueOf(receipt: Receipt): Kopecks {
  const prepaid = receipt.kind === 'OfflineReceipt' ? receipt.prepaidSum.total : 0;
  return toKopecks(receipt.amount().minus(prepaid));
}

/** The sale that a return is known to take back: what was paid for its goods is what they cost now. */
export const returnedSaleOf = (receipt: Receipt) =>
  receipt.kind === 'OfflineReceipt' ? receipt.returnedSaleId : undefined;

/** Once the goods change, or their customer was another, the sale that was found by them says nothing any more. */
export const withoutFoundSale = (receipt: Receipt): Receipt =>
  receipt.kind === 'OfflineReceipt' && receipt.isSaleFound
    ? withFields(receipt, {
        ...{ returnedSaleId: undefined, isSaleFound: undefined, isSaleTold: undefined },
        counterparty: undefined,
      })
    : receipt;

/** The customer's order that is sold. */
export const orderOf = (receipt: Receipt) => (receipt.kind === 'OfflineReceipt' ? receipt.customerOrderId : undefined);

const isByWeight = ({ assortment }: OfflinePosition) => hasPackaging(assortment.packagingType, PackagingType.Weight);
/** The ordered weight was a wish: what the scales show differs from it by less than this share. */
const WEIGHT_TOLERANCE = 0.1;

/** What the receipt holds more or less of than that order. */
export function soldOtherwise(receipt: Receipt): readonly (OrderedGoods & { readonly sold: Decimal })[] {
  if (receipt.kind !== 'OfflineReceipt' || !receipt.isDemand || !receipt.ordered) return [];
  return receipt.ordered.flatMap((goods) => {
    const rows = receipt.positions.filter(({ item }) => item.id === goods.id);
    const weighed = rows.filter(isByWeight);
    // Its codes tell what lies on the counter.
    if (weighed.length > 0 && weighed.every(({ counter }) => counter.marks.length > 0)) return [];
    const sold = sumBy(rows, baseQuantity);
    const tolerance = goods.quantity.times(weighed.length > 0 ? WEIGHT_TOLERANCE : 0);
    return sold.minus(goods.quantity).abs().lte(tolerance) ? [] : [{ ...goods, sold }];
  });
}

/** The row of an order's product that nobody has weighed yet. */
export const unweighedRow = (receipt: Receipt, { id }: Item): OfflinePosition | undefined =>
  receipt.kind === 'OfflineReceipt'
    ? receipt.positions.find(({ item, isUnweighed }) => isUnweighed && item.id === id)
    : undefined;

/** The receipt of a buyer whose loyalty programme the service computes. */
export class OnlineReceipt extends BaseReceipt<OnlinePosition> {
  readonly kind = 'OnlineReceipt';
  /** The points that the buyer wants to spend; absent while he only earns. */
  declare readonly bonusToSpend?: number;

  get positionsByTax() {
    return groupPositionsByTax(this.positions);
  }

  get subAmount(): Decimal {
    return sumOfAmounts(this.positions);
  }

  amount(): Decimal {
    return this.subAmount;
  }

  override stockCorrection(): StockCorrection {
    return takenFromStock(this.positions).calculationResult;
  }
}

/** What a recalculation does with bonus points. */
export const TransactionType = { earn: 'EARN', spend: 'SPEND' } as const;
export type TransactionType = (typeof TransactionType)[keyof typeof TransactionType];

/** The service's answer for an online receipt, with the receipt that it answers. */
export class OnlineRecalcReceipt extends BaseReceipt<OnlinePosition> {
  readonly kind = 'OnlineRecalcReceipt';
  declare readonly originReceipt: OnlineReceipt;
  declare readonly valueToPay: Decimal;
  declare readonly chequeSumWithoutDiscount: Decimal;
  declare readonly recalcPositions: readonly OnlineRecalcPosition[];
  declare readonly bonusProgram?: unknown;
  /** The buyer confirms by a code that his points are spent. */
  declare readonly needVerification?: boolean;
  declare readonly bonusValueToEarn?: number;
  declare readonly bonusValueToSpend?: number;
  declare readonly paidWithBonusPoint?: unknown;
  declare readonly receiptBonusInfo?: string;

  constructor(fields: Omit<FieldsOf<OnlineRecalcReceipt, FollowsFromRows | 'discountValue'>, keyof OnlineReceipt>) {
    const { originReceipt } = fields;
    super({ ...fields, ...commonFields(originReceipt), positions: originReceipt.positions });
  }

  get positionsByTax() {
    return groupPositionsByTax(this.recalcPositions);
  }

  get subAmount(): Decimal {
    return this.chequeSumWithoutDiscount.round(2);
  }

  get discountValue(): Decimal {
    return this.subAmount.minus(this.amount());
  }

  amount(): Decimal {
    return this.valueToPay.round(2);
  }

  override get hasInProgressMarks(): boolean {
    return super.hasInProgressMarks || this.recalcPositions.some(hasInProgressMark);
  }
}

export interface BonusInfo {
  readonly program?: unknown;
  readonly earn?: number;
  readonly spend?: number;
  readonly paidWithBonusPoint?: unknown;
}

/** Where the electronic receipt goes. */
export interface ElectronicCheck {
  readonly type: 'PHONE' | 'EMAIL';
  readonly value: string;
}

/** A paid receipt of one tax system, ready for the fiscal register. */
export class FinalReceipt extends BaseReceipt<FinalPosition> {
  readonly kind = 'FinalReceipt';
  declare readonly paidSum: PaidSum;
  /** What `paidSum` had to cover. */
  declare readonly requiredSum: Decimal;
  declare readonly prepaidSum: PaidSum;
  declare readonly taxSystem?: TaxSystem;
  declare readonly electronicCheck?: ElectronicCheck;
  /** Also on paper. */
  declare readonly print: boolean;
  /** On the first final receipt of a sale only. */
  declare readonly bonusInfo?: BonusInfo;
  declare readonly receiptExtraInfo?: string;
  /** The receipt that it was made of, with the rows of this tax system alone. */
  declare readonly originReceipt: OfflineReceipt | OnlineRecalcReceipt;
  /** The sum where it is fixed, whatever the rows give. */
  declare readonly nativeAmount?: Decimal;

  constructor(fields: FieldsOf<FinalReceipt, FollowsFromRows>) {
    super(fields);
  }

  get positionsByTax() {
    return NO_GROUPS;
  }

  get subAmount(): Decimal {
    return this.amount();
  }

  amount(): Decimal {
    return this.nativeAmount ?? sumOfAmounts(this.positions);
  }
}

export type Receipt = OfflineReceipt | OnlineReceipt | OnlineRecalcReceipt | FinalReceipt;

export const getAmount = (receipt: Receipt): Decimal => receipt.amount();
