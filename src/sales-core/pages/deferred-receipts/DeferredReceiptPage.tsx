/*
 * Joins the deferred receipts of the manager with the view that lists them. The manager owns the
 * list: this page keeps a copy for drawing, renewed by `show` when the manager reports a change,
 * after a reload and after each action. Only the index of the wanted receipt and the processing
 * flag are its own. Removing, printing and going on with a receipt all pass through `run`, which
 * shows slow work and tells failures.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { tellBrought } from '#payments/model/brought.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import type { DeferredReceiptState } from '#screens/documents/deferred-receipts/index.ts';
import { DeferredReceiptPage as DeferredReceiptView } from '#screens/documents/deferred-receipts/index.ts';
import type { DeferredReceipt } from '../../desk/deferred-receipt-manager.ts';
import { loadPicture } from '../../desk/goods-source.ts';
import { printPreReceipt } from '../../desk/pre-receipt.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { withName } from '../../till/cashier-edge.ts';
import { canPrint } from '../../till/place.ts';
import type { PageProps } from '../page-props.ts';
import { toEntry, toReceiptView } from './to-view.ts';

/** From here on the cashier wants to see that something goes on. */
const LONG = 300;

export function DeferredReceiptPage({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const { deferredReceiptManager: manager, frDriverManager, context } = workstation;
  const desk = workstation.getDesk();
  const [receipts, setReceipts] = useState<readonly DeferredReceipt[]>();
  const [wanted, setSelected] = useState(0);
  const [processing, setProcessing] = useState(false);

  // Reads what the manager has in memory, without waiting; only `load` makes it reload.
  const show = useCallback(() => setReceipts(manager.list()), [manager]);
  useEffect(() => manager.changed.watch(show), [manager, show]);
  const load = useCallback(() => {
    // What is in memory is better than nothing.
    void manager.reload().catch(tellCashier).then(show);
  }, [manager, show]);

  // The neighbour of one that is gone.
  const selectedIndex = Math.min(wanted, (receipts?.length ?? 1) - 1);
  // If the last of three receipts (index 2) is removed, min(2, 1) selects index 1. Before the
  // first load the index is 0 and for an empty list -1, so nothing is selected in either case.
  const selected = receipts?.[selectedIndex];
  const entries = useMemo(() => receipts?.map(toEntry) ?? [], [receipts]);
  const receipt = useMemo(() => selected && toReceiptView(selected), [selected]);

  async function run(action: () => Promise<unknown>) {
    // An action that ends sooner than this never shows the processing state, so quick ones don't
    // flicker.
    const timer = setTimeout(() => setProcessing(true), LONG);
    try {
      await action();
    } catch (failure) {
      tellCashier(failure);
    } finally {
      // Needed after a failure too: a timer left running would fire later and show processing with
      // nothing going on.
      clearTimeout(timer);
      setProcessing(false);
      show();
    }
  }

  /** Tells at once what cash goes back. */
  const remove = (ids: readonly string[]) => run(() => manager.remove(ids).then(desk.checkout.showNotices));

  /** What may have been paid for them, or was taken. */
  async function getWarning(scope: 'one' | 'all'): Promise<string> {
    const texts: string[] = [];
    for (const kept of scope === 'one' ? [selected!] : receipts!) {
      // A check that fails is told to the cashier and yields undefined, which the filter below
      // drops. The other texts of the warning still appear.
      const maybePaid = await desk.checkout
        .warnOfClearing(readReceipt(kept.receipt))
        .catch((failure) => void tellCashier(failure));
      const text = [maybePaid, ...tellBrought(kept)].filter(Boolean).join(' ');
      // A warning about all receipts joins several texts, so each needs the title of its receipt.
      if (text) texts.push(scope === 'one' ? text : withName(kept.title, text));
    }
    return texts.join('\n\n');
  }

  let state: DeferredReceiptState = { status: receipts ? 'empty' : 'loading' };
  // For an empty list `receipt` is undefined, so the status stays `empty`.
  if (receipts && receipt) {
    state = { status: 'ready', receipts: entries, selectedIndex, receipt, processing };
  }
  return (
    <DeferredReceiptView
      state={state}
      hasAlerts={hasAlerts}
      canPrintPreReceipt={context.localSettings.fr !== undefined && canPrint(context)}
      loadImage={loadPicture}
      showMainMenu={showMainMenu}
      onRunSync={onRunSync}
      onLoad={load}
      onSelect={setSelected}
      getWarning={getWarning}
      onRemoveReceipt={() => remove([selected!.id])}
      onRemoveAll={() => remove(receipts!.map(({ id }) => id))}
      onMakeReceipt={() =>
        run(async () => {
          // The sale page opens only after this has succeeded; otherwise `run` tells the failure
          // and the cashier stays here.
          await desk.goOnWith(selected!);
          openPage('DemandPage');
        })
      }
      onPrintPreReceipt={() => run(() => printPreReceipt(readReceipt(selected!.receipt), context, frDriverManager))}
    />
  );
}
