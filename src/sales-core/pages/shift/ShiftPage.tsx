/*
 * Connects the shift screen to the shift manager, the deferred receipts and the journal of the
 * workstation. On opening it has the drawer counted, looks for an old shift and reloads the
 * deferred receipts; afterwards the manager's store and the `changed` signal keep the view
 * current. Failures of the cashier's actions are told through `tryForCashier` or `tellCashier`.
 * Expenses have a form of their own, mounted beside the screen.
 */
import { useEffect, useReducer, useState } from 'react';
import { flushSync } from 'react-dom';
import { analyticsClient } from '#api/page/clients.ts';
import { ShiftPage as ShiftView } from '#screens/shell/shift/index.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { isRunning } from '../../journal/shifts.ts';
import { tellCashier, tryForCashier } from '../../tell-cashier.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import { takesMoneyAlone } from '../../till/place.ts';
import { closeShift, tellOfPayout } from '../../till/shift/close-shift.ts';
import type { PageProps } from '../page-props.ts';
import { Expense } from './Expense.tsx';

export function ShiftPage({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const { shiftManager, deferredReceiptManager, journal } = workstation;
  // The dialogs begin with what lies in the drawer.
  useEffect(() => {
    // Runs in the background: a register that doesn't answer must not keep the page from showing.
    runInBackground(shiftManager.countDrawer(), 'ККТ не сказала, сколько денег в ящике');
    shiftManager.findOld();
  }, [shiftManager]);

  // The deferred receipts are read by a plain call while rendering, which React can't observe.
  // Raising this counter is what makes it read them again.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const { reload, changed } = deferredReceiptManager;
  useEffect(() => {
    // `flushSync` renders before the signal's call returns, so no later step sees the old
    // receipts. The function that `watch` returns ends the watching on unmount.
    runInBackground(reload(), 'Отложенные чеки не прочитаны');
    // The next window tells what goes with the shift.
    return changed.watch(() => flushSync(redraw));
  }, [reload, changed]);

  // Closing a shift may lead the cashier to the receipt page, so `closeShift` gets that way along
  // with the workstation.
  const closing = { ...workstation, showReceipt: () => openPage('DemandPage') };
  const [isExpenseOpen, setExpenseOpen] = useState(false);
  const { shift, figures, drawer, cashOfOthers, isReconciliationMissing, isOld } = useSelector(
    shiftManager.store,
    (state) => state,
  );
  // Before the payout is asked for, the deferred receipts are reloaded, and a failed reload fails
  // the closing. A cash move counts as done when it succeeded or when the journal still holds an
  // open one: after a failure with one open move, 1 > 0 answers true. The expense form is
  // unmounted on closing, so each opening starts afresh.
  return (
    <>
      <ShiftView
        state={
          isRunning(shift)
            ? { status: 'open', number: shift.number, openedAt: shift.openedAt }
            : { status: 'closed', closedAt: shift?.closedAt, drawer: shift?.drawer }
        }
        figures={figures}
        drawer={drawer}
        cashOfOthers={cashOfOthers}
        takesDebts={takesMoneyAlone(workstation.context)}
        deferredReceipts={deferredReceiptManager.ending()}
        isReconciliationMissing={isReconciliationMissing}
        warning={isOld ? coreTxt('shift.old-notice') : undefined}
        payoutNotice={tellOfPayout(shiftManager)}
        hasAlerts={hasAlerts}
        onOpenShift={(deposit) => tryForCashier(() => shiftManager.open(deposit))}
        onCloseShift={(askPayout) =>
          tryForCashier(() => closeShift(closing, (news) => reload().then(() => askPayout(news))))
        }
        onMoveCash={async (kind, sum, comment) =>
          (await tryForCashier(() => shiftManager.moveCash(kind, sum, comment))) ||
          // Whoever entered it once more would move it twice.
          (await journal.openCashMoves()).length > 0
        }
        onExpense={() => setExpenseOpen(true)}
        onReconcile={async () => {
          // The page stays free: a silent terminal takes minutes.
          void shiftManager.reconcile().catch(tellCashier);
        }}
        onDismissReconciliation={() => void shiftManager.dismissReconciliation().catch(tellCashier)}
        onShowDeferredReceipts={() => openPage('DeferredReceiptPage')}
        onCloseShiftClick={(kind) => void analyticsClient.send('close_shift', { kind })}
        showMainMenu={showMainMenu}
        onRunSync={onRunSync}
      />
      {isExpenseOpen && <Expense workstation={workstation} onClose={() => setExpenseOpen(false)} />}
    </>
  );
}
