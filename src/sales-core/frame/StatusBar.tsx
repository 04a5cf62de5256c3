/*
 * Puts the connection, the synchronisation, the shift, the cashier and the store into one line,
 * each read from its own store so that it follows changes by itself. An expired sign-in takes the
 * place of the connection and synchronisation texts and offers a dialog to sign in again.
 */
import { useState, useSyncExternalStore } from 'react';
import { Relogin } from '#screens/shell/login/index.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import { Button } from '#ui-kit/index.ts';
import { isRunning } from '../journal/shifts.ts';
import { statusStore } from '../session/status.ts';
import type { Workstation } from '../session/workstation.ts';
import { coreTxt } from '../texts/core-txt.ts';
import styles from './StatusBar.module.css';

/**
 * A running synchronisation comes before the outdated notice, so old data isn't complained about
 * while it is being renewed. An empty string leaves the place blank.
 */
function syncText({ isSyncing, progress, isOutdated, isOnline }: typeof statusStore.state): string {
  // Without a connection that is no news.
  if (!isSyncing) return isOutdated && isOnline !== false ? coreTxt('status.outdated') : '';
  return progress ? coreTxt('status.syncing-progress', progress) : coreTxt('status.syncing');
}

/** One quiet line under every page: how the register stands with the service, and who works where. */
export function StatusBar({ workstation }: { workstation: Workstation }) {
  const status = useSelector(statusStore, (state) => state);
  const shift = useSelector(workstation.shiftManager.store, (state) => state.shift);
  const { receipt } = workstation.getDesk();
  // The receipt may be another cashier's than the workstation.
  const { cashier } = useSyncExternalStore(receipt.subscribe, receipt.getState);
  // This flag alone decides whether the sign-in notice stands.
  const isExpired = useAppSelector(localSettingsSlice.selectSlice).authTokenExpired;
  const [isReloginOpen, setReloginOpen] = useState(false);
  // Undefined means that the connection isn't known yet: no text is shown for it, and it doesn't
  // count as offline.
  const isOffline = status.isOnline === false;
  // Outdated data keeps the line marked even while the text tells of a synchronisation or says
  // nothing because the register is offline.
  const needsAttention = isExpired || isOffline || status.isOutdated;
  // Success and giving up both only close the dialog; the notice stays until the expired flag is
  // cleared.
  const closeRelogin = () => setReloginOpen(false);

  return (
    <footer className={styles.bar} data-state={needsAttention ? 'attention' : undefined} data-test="status-bar">
      {isExpired ? (
        <>
          <span role="status">{coreTxt('relogin.text')}</span>
          <Button className={styles.button} view="outlined-notice" onClick={() => setReloginOpen(true)}>
            {coreTxt('relogin.button')}
          </Button>
        </>
      ) : (
        <span role="status" className={styles.connection} data-test="connection">
          {status.isOnline !== undefined && coreTxt(isOffline ? 'status.offline' : 'status.online')}
        </span>
      )}
      <span className={styles.sync}>{!isExpired && syncText(status)}</span>
      <span>{isRunning(shift) ? coreTxt('status.shift', { number: shift.number }) : coreTxt('status.no-shift')}</span>
      <span className={styles.cashier} data-test="cashier">
        {formatCashierName(cashier)}
      </span>
      <span className={styles.store}>{workstation.signIn.store.name}</span>
      {isReloginOpen && <Relogin onReloginSuccess={closeRelogin} onAbort={closeRelogin} />}
    </footer>
  );
}
