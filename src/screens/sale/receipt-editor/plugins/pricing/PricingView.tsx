/*
 * Draws the pricing slot and sends what is typed back as set-price and set-discount events. The
 * amounts are worked out anew in each render from the state's price and discount and the
 * position's quantity. Alongside, it runs the notice that an entered discount was lowered to fit
 * the sum.
 */
import { useEffect, useRef } from 'react';
import { toKopecks } from '#shared/domain/money.ts';
import { MAX_PRICE_IN_KOPECKS, priceInText } from '#shared/format/price.ts';
import { type AlertHandle, showAlert } from '#ui-kit/index.ts';
import type { SlotProps } from '../../session/plugin.ts';
import { receiptEditorTxt } from '../../texts.ts';
import { appliedDiscount, discountForDisplay, positionAmounts, pricingAvailability } from './amounts.ts';
import { PriceDiscountTotal } from './PriceDiscountTotal.tsx';
import type { PricingEvent, PricingState } from './PricingPlugin.ts';

/** In milliseconds: it may outlive the window. */
const SHOWN_FOR = 10_000;

/** Tells of a lowered discount, once; the notice goes when it no longer holds. */
function useCorrectionNotice(correction: PricingState['correction']) {
  const notice = useRef<AlertHandle>(undefined);
  const id = correction?.id;
  // Turned into text here so that the effect compares strings; a Decimal would be compared by
  // identity.
  const delta = correction && priceInText(toKopecks(correction.delta));
  useEffect(() => {
    // The old notice is closed before another opens, so two don't stand together. The effect has
    // no cleanup, as one would close the notice along with the window.
    void notice.current?.close();
    notice.current =
      id === undefined || delta === undefined
        ? undefined
        : showAlert({ duration: SHOWN_FOR, content: receiptEditorTxt('pricing.discount-corrected', { delta }) });
  }, [id, delta]);
}

export function PricingView({ state, dispatch, position, ctx, issues }: SlotProps<PricingState, PricingEvent>) {
  const availability = pricingAvailability(ctx);
  const { price, discount } = state;
  // A hidden discount counts as none here, just as in the plugin's contribute, so the total shown
  // agrees with what goes into the position.
  const { subtotal, total } = positionAmounts({
    ...position,
    price,
    discount: appliedDiscount(discount, availability),
  });
  useCorrectionNotice(state.correction);
  // With this attribute EditorFrame takes Delete pressed in these fields as its own shortcut;
  // without it the key would be left to the field.
  return (
    <div data-receipt-editor-delete-hotkey="">
      <PriceDiscountTotal
        total={toKopecks(total)}
        fullPositionPrice={toKopecks(subtotal)}
        min={0}
        max={MAX_PRICE_IN_KOPECKS}
        price={toKopecks(price)}
        uom={ctx.product.imprint.uom}
        allowCustomPrice={availability.priceEditable}
        showDiscount={availability.showDiscount}
        discountReadonly={availability.discountReadonly}
        discount={discountForDisplay(discount, subtotal, availability.discountReadonly)}
        discountError={issues.map(({ message }) => message).join('. ') || undefined}
        onPriceChange={(value) => dispatch({ type: 'set-price', value })}
        onDiscountChange={(changed) => dispatch({ type: 'set-discount', discount: changed })}
      />
    </div>
  );
}
