import { useEffect, useState } from 'react';
import { analyticsClient } from '#api/page/clients.ts';
import { $stage, closePayment } from '#payments/model/payment.ts';
import { ShiftPage as ShiftView } from '#screens/shell/shift/index.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { askCashier } from '../../ask-cashier.ts';
import { isRunning } from '../../journal/shifts.ts';
import { tellCashier, tryForCashier } from '../../tell-cashier.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import { refuseWhilePaying } from '../../till/refuse-while-paying.ts';
import type { PageProps } from '../page-props.ts';
import { Expense } from './Expense.tsx';

export function ShiftPage({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const { shiftManager, deferredReceiptManager, journal } = workstation;
  // The dialogs begin with what lies in the drawer.
  useEffect(() => runInBackground(shiftManager.countDrawer(), 'ККТ не сказала, сколько денег в ящике'), [shiftManager]);

  /** The keys that close the shift take a customer's money on the sale page. */
  async function isMeant(): Promise<boolean> {
    const { receipt } = workstation.getDesk();
    const count = receipt.getState().positions.length;
    if (count === 0 || receipt.isHeld()) return true;
    const isGoingBack = await askCashier({
      title: coreTxt('shift.unpaid'),
      text: coreTxt('shift.unpaid-text', { count }),
      yes: coreTxt('shift.to-receipt'),
      no: coreTxt('shift.close-unpaid'),
      isHarmless: true,
    });
    if (isGoingBack) openPage('DemandPage');
    return isGoingBack === false;
  }

  async function closeShift(payout: Kopecks) {
    refuseWhilePaying();
    if (!(await isMeant())) return;
    // What an earlier sale has left open still belongs to this shift.
    await workstation.recover();
    await workstation.getDesk().checkout.finishBeforeClose();
    // A sum that was only named is paid in the next shift, which the payment opens.
    if ($stage.getState().kind === 'choosing') closePayment();
    await shiftManager.close(payout);
  }
  const [isExpenseOpen, setExpenseOpen] = useState(false);
  const { shift, figures, drawer, cashOfOthers, isReconciliationMissing } = useSelector(
    shiftManager.store,
    (state) => state,
  );
  return (
    <>
      <ShiftView
        state={
          isRunning(shift)
            ? { status: 'open', number: shift.number, openedAt: shift.openedAt }
            : { status: 'closed', closedAt: shift?.closedAt }
        }
        figures={figures}
        drawer={drawer}
        cashOfOthers={cashOfOthers}
        deferredReceipts={{ count: deferredReceiptManager.count(), amount: deferredReceiptManager.sum() }}
        isReconciliationMissing={isReconciliationMissing}
        hasAlerts={hasAlerts}
        onOpenShift={(deposit) => tryForCashier(() => shiftManager.open(deposit))}
        onCloseShift={(payout) => tryForCashier(() => closeShift(payout))}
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
