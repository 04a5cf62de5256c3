import type { ReceiptPosition } from '#receipt/positions.ts';
import { setSelectedPosition } from '#screens/sale/receipt-body/selection.ts';
import type { ReceiptEditorSession } from '#screens/sale/receipt-editor/session/session.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { writeEarly } from '#shared/page/keys-ahead.ts';
import { refusedFieldAround } from '#shared/page/refused-entry.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { AlertHandle } from '#ui-kit/index.ts';
import { tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { piecesInPack } from '../till/returns/kept-by-code.ts';
import { createArrivals } from './arrivals.ts';
import { createBringing, type Newcomer, needsOf } from './bring-goods.ts';
import { type DeskJournal, isSameProduct } from './code-rules.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import { editedCounter } from './edited-counter.ts';
import { type FoundByCode, findByCode, isCodeOf } from './goods-source.ts';
import type { OpenWindow } from './open-window.ts';
import { createReceiptEdits } from './receipt-edits.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';
import { createRowEditor } from './row-editor.ts';
import { createReceiptCodes } from './waiting-codes.ts';

const ONE = new Decimal(1);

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
  const { soldAs, update } = edits;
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

  const { openForAdding, editRow } = createRowEditor(ac, receipt, { ...edits, remove }, { show, close });
  const bring = createBringing(ac, receipt, edits, show, openForAdding);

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
