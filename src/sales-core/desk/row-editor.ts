/*
 * Opens the window in which a cashier sets quantity, price and discount, for goods about to be
 * added or for a row already on the receipt. Both paths describe the row and the shop's rules in
 * one context, taken from the receipt as it stands at that moment, and hand it to the editor.
 * Nothing here changes the receipt itself: a submitted answer goes to `add`, `update` or `remove`,
 * which take their turn in the queue and may refuse. Rows the editor can't take get the `position`
 * window instead.
 */
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import { Quantity } from '#receipt/counters.ts';
import { limitOnRow } from '#receipt/discount-limit.ts';
import { sameDiscount } from '#receipt/merge.ts';
import type { OfflinePosition, ReceiptPosition } from '#receipt/positions.ts';
import { orderOf, returnedSaleOf } from '#receipt/receipts.ts';
import { isNotService } from '#receipt/stock-check.ts';
import { isReceiptEditorAcceptable, openReceiptEditor } from '#screens/sale/receipt-editor/index.ts';
import type { ReceiptEditorContext, ReceiptEditorPosition } from '#screens/sale/receipt-editor/session/plugin.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { typeIntoNextWindow } from '#shared/page/keys-ahead.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { explain, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { Newcomer } from './bring-goods.ts';
import type { OpenWindow } from './open-window.ts';
import type { createReceiptEdits } from './receipt-edits.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';
import type { Editable } from './row-price.ts';

type Edits = Pick<ReturnType<typeof createReceiptEdits>, 'add' | 'update' | 'remove'>;

interface Windows {
  show(open: OpenWindow): void;
  close(id: string): void;
}

/** The editor of one row: the window that asks for quantity, price and discount. */
export function createRowEditor(
  ac: SaleContext,
  receipt: Pick<ReceiptStore, 'getState'>,
  { add, update, remove }: Edits,
  { show, close }: Windows,
) {
  // A snapshot: later changes to the receipt don't reach a context already built. A return is
  // named as such before orders are looked at, and it gets neither stock nor stock control.
  function contextOf(item: Item, mode: 'add' | 'edit', position: ReceiptEditorPosition): ReceiptEditorContext {
    const state = receipt.getState();
    const { moneySettings, stockSettings } = ac.remoteSettings;
    const maxPercent = moneySettings?.discountSettings?.maxPercent;
    return {
      mode,
      operation: state.isDemand ? (orderOf(state) ? 'order' : 'sale') : 'return',
      product: item,
      position,
      settings: {
        // The service has no rule against either.
        allowDeleteReceiptPositions: true,
        allowCustomPrice: returnedSaleOf(state) === undefined,
        isOnlineReceipt: state.kind !== 'OfflineReceipt',
        fastQuantityInput: ac.localSettings.fastQuantityInput,
        controlShippingStock: state.isDemand && isNotService(item) && (stockSettings?.controlShippingStock ?? false),
        maxDiscountPercent: maxPercent === undefined ? undefined : limitOnRow(state, maxPercent),
      },
      // What comes back takes nothing from it.
      stock: state.isDemand ? item.available(ac, state.stockCorrection()) : undefined,
      stockQuantity: mode === 'edit' ? position.counter.quantity : undefined,
    };
  }

  // A refused submission rejects with the text from `explain`, so the editor gets words meant for
  // the cashier instead of the raw failure.
  function openEditor(
    ctx: ReceiptEditorContext,
    callbacks: { onSubmitted(position: ReceiptEditorPosition): Promise<void>; onDeleted?(): Promise<void> },
  ) {
    // Made before the editor opens, because `onClosed` must close the same window that `show` puts
    // up below.
    const id = appRandomUUID();
    const view = openReceiptEditor({
      ctx,
      onSubmitted: (position) =>
        callbacks.onSubmitted(position).catch((failure: unknown) => {
          throw new Error(explain(failure));
        }),
      onDeleted: callbacks.onDeleted,
      onClosed: () => close(id),
    });
    // Without a view no window is shown, and the cashier is told so.
    if (!view) return void tellOfReceipt({ content: salePageTxt('editor.not-opened') });
    typeIntoNextWindow();
    show({ kind: 'editor', id, view });
  }

  function openForAdding({ item, quantity, pack }: Newcomer) {
    const { kind, counterparty } = receipt.getState();
    const percents = ac.discountManager.computeItems([item], counterparty?.counterparty);
    // Where the service reckons, it also knows the discount: the editor has none.
    const percent = kind === 'OfflineReceipt' ? percents.get(item.id) : undefined;
    // Kept after opening as the baseline: on submission the answer is compared with it to find
    // what the cashier changed.
    const opening: ReceiptEditorPosition = {
      id: appRandomUUID(),
      product: item,
      counter: { quantity },
      price: item.itemPrice(ac),
      discount: percent?.gt(0) ? { type: 'PERCENT', value: percent } : ZeroDiscount,
    };
    openEditor(
      { ...contextOf(item, 'add', opening), pack },
      {
        // Only what differs from the opening values is passed on. With both left alone, `add` gets
        // no price or discount of its own and adds the goods on the shop's terms; a price marked
        // as paid is passed even when equal.
        onSubmitted: ({ counter, price, isPaidPrice, discount }) =>
          add(item, new Quantity(counter.quantity), {
            price: price.eq(opening.price) && !isPaidPrice ? undefined : price,
            discount: sameDiscount(discount, opening.discount) ? undefined : discount,
          }),
      },
    );
  }

  const isEditorUsed = (ctx: ReceiptEditorContext) =>
    isFeatureFlagEnabled('receiptEditorPluginConstructor') && isReceiptEditorAcceptable(ctx);

  function editRow(positionId: string) {
    const { positions, isDemand } = receipt.getState();
    const row: ReceiptPosition | undefined = positions.find(({ id }) => id === positionId);
    if (!row || !('item' in row)) return;
    const { item, id, price, isPaidPrice, counter } = row as Editable;
    const discount = row.kind === 'OfflinePosition' ? (row as OfflinePosition).discount : ZeroDiscount;
    // Built before the choice of window, since `isEditorUsed` judges this very context.
    const ctx = contextOf(item, 'edit', { id, product: item, counter, price, isPaidPrice, discount });
    // The editor takes nothing out of a return.
    if (!isDemand || item.isOnTapBeer || counter.kind !== 'Quantity' || !isEditorUsed(ctx)) {
      return show({ kind: 'position', id: appRandomUUID(), positionId: id });
    }
    openEditor(ctx, {
      // The row may have changed while the window was open, so the cashier's difference is applied
      // to the quantity of now. Opened at 2, raised to 3 meanwhile and submitted as 5, it becomes
      // 5 + 3 − 2 = 6.
      onSubmitted: (edited) =>
        update(id, (now) => ({
          counter: new Quantity(edited.counter.quantity.plus(now.quantity).minus(counter.quantity)),
          price: edited.price,
          isPaidPrice: edited.isPaidPrice,
          ...(now.kind === 'OfflinePosition' && { discount: edited.discount }),
        })),
      onDeleted: () => remove(id),
    });
  }

  return { openForAdding, editRow };
}
