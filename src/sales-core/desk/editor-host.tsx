import type { ReactElement } from 'react';
import { showAlert } from '#page/bridge/kit.ts';
import { isFeatureFlagEnabled } from '#page/bridge/maintenance.ts';
import { isNotService, Quantity, sameDiscount, withFields } from '#page/bridge/receipt.ts';
import { isReceiptEditorAcceptable, openReceiptEditor } from '#page/bridge/sale-screens.ts';
import type { Counter } from '#receipt/counters.ts';
import type { DiscountExceedsSubAmount } from '#receipt/exceptions.ts';
import type { OfflinePosition, OnlinePosition, ReceiptPosition } from '#receipt/positions.ts';
import type { ReceiptEditorContext, ReceiptEditorPosition } from '#screens/sale/receipt-editor/session/plugin.ts';
import type { ReceiptEditorSession } from '#screens/sale/receipt-editor/session/session.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { explain, tellCashier } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { findByCode } from './goods-source.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';

const ONE = new Decimal(1);

type Editable = OfflinePosition | OnlinePosition;

/** The window over the sale page. */
export type OpenWindow =
  /** The editor; what needs no input is saved unseen. */
  | { kind: 'editor'; id: string; view: ReactElement<{ session: ReceiptEditorSession }> }
  /** Asks for what a chosen product can't be sold without. */
  | { kind: 'weight' | 'mark'; id: string; item: Item; mark?: string }
  /** A position that the editor doesn't take. */
  | { kind: 'position'; id: string; positionId: string };

export type EditorHost = ReturnType<typeof createEditorHost>;

