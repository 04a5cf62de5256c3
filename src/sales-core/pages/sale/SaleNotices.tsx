import { useLayoutEffect, useRef } from 'react';
import { CHZLocalModuleNotification } from '#marking/local-module/page/CHZLocalModuleNotification.tsx';
import { checkPiot } from '#marking/piot-diagnostic/page/diagnostic.ts';
import { PiotUnavailableNotification } from '#marking/piot-diagnostic/page/PiotUnavailableNotification.tsx';
import type { PageProps } from '../page-props.ts';
import { openSettings } from '../settings/open-settings.ts';
import styles from './SalePage.module.css';
import { SettingsNotices } from './SettingsNotices.tsx';

/** What will get in the way of selling soon, in bars over the three zones. */
export function SaleNotices({ openPage }: Pick<PageProps, 'openPage'>) {
  const notices = useRef<HTMLDivElement>(null);
  // The panels under the bars reckon with their height.
  useLayoutEffect(() => {
    const { current } = notices;
    const observer = new ResizeObserver(() =>
      current?.parentElement?.style.setProperty('--notices-height', `${current.offsetHeight}px`),
    );
    observer.observe(current!);
    return () => observer.disconnect();
  }, []);
  const showDiagnostic = () => openSettings(openPage, 'marking');
  return (
    <div ref={notices} className={styles.notices}>
      <SettingsNotices openPage={openPage} />
      <CHZLocalModuleNotification onSettingsButtonClick={showDiagnostic} />
      <PiotUnavailableNotification
        onDetailsButtonClick={() => {
          // The last result may be from before the trouble.
          checkPiot();
          showDiagnostic();
        }}
      />
    </div>
  );
}
