/*
 * Holds which page is open and puts the menu, tutorial, status line and version block around it.
 * The page changes by the menu's selectPage event, by Escape, by a scan or by the page itself, and
 * each way ends in openPage. Only a choice in the menu also begins a sale on the desk.
 */
import { useEffect, useRef, useState } from 'react';
import { leaveBreadcrumb } from '#maintenance/error-reports/reporter.ts';
import type { PageId } from '#screens/shell/menu/index.ts';
import { exit, selectPage } from '#screens/shell/menu/index.ts';
import { kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { isForWindow } from '#shared/page/focus.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { updateSettings } from '#shared/page/settings/settings.ts';
import { beginSale } from '../desk/begin-return.ts';
import { isRunning } from '../journal/shifts.ts';
import { Later } from '../Later.tsx';
import { startSupportChat } from '../pages/help/support-chat.ts';
import { Page } from '../pages/Page.tsx';
import { synchronise } from '../session/connection.ts';
import type { Workstation } from '../session/workstation.ts';
import { tellCashier } from '../tell-cashier.ts';
import { coreTxt } from '../texts/core-txt.ts';
import styles from './MainFrame.module.css';
import { StatusBar } from './StatusBar.tsx';
import { useScans } from './use-scans.ts';
import { VersionBlock } from './VersionBlock.tsx';

type Props = { workstation: Workstation; onLogout: () => void };

/**
 * Closing the tutorial hides it through the setting. If that can't be saved, the failure is only
 * logged.
 */
const rememberTutorial = () => runInBackground(updateSettings('isTutorialSeen', true), 'Первый урок покажется ещё раз');
/** What would stay behind: another account has a database of its own. */
async function warnBeforeSignOut({ countUnsent, journal, ...managers }: Workstation): Promise<string> {
  // Each check below gives a sentence or something falsy, and the filter drops the latter: with
  // nothing left behind the warning is an empty string.
  const count = await countUnsent();
  // Only the first open sale is named, even where there are several.
  const [unfinished] = await journal.openSales();
  const { shift } = managers.shiftManager.store.state;
  const { length: aside } = managers.deferredReceiptManager.list();
  return [
    unfinished && coreTxt('sign-out.unfinished', { sum: priceInText(kopecks(unfinished.body.document.sum)) }),
    isRunning(shift) && coreTxt('sign-out.shift', { number: shift.number }),
    aside > 0 && coreTxt('sign-out.aside', { count: aside }),
    count > 0 && coreTxt('sign-out.unsent', { count }),
  ]
    .filter(Boolean)
    .join(' ');
}

/** The page that the cashier works on, with the menu over it and the status line under it. */
export function MainFrame({ workstation, onLogout }: Props) {
  const [page, openPage] = useState<PageId>('DemandPage');
  // The menu's listener lives as long as the workstation and would otherwise see the page of the
  // render that set it up.
  const shown = useRef(page);
  shown.current = page;
  const [isMenuOpen, setMenuOpen] = useState(false);
  const hasAlerts = useSelector(workstation.shiftManager.store, (state) => state.isReconciliationMissing);
  const { isTutorialSeen } = useSettings();
  useScans(workstation, page, openPage);
  useEffect(() => leaveBreadcrumb('app.screen', { screen: page }), [page]);
  useEffect(() => {
    // From every page; on the window, where the page's own steps back come first.
    const goBack = (event: KeyboardEvent) => {
      // Escape that was already handled or belongs to a window changes nothing here. It opens the
      // page directly, so beginSale doesn't run.
      if (event.key === 'Escape' && !event.defaultPrevented && !isForWindow(event)) openPage('DemandPage');
    };
    window.addEventListener('keydown', goBack);
    return () => window.removeEventListener('keydown', goBack);
  }, []);

  useEffect(() => {
    const stopSelecting = selectPage.watch((chosen) => {
      // The ref changes only with the next render, so it still holds the page before this choice:
      // DemandPage chosen from HistoryPage gives true, chosen again from DemandPage false.
      const isBack = shown.current !== 'DemandPage';
      openPage(chosen);
      setMenuOpen(false);
      if (chosen === 'DemandPage') beginSale(workstation.getDesk(), isBack).catch(tellCashier);
    });
    const stopExiting = exit.watch(() => setMenuOpen(false));
    // Both listeners go before a new workstation gets its own; a leftover one would begin sales on
    // the old desk too.
    return () => {
      stopSelecting();
      stopExiting();
    };
  }, [workstation]);

  return (
    <div className={styles.frame}>
      <div className={styles.page}>
        <Page
          page={page}
          workstation={workstation}
          hasAlerts={hasAlerts}
          showMainMenu={() => setMenuOpen(true)}
          openPage={openPage}
          onRunSync={(isFast) => synchronise(isFast ? 'fast' : 'manual')}
        />
      </div>
      <StatusBar workstation={workstation} />
      <VersionBlock />
      {!isTutorialSeen && <Later view="Tutorial" onClose={rememberTutorial} />}
      {isMenuOpen && (
        <Later
          view="PagesMenu"
          current={page}
          onStartSupportChat={() => startSupportChat(workstation)}
          onLogout={onLogout}
          getLogoutWarning={() => warnBeforeSignOut(workstation)}
        />
      )}
    </div>
  );
}
