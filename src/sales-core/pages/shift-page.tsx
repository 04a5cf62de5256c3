/*
 * Joins the library's shift screen to the managers of the workstation. Shift, figures and drawer
 * come from the shift manager's store, so a change there draws the page again, while the cashier's
 * actions go back to the same manager. The actions that touch the shift or its cash pass through
 * `report`, which logs a failure and shows it as an alert.
 */
import { logger } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { library } from '../library.ts';
import { isRunning } from '../managers/shift-manager.ts';
import type { PageProps } from './page-props.ts';

const { api, components, i18n, utils } = library;

/** Runs an action of the cashier's; what went wrong is told to him. */
async function report(what: string, action: Promise<unknown>) {
  // The caller has started the action already; here its outcome is only awaited. A failure ends
  // here, so the promise given back to the screen resolves either way.
  try {
    await action;
  } catch (failure) {
    logger.error(what, failure);
    const { name, message } = failure as Error;
    // The error's name serves as the key of the text. When the lookup gives back the name itself,
    // there is no text for it and the error's own message is shown.
    const text = i18n.frdriverTxt(name as Parameters<typeof i18n.frdriverTxt>[0]);
    // A name without a text comes back as it is.
    utils.showAlert({ type: 'error', content: text === name ? message : text });
  }
}

export function ShiftPage({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) {
  const { shiftManager, deferredReceiptManager } = workstation;
  // The whole state is selected, so a change to any part of it renders the page again. With no
  // shift at all the screen gets 'closed' without a closing time.
  const { shift, figures, drawer } = useSelector(shiftManager.store, (state) => state);
  return (
    <components.shift.ShiftPage
      state={
        shift && isRunning(shift)
          ? { status: 'open', number: shift.number, openedAt: shift.openedAt }
          : { status: 'closed', closedAt: shift?.closedAt }
      }
      figures={figures}
      drawer={drawer}
      deferredReceipts={{ count: deferredReceiptManager.count(), amount: deferredReceiptManager.sum() }}
      isReconciliationMissing={shift?.isReconciliationMissing ?? false}
      hasAlerts={hasAlerts}
      onOpenShift={(deposit) => report('Смена не открыта', shiftManager.open(deposit))}
      onCloseShift={(payout) => report('Смена не закрыта', shiftManager.close(payout))}
      onMoveCash={(kind, sum, comment) => report('Наличные не проведены', shiftManager.moveCash(kind, sum, comment))}
      onReconcile={() => report('Сверка итогов не выполнена', shiftManager.reconcile())}
      onDismissReconciliation={() => void report('Смена не сохранена', shiftManager.dismissReconciliation())}
      onShowDeferredReceipts={() => openPage('DeferredReceiptPage')}
      onCloseShiftClick={(kind) => void api.analyticsClient.send('close_shift', { kind })}
      showMainMenu={showMainMenu}
      onRunSync={onRunSync}
    />
  );
}
