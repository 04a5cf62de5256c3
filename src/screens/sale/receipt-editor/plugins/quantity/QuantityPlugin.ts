/*
 * Lets the cashier set how many pieces a receipt position holds. An event from the view goes
 * through the reducer, which clamps the request with the shared rules, and the contribution then
 * puts the result in place of the position's counted quantity. The quantity the position opens
 * with is taken over unclamped, so validation checks the ceiling again before saving.
 */
import type { Decimal } from '#shared/domain/decimal.ts';
import { formatQuantity } from '#shared/format/number.ts';
import type {
  PluginIssue,
  ReceiptEditorContext,
  ReceiptEditorPlugin,
  ReceiptEditorPosition,
} from '../../session/plugin.ts';
import { receiptEditorTxt } from '../../texts.ts';
import { QuantityView } from './QuantityView.tsx';
import { isPieceQuantityProduct, nextQuantity, quantityCeiling } from './rules.ts';

export const QUANTITY_SLOT_ID = 'quantity.main';
export const QUANTITY_SLOT_ORDER = 30;

export type QuantityState = { readonly quantity: Decimal };
export type QuantityEvent = { readonly type: 'set-quantity'; readonly quantity: Decimal };

/** How many pieces: within the stock and the limit of one position. */
export class QuantityPlugin implements ReceiptEditorPlugin<QuantityState, QuantityEvent> {
  readonly id = 'quantity';
  readonly makesSessionAcceptable = true;

  matches(ctx: ReceiptEditorContext) {
    return isPieceQuantityProduct(ctx);
  }

  createInitialState({ position }: ReceiptEditorContext): QuantityState {
    return { quantity: position.counter.quantity };
  }

  reduce(state: QuantityState, event: QuantityEvent, ctx: ReceiptEditorContext): QuantityState {
    const quantity = nextQuantity(state.quantity, event.quantity, ctx);
    // A request that clamps back to the held quantity keeps the same state object: with 7 held and
    // a ceiling of 7, asking for 8 changes nothing.
    return quantity.eq(state.quantity) ? state : { quantity };
  }

  slots() {
    return [{ id: QUANTITY_SLOT_ID, order: QUANTITY_SLOT_ORDER, View: QuantityView }];
  }

  needsInput({ mode, settings }: ReceiptEditorContext) {
    return mode === 'edit' || settings.fastQuantityInput;
  }

  contribute(_: ReceiptEditorContext, { quantity }: QuantityState, { counter }: ReceiptEditorPosition) {
    return { counter: { ...counter, quantity } };
  }

  validate(ctx: ReceiptEditorContext, { quantity }: QuantityState): PluginIssue[] {
    const ceiling = quantityCeiling(ctx);
    // A zero ceiling comes first, whatever the quantity: the cashier then reads that 0 is the
    // maximum, not a demand for more than zero that can't be met.
    if (ceiling.lte(0) || quantity.gt(ceiling)) {
      const max = formatQuantity(ceiling.toNumber());
      return [{ pluginId: this.id, message: receiptEditorTxt('quantity.exceeds-available', { max }) }];
    }
    if (quantity.lte(0)) {
      return [{ pluginId: this.id, message: receiptEditorTxt('quantity.must-be-greater-than-zero') }];
    }
    return [];
  }
}
