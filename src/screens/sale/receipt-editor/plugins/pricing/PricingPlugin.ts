/*
 * Keeps the unit price and the discount of a position while it is edited. Events go through
 * reduce, which stores what was typed; beforeContribute fits the entered discount to the sum,
 * contribute hands over the price and the discount, and validate judges the resulting position.
 * Reduce does not touch the fitted discount, so a typed one counts only after beforeContribute has
 * run.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { formatPercent } from '#shared/format/number.ts';
import type { ReceiptEditorContext, ReceiptEditorPlugin, ReceiptEditorPosition } from '../../session/plugin.ts';
import { receiptEditorTxt } from '../../texts.ts';
import {
  appliedDiscount,
  discountFromField,
  type FieldDiscount,
  isDiscountAmountValid,
  isDiscountWithinLimit,
  isPaid,
  isPriceValid,
  limitDiscount,
  matchesPricing,
  positionAmounts,
  pricingAvailability,
} from './amounts.ts';
import { PricingView } from './PricingView.tsx';

export type PricingState = {
  readonly isReturn: boolean;
  readonly price: Decimal;
  /** Typed in a return. */
  readonly isPaidPrice?: boolean;
  /** As the cashier entered it: a smaller sum lowers it only for as long as it is smaller. */
  readonly entered: Discount;
  /**
   * The entered one held down to the present sum; contribute works from this.
   */
  readonly discount: Discount;
  /** The last lowering; a new one has a new id. */
  readonly correction?: { readonly id: number; readonly delta: Decimal };
};
export type PricingEvent =
  | { readonly type: 'set-price'; readonly value: number }
  | { readonly type: 'set-discount'; readonly discount: FieldDiscount };

/**
 * Shared by all instances of the plugin, so sessions on the same page don't repeat an id.
 */
let corrections = 0;

/**
 * Decimals are objects: === would tell two equal values apart.
 */
const isSame = (one: Discount, other: Discount) => one.type === other.type && one.value.eq(other.value);

/** What a unit costs, and what is taken off. */
export class PricingPlugin implements ReceiptEditorPlugin<PricingState, PricingEvent> {
  readonly id = 'pricing';
  readonly makesSessionAcceptable = false;

  matches(ctx: ReceiptEditorContext) {
    return matchesPricing(ctx);
  }

  createInitialState({ operation, position: { price, isPaidPrice, discount } }: ReceiptEditorContext): PricingState {
    return { isReturn: operation === 'return', price, isPaidPrice, entered: discount, discount };
  }

  reduce(state: PricingState, event: PricingEvent): PricingState {
    switch (event.type) {
      case 'set-price': {
        // The field gives kopecks and the state holds currency units: 12345 becomes 123.45. Below,
        // isPaid compares with the price before this event, so the same price sent again leaves
        // the entered discount alone.
        const price = new Decimal(event.value).div(100);
        // Once true it stays true, even if the first price is typed back.
        const isPaidPrice = state.isPaidPrice || isPaid(price, state);
        return { ...state, price, isPaidPrice, entered: isPaid(price, state) ? ZeroDiscount : state.entered };
      }
      case 'set-discount':
        return { ...state, entered: discountFromField(event.discount) };
    }
  }

  slots() {
    return [{ id: 'pricing.main', order: 40, View: PricingView }];
  }

  /** The quantity decides whether the cashier is asked. */
  needsInput() {
    return false;
  }

  /**
   * Starts from the entered discount each time, not from the last lowered one. With 50 entered, a
   * sum of 30 gives a discount of 30; when the sum grows to 80, the full 50 is back and the
   * correction is gone.
   */
  beforeContribute(_: ReceiptEditorContext, state: PricingState, position: ReceiptEditorPosition): PricingState {
    const { subtotal } = positionAmounts({ ...position, price: state.price });
    const { discount, delta } = limitDiscount(state.entered, subtotal);
    // An emptied quantity field is only on its way to the next number.
    const isLowered = delta.gt(0) && !subtotal.eq(0);
    // An unchanged delta keeps the old correction with its id, so the view doesn't repeat its
    // notice at every recalculation.
    const isKnown = state.correction?.delta.eq(delta);
    const correction = isLowered ? (isKnown ? state.correction : { id: ++corrections, delta }) : undefined;
    return { ...state, discount, correction };
  }

  contribute(ctx: ReceiptEditorContext, { price, isPaidPrice, discount }: PricingState) {
    return { price, isPaidPrice, discount: appliedDiscount(discount, pricingAvailability(ctx)) };
  }

  validate(ctx: ReceiptEditorContext, { entered }: PricingState, position: ReceiptEditorPosition) {
    const { maxDiscountPercent: max } = ctx.settings;
    const initial = ctx.position.discount;
    const amounts = positionAmounts(position);
    // The limit is tested for a nonzero discount that was entered anew. It is the entered value
    // that is compared, so a discount lowered only to fit the sum doesn't count as the cashier's
    // change.
    const isLimited = max !== undefined && !position.discount.value.eq(0) && !isSame(entered, initial);

    const messages: string[] = [];
    if (!isPriceValid(position.price)) messages.push(receiptEditorTxt('pricing.price-invalid'));
    // A discount above the sum gets this message alone, without the one about the limit; a wrong
    // price can still add its own.
    if (!isDiscountAmountValid(amounts)) messages.push(receiptEditorTxt('pricing.discount-exceeds-sum'));
    else if (isLimited && !isDiscountWithinLimit(initial, position, max, amounts)) {
      messages.push(receiptEditorTxt('pricing.discount-exceeds-limit', { max: formatPercent(max) }));
    }
    return messages.map((message) => ({ pluginId: this.id, message }));
  }
}
