import type { ReactElement } from 'react';
import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import { Quantity } from '#receipt/counters.ts';
import { sameDiscount } from '#receipt/merge.ts';
import type { OfflinePosition, ReceiptPosition } from '#receipt/positions.ts';
import { orderOf, returnedSaleOf } from '#receipt/receipts.ts';
import { isNotService } from '#receipt/stock-check.ts';
import { setSelectedPosition } from '#screens/sale/receipt-body/selection.ts';
import { isReceiptEditorAcceptable, openReceiptEditor } from '#screens/sale/receipt-editor/index.ts';
import type { ReceiptEditorContext, ReceiptEditorPosition } from '#screens/sale/receipt-editor/session/plugin.ts';
import type { ReceiptEditorSession } from '#screens/sale/receipt-editor/session/session.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { type Item, LocalItem } from '#shared/domain/goods/items.ts';
import { hasPackaging, isOnTapBeer, MarkType, PackagingType } from '#shared/domain/goods.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { fromKilograms } from '#shared/domain/weight.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import { typeIntoNextWindow, writeEarly } from '#shared/page/keys-ahead.ts';
import { refusedFieldAround } from '#shared/page/refused-entry.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { AlertHandle } from '#ui-kit/index.ts';
import { askSum } from '../ask-cashier.ts';
import { explain, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { piecesInPack } from '../till/returns/kept-by-code.ts';
import { type Arrival, createArrivals } from './arrivals.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import { editedCounter } from './edited-counter.ts';
import { type FoundByCode, findByCode, isCodeOf } from './goods-source.ts';
import { createReceiptEdits, type DeskJournal, type Editable, isSameProduct } from './receipt-edits.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';
import { createReceiptCodes } from './waiting-codes.ts';

const ONE = new Decimal(1);

/** What a product can't be sold without. */
type Needs = { readonly marks: boolean; readonly weight: boolean };
/** A product on its way into the receipt; `isChosen`: the cashier has taken it from the list. `code` finds it again. */
type Newcomer = FoundByCode & { isChosen?: boolean; code?: string };

/** The window over the sale page. */
export type OpenWindow =
  /** The editor; what needs no input is saved unseen. */
  | { kind: 'editor'; id: string; view: ReactElement<{ session: ReceiptEditorSession }> }
  /** Asks for what a product can't be sold without; `mark` is the code that was scanned, `pack` the one whose barcode it was. */
  | { kind: 'add'; id: string; item: Item; needs: Needs; mark?: string; pack?: Pack }
  /** Asks for the keg of beer on tap, and how much of it; `mark` is the code of a keg that was scanned. */
  | { kind: 'dispensing'; id: string; item: Item; mark?: string }
  /** Several goods have one code. */
  | { kind: 'choice'; id: string; found: readonly FoundByCode[] }
  /** A position that the editor doesn't take; `mark` is the one of its codes that is meant. */
  | { kind: 'position'; id: string; positionId: string; mark?: string };

export type EditorHost = ReturnType<typeof createEditorHost>;

const hasCode =
  (mark: string) =>
  ({ counter }: Pick<ReceiptPosition, 'counter'>) =>
    counter.marks.some(({ value }) => value === mark);

/** Settles when nothing is being saved. */
function atRest({ getState, subscribe }: ReceiptEditorSession): Promise<void> {
  return new Promise((resolve) => {
    const stop = subscribe(look);
    function look() {
      if (getState().submitting) return;
      stop();
      resolve();
    }
    look();
  });
}

/** Brings products into the receipt and opens its positions, with whatever has to be asked. */
export function createEditorHost(
  ac: SaleContext,
  receipt: ReceiptStore,
  journal: DeskJournal,
  rowsAside: DeferredReceiptManager['rowsBy'],
  /** Asks the cashier where he has to think twice. */
  mayRemove: (positionId: string) => Promise<boolean>,
  /** Names the owner of a card as the buyer; false when it is nobody's. */
  takeCard: (code: string) => Promise<boolean>,
) {
  const edits = createReceiptEdits(ac, receipt, journal, rowsAside);
  const { soldAs, add, addMark, addMarks, refuseMark, update } = edits;
  const remove = async (positionId: string) => {
    if (await mayRemove(positionId)) await edits.remove(positionId);
  };
  const windows = new DialogStore<{ open?: OpenWindow }>({});
  const show = (open: OpenWindow) => windows.setState({ open });
  /** Saves what stands in the open window. */
  let save: (() => Promise<unknown>) | undefined;

  /** Another window may have taken the place by now. */
  function close(id: string) {
    if (windows.state.open?.id !== id) return;
    windows.setState({});
    // One that was saved unseen has taken nothing of what was typed.
    writeEarly();
    runInBackground(arrivals.goOn(), 'Ожидающий товар не добавлен');
  }

  /** Other windows over the sale page. */
  let covers = 0;
  /** Of the products that wait for a window. */
  const notices = new WeakMap<readonly Newcomer[], AlertHandle>();
  const keepCodes = createReceiptCodes();
  const arrivals = createArrivals<readonly Newcomer[]>({
    isOpen: () => windows.state.open !== undefined || covers > 0,
    async takeOver() {
      if (covers > 0) return false;
      const { open } = windows.state;
      if (!open) return true;
      // Another number than the typed one would go into the receipt.
      if (refusedFieldAround()) return false;
      if (open.kind === 'editor') {
        const { session } = open.view.props;
        await atRest(session);
        if (session.isClosed() || (await session.submit())) close(open.id);
      } else await save?.();
      return windows.state.open?.id !== open.id;
    },
    bring(found) {
      void notices.get(found)?.close();
      return bring(found).catch((failure: unknown) => {
        tellCashier(failure, found[0]?.item.name);
        return 'refused';
      });
    },
    onWaiting(found) {
      const notice = tellOfReceipt({
        type: 'info',
        // It lies over the buttons of the wider windows.
        duration: covers > 0 ? 5000 : undefined,
        content: salePageTxt('code.waits', { name: found[0]?.item.name }),
      });
      notices.set(found, notice);
    },
    keep: (products) => keepCodes(products.flatMap(([first]) => first?.code ?? [])),
  });

  function contextOf(item: Item, mode: 'add' | 'edit', position: ReceiptEditorPosition): ReceiptEditorContext {
    const state = receipt.getState();
    const { moneySettings, stockSettings } = ac.remoteSettings;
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
        maxDiscountPercent: moneySettings?.discountSettings?.maxPercent,
      },
      // What comes back takes nothing from it.
      stock: state.isDemand ? item.available(ac, state.stockCorrection()) : undefined,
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
    if (!view) return void tellOfReceipt({ content: salePageTxt('editor.not-opened') });
    typeIntoNextWindow();
    show({ kind: 'editor', id, view });
  }

  function openForAdding({ item, quantity, pack }: Newcomer) {
    const { kind, counterparty } = receipt.getState();
    const percents = ac.discountManager.computeItems([item], counterparty?.counterparty);
    // Where the service reckons, it also knows the discount: the editor has none.
    const percent = kind === 'OfflineReceipt' ? percents.get(item.id) : undefined;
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

  function needsOf({ marked, imprint }: Item): Needs {
    return {
      marks: marked && isMarkingEnabled(),
      weight: !hasPackaging(imprint.packagingType, PackagingType.Piece),
    };
  }

  /** What the shop has no price for costs what the cashier says, and so does the next piece; nothing when he doesn't. */
  async function pricedItem({ item, mark }: Newcomer): Promise<Item | undefined> {
    const priceType = ac.remoteSettings.moneySettings?.priceType ?? '';
    const { isDemand, positions } = receipt.getState();
    const isPriced = (one: Item) => one.itemPrice(priceType) !== undefined;
    if (!isDemand || isPriced(item) || !(item instanceof LocalItem)) return item;
    // Tobacco has its price on the pack.
    if (mark && item.isTobacco && marksService.getMrc(mark, MarkType.TOBACCO).gt(0)) return item;
    const known = (positions as readonly Partial<Editable>[]).find((row) => row.item?.id === item.id)?.item;
    const paid = known?.itemPrice(priceType);
    if (paid) return item.priced(priceType, paid);
    const price = await askSum({
      title: salePageTxt('no-price.title', { name: item.name }),
      text: salePageTxt('no-price.text'),
      yes: salePageTxt('no-price.yes'),
      least: kopecks(1),
    });
    return price ? item.priced(priceType, fromKopecks(price)) : undefined;
  }

  /** Puts a product into the receipt, or asks for what it lacks. */
  async function bring(found: readonly Newcomer[]): Promise<Arrival> {
    const [first] = found;
    if (!first) return 'refused';
    if (found.length > 1) {
      show({ kind: 'choice', id: appRandomUUID(), found });
      return 'asked';
    }
    const item = await pricedItem(first);
    if (!item) return 'refused';
    const { quantity, mark, pack, isChosen = false } = first;
    if (item.isOnTapBeer) {
      // Its kegs are read first, and the cashier types how much he pours.
      typeIntoNextWindow();
      show({ kind: 'dispensing', id: appRandomUUID(), item, mark });
      return 'asked';
    }
    const needs = needsOf(item);
    // The next code must not wait for a window, unless the cashier wants to be asked.
    const isAsked = isChosen || ac.localSettings.fastQuantityInput;
    if (mark && !needs.weight) {
      writeEarly();
      await addMark(item, mark);
    } else if (mark) {
      await receipt.inTurn((operations) => refuseMark(operations, item, mark));
      const weight = fromKilograms(marksService.getWeight(mark) ?? 0, item.imprint.uom);
      if (isAsked || !weight?.gt(0)) {
        show({ kind: 'add', id: appRandomUUID(), item, needs, mark });
        return 'asked';
      }
      await addMarks(item, [mark], { quantity: weight });
    } else if (needs.marks || needs.weight) {
      if (!needs.marks) typeIntoNextWindow();
      show({ kind: 'add', id: appRandomUUID(), item, needs, pack });
      return 'asked';
    } else if (isAsked) {
      openForAdding({ ...first, item });
      return 'asked';
    } else {
      // The register may take its time over a receipt's first product: what is typed meanwhile is the next one.
      writeEarly();
      await add(item, new Quantity(quantity));
    }
    return 'added';
  }

  const come = (found: readonly Newcomer[]) =>
    runInBackground(
      arrivals.come(async () => found),
      'Товар не добавлен',
    );
  const addByCode = (code: string, takeOther?: () => Promise<void>) =>
    arrivals.come(async () => {
      const sold = await soldAs(code);
      const found = sold ? [{ item: sold, quantity: ONE, mark: code }] : await findByCode(code);
      if (found.length > 0) return found.map((one) => ({ ...one, code }));
      await takeOther?.();
    });

  /** True when the code was another product's, or a card. */
  async function addOtherByCode(code: string): Promise<boolean> {
    let isCard = false;
    const arrival = await addByCode(code, async () => {
      isCard = await takeCard(code);
    });
    return isCard || arrival !== undefined;
  }

  /** A piece comes back as what it was sold as, whatever was chosen: a window that holds no other code gives way. */
  async function addSold(sold: Item, code: string, entered: readonly string[]): Promise<true> {
    const { open } = windows.state;
    if (open?.kind === 'add' && entered.every((one) => one === code)) close(open.id);
    if ((await addByCode(code)) === 'added') {
      tellOfReceipt({ type: 'info', duration: 5000, content: salePageTxt('code.sold-as', { name: sold.name }) });
    }
    return true;
  }

  /** Leads the keys to a row of the receipt. */
  function showRow(rowId: string) {
    const { positions } = receipt.getState();
    const index = positions.findIndex(({ id }) => id === rowId);
    // The newest row stands on top.
    if (index >= 0) setSelectedPosition(positions.length - 1 - index);
  }

  /** Shows which pack of the receipt has this code: the only one of its row, or the one among several. A keg can be changed. */
  function showCode(mark: string) {
    const row = receipt.getState().positions.find(hasCode(mark));
    if (!row) return;
    const { markType, packagingType } = row.assortment;
    if (row.counter.marks.length > 1 || isOnTapBeer(markType, packagingType))
      show({ kind: 'position', id: appRandomUUID(), positionId: row.id, mark });
    else showRow(row.id);
  }

  /** While the receipt turns, its rows get their codes back one by one. */
  let turning: Promise<void> | undefined;

  function editRow(positionId: string) {
    const { positions, isDemand } = receipt.getState();
    const row: ReceiptPosition | undefined = positions.find(({ id }) => id === positionId);
    if (!row || !('item' in row)) return;
    const { item, id, price, isPaidPrice, counter } = row as Editable;
    const discount = row.kind === 'OfflinePosition' ? (row as OfflinePosition).discount : ZeroDiscount;
    const ctx = contextOf(item, 'edit', { id, product: item, counter, price, isPaidPrice, discount });
    // The editor takes nothing out of a return.
    if (!isDemand || item.isOnTapBeer || counter.kind !== 'Quantity' || !isEditorUsed(ctx)) {
      return show({ kind: 'position', id: appRandomUUID(), positionId: id });
    }
    openEditor(ctx, {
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

  return {
    ...edits,
    remove,
    windows,
    close,

    async turn(isDemand: boolean): Promise<void> {
      turning = edits.turn(isDemand);
      await turning.finally(() => {
        turning = undefined;
      });
    },

    /** Products wait while another window is open, until the answered function is called. */
    cover(): () => void {
      covers += 1;
      let isOpen = true;
      return () => {
        if (!isOpen) return;
        isOpen = false;
        covers -= 1;
        runInBackground(arrivals.goOn(), 'Ожидающий товар не добавлен');
      };
    },

    /** The cashier has chosen a product in the list. */
    choose: (item: Item) => come([{ item, quantity: ONE, isChosen: true, code: item.imprint.barcodes?.[0] }]),

    /** The cashier has said which of several goods a code stands for. */
    settle(id: string, chosen: FoundByCode) {
      close(id);
      come([chosen]);
    },

    /** The open window tells how to save what stands in it; answers how to take that back. */
    onNext(saveWindow: () => Promise<unknown>) {
      save = saveWindow;
      return () => {
        if (save === saveWindow) save = undefined;
      };
    },

    /**
     * Adds the product of a barcode or marking code, in the order of the scans; nothing when the shop doesn't have it, and
     * `takeOther` looks what else the code is.
     */
    addByCode,

    /**
     * A scan into the window that asks for a product's codes; true when it was another product's, the next piece, or a card.
     * `isPart`: the window holds a part of a pack.
     */
    addOther(item: Item, code: string, entered: readonly string[], isPart = false): false | Promise<boolean> {
      const isOfList = isCodeOf(item, code);
      const isNext = entered.length > 0 && !entered.includes(code);
      // Pieces and whole packs are counted and priced apart.
      const isOtherPack = findScannedPack(item.imprint, [code]) !== findScannedPack(item.imprint, entered);
      const isNextPiece = isNext && (needsOf(item).weight || isPart || isOtherPack);
      const addUnlessOwn = (isOwn: boolean) => (isOwn && !isNextPiece ? false : addOtherByCode(code));
      // At once: the Enter that follows may close the window.
      if (receipt.getState().isDemand) {
        if (!isOfList || !isNext || isNextPiece || !piecesInPack(item)) return addUnlessOwn(isOfList);
        return edits.holdsOpened(item, [...entered, code]).then((isApart) => isApart && addOtherByCode(code));
      }
      return soldAs(code).then((sold) =>
        sold && !isSameProduct(sold, item)
          ? addSold(sold, code, entered)
          : addUnlessOwn(isOfList || sold !== undefined),
      );
    },

    /** Settles when what was scanned so far is on its way into the receipt. */
    scansTaken: arrivals.settled,
    isTakingScans: arrivals.isComing,

    showRow,
    showCode,

    /** Takes the pack with this code out of the receipt. */
    async takeOut(mark: string) {
      const { id, counter } = receipt.getState().positions.find(hasCode(mark)) ?? {};
      if (!id || !counter) return;
      const opened = counter.marks.map(({ value }) => value);
      if (counter.kind === 'Marks' && counter.quantity.gt(1)) {
        const codes = opened.filter((value) => value !== mark);
        await update(id, (now) => ({ counter: editedCounter(now.counter, { opened, codes }) }));
      } else if (opened.length > 1) {
        // Only the cashier knows how much of the weight is this piece's.
        showCode(mark);
      } else await remove(id);
    },

    /** Opens the position at this place of the receipt. */
    edit(index: number) {
      const row = receipt.getState().positions[index];
      if (!row) return;
      const open = () => editRow(row.id);
      if (turning) void turning.then(open, open);
      else open();
    },
  };
}