/** Brings products into the receipt and opens its positions, with whatever has to be asked. */
export function createEditorHost(ac: SaleContext, receipt: ReceiptStore) {
  const windows = new DialogStore<{ open?: OpenWindow }>({});
  const show = (open: OpenWindow) => windows.setState({ open });
  /** Another window may have taken the place by now. */
  const close = (id: string) => windows.setState((state) => (state.open?.id === id ? {} : state));

  const tellAnswer = (answer: DiscountExceedsSubAmount | undefined) => {
    if (answer) showAlert({ content: explain(answer) });
  };

  function add(item: Item, counter: Counter, own: { price?: Decimal; discount?: Discount } = {}): Promise<void> {
    const isOwn = own.price !== undefined || own.discount !== undefined;
    return receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      await operations.addPosition(item, counter, undefined, undefined, own.price, own.discount, isOwn);
    });
  }

  const addMark = (item: Item, mark: string): Promise<void> =>
    receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      await operations.addPositionWithMark(item, mark);
    });

  /** Changes the position as it is by now; what was scanned into it meanwhile stays. */
  async function update(positionId: string, change: (row: Editable) => Partial<OfflinePosition>): Promise<void> {
    const answer = await receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      const rows = receipt.getState().positions as readonly Editable[];
      const index = rows.findIndex(({ id }) => id === positionId);
      const row = rows[index];
      if (!row) throw new Error(salePageTxt('editor.position-gone'));
      return operations.updatePosition(index, withFields<Editable>(row, change(row)));
    });
    tellAnswer(answer);
  }

  async function remove(positionId: string): Promise<void> {
    const answer = await receipt.inTurn(async (operations) => {
      await operations.backToEditing();
      const index = receipt.getState().positions.findIndex(({ id }) => id === positionId);
      return index < 0 ? undefined : operations.deletePosition(index);
    });
    tellAnswer(answer);
  }

  function contextOf(item: Item, mode: 'add' | 'edit', position: ReceiptEditorPosition): ReceiptEditorContext {
    const state = receipt.getState();
    const { moneySettings, stockSettings } = ac.remoteSettings;
    return {
      mode,
      operation: state.isDemand ? ('customerOrderId' in state && state.customerOrderId ? 'order' : 'sale') : 'return',
      product: item,
      position,
      settings: {
        // The service has no rule against either.
        allowDeleteReceiptPositions: true,
        allowCustomPrice: true,
        isOnlineReceipt: state.kind !== 'OfflineReceipt',
        fastQuantityInput: ac.localSettings.fastQuantityInput,
        controlShippingStock: state.isDemand && isNotService(item) && (stockSettings?.controlShippingStock ?? false),
        maxDiscountPercent: moneySettings?.discountSettings?.maxPercent,
      },
      stock: item.available(ac, state.stockCorrection()),
      stockQuantity: mode === 'edit' ? position.counter.quantity : undefined,
    };
  }

  function openEditor(
    ctx: ReceiptEditorContext,
    callbacks: { onSubmitted(position: ReceiptEditorPosition): Promise<void>; onDeleted?(): Promise<void> },
  ) {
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
    if (view) show({ kind: 'editor', id, view });
    else showAlert({ content: salePageTxt('editor.not-opened') });
  }

  function openForAdding(item: Item) {
    const { counterparty } = receipt.getState();
    const percent = ac.discountManager.computeItems([item], counterparty?.counterparty).get(item.id);
    const opening: ReceiptEditorPosition = {
      id: appRandomUUID(),
      product: item,
      counter: { quantity: ONE },
      price: item.itemPrice(ac),
      discount: percent?.gt(0) ? { type: 'PERCENT', value: percent } : ZeroDiscount,
    };
    openEditor(contextOf(item, 'add', opening), {
      onSubmitted: ({ counter, price, discount }) =>
        add(item, new Quantity(counter.quantity), {
          price: price.eq(opening.price) ? undefined : price,
          discount: sameDiscount(discount, opening.discount) ? undefined : discount,
        }),
    });
  }

  const isEditorUsed = (ctx: ReceiptEditorContext) =>
    isFeatureFlagEnabled('receiptEditorPluginConstructor') && isReceiptEditorAcceptable(ctx);

  /** What has to be asked before a product can be sold at all. */
  function askFirst(item: Item): 'weight' | 'mark' | undefined {
    if (item.marked && !item.isOnTapBeer && isMarkingEnabled()) return 'mark';
    return hasPackaging(item.imprint.packagingType, PackagingType.Piece) ? undefined : 'weight';
  }

  /** The cashier has chosen a product in the list. */
  function choose(item: Item) {
    const kind = askFirst(item);
    if (kind) show({ kind, id: appRandomUUID(), item });
    else openForAdding(item);
  }

  async function addFound({ item, quantity, mark }: NonNullable<Awaited<ReturnType<typeof findByCode>>>) {
    const isWeighed = !hasPackaging(item.imprint.packagingType, PackagingType.Piece);
    if (mark && isWeighed) return show({ kind: 'weight', id: appRandomUUID(), item, mark });
    if (mark) return addMark(item, mark);
    // The next code must not wait for a window, unless the cashier wants to be asked.
    if (askFirst(item) || ac.localSettings.fastQuantityInput) return choose(item);
    return add(item, new Quantity(quantity));
  }

  /** The next product: what is open is confirmed as it stands, for nobody looks back at it. */
  async function finishOpen() {
    const { open } = windows.state;
    if (open?.kind === 'editor') await open.view.props.session.submit();
    else if (open) close(open.id);
  }

  let lastScan: Promise<unknown> = Promise.resolve();

  async function scan(code: string): Promise<boolean> {
    const { open } = windows.state;
    let found = await findByCode(code);
    if (!found && open?.kind === 'mark' && marksService.validateMarkByType(code, open.item.imprint.markType!)) {
      // A code that the shop doesn't know by itself belongs to the product that waits for one.
      found = { item: open.item, quantity: ONE, mark: code };
    }
    if (!found) return false;
    await finishOpen();
    await addFound(found).catch(tellCashier);
    return true;
  }

  return {
    windows,
    close,
    choose,
    add,
    addMark,
    update,
    remove,

    /** Adds the product of a barcode or marking code; false when the shop doesn't have it. */
    addByCode(code: string): Promise<boolean> {
      // In the order of the scans, however long each takes to be found.
      const isKnown = lastScan.then(() => scan(code));
      lastScan = isKnown.catch(() => {});
      return isKnown;
    },

    /** Settles when what was scanned so far is on its way into the receipt. */
    scansTaken: () => lastScan,

    /** Opens the position at this place of the receipt. */
    edit(index: number) {
      const row: ReceiptPosition | undefined = receipt.getState().positions[index];
      if (!row || !('item' in row)) return;
      const { item, id, price, counter } = row as Editable;
      const discount = row.kind === 'OfflinePosition' ? (row as OfflinePosition).discount : ZeroDiscount;
      const ctx = contextOf(item, 'edit', { id, product: item, counter, price, discount });
      if (counter.kind !== 'Quantity' || !isEditorUsed(ctx)) {
        return show({ kind: 'position', id: appRandomUUID(), positionId: id });
      }
      openEditor(ctx, {
        onSubmitted: (edited) =>
          update(id, (now) => ({
            counter: new Quantity(edited.counter.quantity.plus(now.quantity).minus(counter.quantity)),
            price: edited.price,
            ...(now.kind === 'OfflinePosition' && { discount: edited.discount }),
          })),
        onDeleted: () => remove(id),
      });
    },
  };
}
