/*
 * Holds the arithmetic and the rules of price and discount as functions without state, used by the
 * pricing plugin, its view and the editor's total. Sums are in currency units; kopecks appear only
 * in what the fields report and in the price ceiling. The checks take the amounts that
 * positionAmounts has rounded, so they judge the same figures that are shown.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { MAX_PRICE_IN_KOPECKS } from '#shared/format/price.ts';
import type { ReceiptEditorContext, ReceiptEditorPosition } from '../../session/plugin.ts';
import { isPieceQuantityProduct } from '../quantity/rules.ts';

const ZERO = new Decimal(0);

/** In currency units. */
export type PositionAmounts = { readonly subtotal: Decimal; readonly discount: Decimal; readonly total: Decimal };

/** A discount as its field reports it: an absolute one in kopecks. */
export type FieldDiscount = { readonly type: string; readonly value: number | Decimal };

type Priced = Pick<ReceiptEditorPosition, 'counter' | 'price' | 'discount'>;

/**
 * The subtotal is rounded before the percent is taken: 99.99 × 0.333 gives 33.30, 10 percent of it
 * is 3.33, and 29.97 is left. An absolute discount is taken as it is and may exceed the subtotal,
 * which limitDiscount and isDiscountAmountValid deal with.
 */
export function positionAmounts({ counter, price, discount: { type, value } }: Priced): PositionAmounts {
  const subtotal = price.times(counter.quantity).round(2);
  const discount = type === 'PERCENT' ? subtotal.times(value).div(100).round(2) : type === 'ABSOLUTE' ? value : ZERO;
  return { subtotal, discount, total: subtotal.minus(discount) };
}

/** The discount kept within the sum, and what that took off. */
export function limitDiscount(discount: Discount, subtotal: Decimal): { discount: Discount; delta: Decimal } {
  // A percent passes unchanged, since it shrinks with the sum. An absolute 50 against a sum of 30
  // becomes 30 with a delta of 20.
  if (discount.type !== 'ABSOLUTE' || discount.value.lte(subtotal)) return { discount, delta: ZERO };
  return { discount: { type: 'ABSOLUTE', value: subtotal }, delta: discount.value.minus(subtotal) };
}

/** Another price that is typed in a return is what the customer has paid: no discount stands beside it. */
export const isPaid = (typed: Decimal, before: { price: Decimal; isReturn: boolean }): boolean =>
  before.isReturn && !typed.eq(before.price);

/**
 * Compares by what is taken off, so a change of kind alone is no change: 10 percent of 200 entered
 * again as 20 gives 20 × 100 = 200 × 10.
 */
export function isDiscountChanged(initial: Discount, { discount }: Priced, amounts: PositionAmounts): boolean {
  if (initial.type === 'ABSOLUTE') return !amounts.discount.eq(initial.value);
  // There was no discount at the start, so the present one is new.
  if (initial.type !== 'PERCENT') return true;
  if (discount.type === 'PERCENT') return !discount.value.eq(initial.value);
  // With a zero subtotal the right side of the comparison below is 0 whatever the percent was, so
  // it could not tell a change.
  if (amounts.subtotal.eq(0)) return !initial.value.eq(0);
  return !amounts.discount.times(100).eq(amounts.subtotal.times(initial.value));
}

export const matchesPricing = isPieceQuantityProduct;

export type PricingAvailability = { priceEditable: boolean; showDiscount: boolean; discountReadonly: boolean };

export function pricingAvailability({ product, position, settings }: ReceiptEditorContext): PricingAvailability {
  const { isDiscountProhibited } = product.imprint;
  const priceEditable = settings.allowCustomPrice && !isDiscountProhibited;
  if (isDiscountProhibited || settings.isOnlineReceipt) {
    return { priceEditable, showDiscount: false, discountReadonly: true };
  }
  // No limit means that the cashier can't change the discount, not that there is no ceiling; one
  // already there is shown read-only. A limit of 0 is still a limit and goes on to the editable
  // case.
  if (settings.maxDiscountPercent === undefined) {
    return { priceEditable, showDiscount: !position.discount.value.eq(0), discountReadonly: true };
  }
  return { priceEditable, showDiscount: true, discountReadonly: false };
}

/** An amount that can't be changed is easier told as a percent. */
export function discountForDisplay(discount: Discount, subtotal: Decimal, readonly: boolean): Discount {
  if (!readonly || discount.type !== 'ABSOLUTE') return discount;
  // 25 off a sum of 200 is shown as 12.5 percent; a zero sum gives 0 instead of a division by
  // zero.
  const value = subtotal.eq(0) ? ZERO : discount.value.div(subtotal).times(100).round(6);
  return { type: 'PERCENT', value };
}

/** The discount that counts: a hidden one doesn't. */
export const appliedDiscount = (discount: Discount, { showDiscount }: PricingAvailability): Discount =>
  showDiscount && !discount.value.eq(0) ? discount : ZeroDiscount;

/**
 * Zero and the exact maximum both pass. The price is multiplied by 100 because the ceiling is in
 * kopecks.
 */
export const isPriceValid = (price: Decimal): boolean => price.gte(0) && price.times(100).lte(MAX_PRICE_IN_KOPECKS);

export const isDiscountAmountValid = ({ discount, subtotal }: PositionAmounts): boolean =>
  discount.gte(0) && discount.lte(subtotal);

/** A discount that was there before is not refused for being above the cashier's limit. */
export function isDiscountWithinLimit(
  initial: Discount,
  position: Priced,
  maxDiscountPercent: number,
  amounts: PositionAmounts,
): boolean {
  if (!isDiscountChanged(initial, position, amounts)) return true;
  const { type, value } = position.discount;
  if (type === 'PERCENT') return value.lte(maxDiscountPercent);
  // Multiplied out, so there is no quotient to round and no zero to divide by: 30 off 200 under a
  // limit of 15 gives 3000 ≤ 3000 and passes.
  return amounts.discount.times(100).lte(amounts.subtotal.times(maxDiscountPercent));
}

/**
 * An absolute value of 1250 kopecks becomes 12.5, a percent stays as it is, and a type that is
 * neither gives no discount.
 */
export function discountFromField({ type, value }: FieldDiscount): Discount {
  if (type === 'ABSOLUTE') return { type, value: new Decimal(value).div(100).round(2) };
  return type === 'PERCENT' ? { type, value: new Decimal(value) } : ZeroDiscount;
}
