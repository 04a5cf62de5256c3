import { MarkExistsInDeferredReceiptException } from '#receipt/exceptions.ts';
import type { ReceiptEditorSession } from '#screens/sale/receipt-editor/session/session.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { writeEarly } from '#shared/page/keys-ahead.ts';
import { refusedFieldAround } from '#shared/page/refused-entry.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { type AlertHandle, Button } from '#ui-kit/index.ts';
import { explain, tellCashier, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { createArrivals } from './arrivals.ts';
import { createBringing, type Newcomer } from './bring-goods.ts';
import type { DeskJournal } from './code-rules.ts';
import type { DeferredReceiptManager } from './deferred-receipt-manager.ts';
import { createGoodsByCode } from './goods-by-code.ts';
import type { OpenWindow } from './open-window.ts';
import { createReceiptEdits } from './receipt-edits.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';
import { createRowEditor } from './row-editor.ts';
import { createRowsByCode } from './rows-by-code.ts';
import { createReceiptCodes } from './waiting-codes.ts';
export type EditorHost = ReturnType<typeof createEditorHost>;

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
  aside: Pick<DeferredReceiptManager, 'rowsBy' | 'takerOf'>,
  /** Asks the cashier where he has to think twice. */
  mayRemove: (positionId: string) => Promise<boolean>,
  /** Names the owner of a card as the buyer; false when it is nobody's. */
  takeCard: (code: string) => Promise<boolean>,
) {
  const edits = createReceiptEdits(ac, receipt, journal, aside.rowsBy);
  const { update } = edits;
  const removeWhole = async (positionId: string) => {
    if (await mayRemove(positionId)) await edits.remove(positionId);
  };
  const windows = new DialogStore<{ open?: OpenWindow }>({});
  const show = (open: OpenWindow) => windows.setState({ open });
  /** Saves what stands in the open window. */
  let save: (() => Promise<unknown>) | undefined;

  /** Another window may have taken the place by now. `answered`: what the cashier has said of the product. */
  function close(id: string, answered?: Newcomer) {
    if (windows.state.open?.id === id) {
      windows.setState({});
      // One that was saved unseen has taken nothing of what was typed.
      writeEarly();
    } else if (!answered) return;
    runInBackground(arrivals.goOn(answered && [answered]), 'Ожидающий товар не добавлен');
  }

  const { openForAdding, editRow } = createRowEditor(ac, receipt, { ...edits, remove: removeWhole }, { show, close });
  const bring = createBringing(ac, receipt, edits, show, openForAdding);

  /** Says why goods were refused. A pack that belongs to a receipt put aside is sold on this one at a press. */
  function tellRefused(failure: unknown, found: readonly Newcomer[]) {
    const [{ item, mark = '' } = {} as Partial<Newcomer>] = found;
    const isTakeable = failure instanceof MarkExistsInDeferredReceiptException && aside.takerOf(mark);
    if (!isTakeable) return void tellCashier(failure, item?.name);
    const sellHere = () => {
      void alert.close();
      // Another pack may have been taken out of that receipt since.
      Promise.resolve(aside.takerOf(mark)?.()).then(() => come(found), tellCashier);
    };
    const alert = tellOfReceipt({
      content: `${item?.name}: ${explain(failure)}`,
      about: mark,
      actionButton: (
        <Button view="secondary" size="small" onClick={sellHere}>
          {salePageTxt('code.take-from-aside')}
        </Button>
      ),
    });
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
        tellRefused(failure, found);
        return 'refused';
      });
    },
    onWaiting(found) {
      const notice = tellOfReceipt({
        type: 'info',
        // It lies over the buttons of the wider windows.
        duration: covers > 0 ? 5000 : Infinity,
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
  /** While the receipt turns, its rows get their codes back one by one. */
  let turning: Promise<void> | undefined;

  return {
    ...edits,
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
    choose: (item: Item) =>
      come([{ item, quantity: new Decimal(1), isChosen: true, code: item.imprint.barcodes?.[0] }]),

    /** The open window tells how to save what stands in it; answers how to take that back. */
    onNext(saveWindow: () => Promise<unknown>) {
      save = saveWindow;
      return () => {
        if (save === saveWindow) save = undefined;
      };
    },

    ...createGoodsByCode(receipt, edits, { windows, close, come: arrivals.come }, takeCard),

    /** Settles when what was scanned so far is on its way into the receipt. */
    scansTaken: arrivals.settled,
    isTakingScans: arrivals.isComing,

    ...createRowsByCode(receipt, { update, remove: removeWhole }, show),
    editRow,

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
