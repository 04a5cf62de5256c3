/*
 * Draws the quantity field with its label, its stepper and the first objection below it. State and
 * limits are counted in pieces, while the field counts packs if one was scanned, so values are
 * divided by the pack size on their way in and multiplied by it on their way out. The component
 * keeps no quantity itself: it dispatches a change and shows the state that comes back.
 */
import { useState } from 'react';
import { Decimal } from '#shared/domain/decimal.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { NumberInput, Text } from '#ui-kit/index.ts';
import type { ReceiptEditorContext, SlotProps } from '../../session/plugin.ts';
import { receiptEditorTxt } from '../../texts.ts';
import type { QuantityEvent, QuantityState } from './QuantityPlugin.ts';
import { canDecreaseQuantity, isFractionalPieceQuantity, quantityCeiling, quantityFloor } from './rules.ts';

let views = 0;

const ONE = new Decimal(1);

function labelOf({ product, pack }: ReceiptEditorContext) {
  const { uom: unit } = product.imprint;
  if (pack) {
    const quantity = formatQuantity(pack.quantity.toNumber());
    return receiptEditorTxt('quantity.packs', { quantity, unit: unit ?? '' }).trim();
  }
  return unit ? receiptEditorTxt('quantity.label-with-unit', { unit }) : receiptEditorTxt('quantity.label');
}

export function QuantityView({ state, dispatch, ctx, issues }: SlotProps<QuantityState, QuantityEvent>) {
  // The initializer runs on mounting, not on each render, so the label and the input keep sharing
  // one id.
  const [id] = useState(() => `receipt-editor-quantity-${++views}`);
  const label = labelOf(ctx);
  const counted = ctx.pack?.quantity ?? ONE;
  const toInput = (quantity: Decimal) => Number(quantity.div(counted).toFixed(3));
  // In pieces. For packs the field's maximum is rounded down to whole ones: 80 pieces in packs of
  // 24 make 3.333, so 3.
  const most = quantityCeiling(ctx);
  const [issue] = issues;
  return (
    <div data-receipt-editor-delete-hotkey="" style={{ width: 320, margin: '0 auto' }}>
      <Text as="label" htmlFor={id} variant="caption-s" align="center" style={{ display: 'block', marginBottom: 4 }}>
        {label}
      </Text>
      <NumberInput.Quantity
        id={id}
        ariaLabel={label}
        inputSize="large"
        showStepper
        step={1}
        fractional={!ctx.pack && isFractionalPieceQuantity(ctx)}
        autoFocus
        disabled={!canDecreaseQuantity(ctx)}
        min={toInput(quantityFloor(state.quantity, ctx))}
        max={ctx.pack ? Math.floor(toInput(most)) : toInput(most)}
        value={toInput(state.quantity)}
        isError={issue !== undefined}
        dataTestAttr="input-count"
        decrementButtonDataTestAttr="quantity-minus"
        incrementButtonDataTestAttr="quantity-plus"
        onChange={(value) => {
          // A value that isn't a finite number is dropped and the state stays. Fixing three
          // decimals first keeps binary remainders out of the decimal: 0.1 + 0.2 goes in as
          // "0.300".
          if (Number.isFinite(value)) dispatch({ type: 'set-quantity', quantity: counted.times(value.toFixed(3)) });
        }}
      />
      {issue && (
        <Text
          as="p"
          role="alert"
          variant="caption-s"
          align="center"
          color="var(--color-danger-text)"
          style={{ marginTop: 4 }}
        >
          {issue.message}
        </Text>
      )}
    </div>
  );
}
