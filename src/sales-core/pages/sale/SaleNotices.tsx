/*
 * Stacks the warning bars above the sale page and publishes the height of the stack as a CSS
 * variable. The bar for an old shift is decided here from the shift manager's store; the others
 * are components that look after themselves. Their buttons lead to the shift page or to the
 * settings.
 */
import { useLayoutEffect, useRef } from 'react';
import { CHZLocalModuleNotification } from '#marking/local-module/page/CHZLocalModuleNotification.tsx';
import { MissingSettingNotification } from '#marking/marks-check/views/MissingSettingNotification.tsx';
import { checkPiot } from '#marking/piot-diagnostic/page/diagnostic.ts';
import { PiotUnavailableNotification } from '#marking/piot-diagnostic/page/PiotUnavailableNotification.tsx';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { TopBarNotification } from '#ui-kit/index.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import type { PageProps } from '../page-props.ts';
import { openSettings } from '../settings/open-settings.ts';
import styles from './SalePage.module.css';
import { SettingsNotices } from './SettingsNotices.tsx';

/** What will get in the way of selling soon, in bars over the three zones. */
export function SaleNotices({ workstation, openPage }: Pick<PageProps, 'workstation' | 'openPage'>) {
  const isShiftOld = useSelector(workstation.shiftManager.store, ({ isOld }) => isOld);
  const notices = useRef<HTMLDivElement>(null);
  // The panels under the bars reckon with their height.
  useLayoutEffect(() => {
    // The wrapper is rendered even with no bars in it, so the ref is already filled when a layout
    // effect runs; the non-null assertion below relies on that.
    const { current } = notices;
    // The observer also reports once when observation starts, so the first height needs no
    // separate measuring. The variable is set on the parent because the panels are siblings of
    // this block and can inherit it only from there: a stack 48 pixels high gives them 48px.
    const observer = new ResizeObserver(() =>
      current?.parentElement?.style.setProperty('--notices-height', `${current.offsetHeight}px`),
    );
    observer.observe(current!);
    return () => observer.disconnect();
  }, []);
  // Two of the bars lead to the same settings section.
  const showDiagnostic = () => openSettings(openPage, 'marking');
  return (
    <div ref={notices} className={styles.notices}>
      {isShiftOld && (
        <TopBarNotification
          type="warning"
          dataTestId="old-shift"
          buttonText={coreTxt('shift.to-shift')}
          onAction={() => openPage('ShiftPage')}
        >
          {coreTxt('shift.old-notice')}
        </TopBarNotification>
      )}
      <SettingsNotices workstation={workstation} openPage={openPage} />
      <MissingSettingNotification />
      <CHZLocalModuleNotification onSettingsButtonClick={showDiagnostic} />
      <PiotUnavailableNotification
        onDetailsButtonClick={() => {
          // The last result may be from before the trouble.
          checkPiot();
          // The settings open at once, without waiting for the check started above.
          showDiagnostic();
        }}
      />
    </div>
  );
}
