/*
 * Shows up to three hints about the setup: the interface language, receipts not printed in this
 * country, and a marking mode that concerns certain registers. The first two can be closed for
 * good, which local storage remembers; the third stands as long as its condition holds.
 */
import { useState } from 'react';
import { TEST_VENDORS } from '#fiscal/operations.ts';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { PiotPiritMarkingCheckNotification, UzLanguageHint } from '#screens/sale/receipt-notices/index.ts';
import { PioTMode } from '#shared/domain/context.ts';
import { printsReceipts } from '#shared/domain/country.ts';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice, remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import { AppNotification } from '#ui-kit/index.ts';
import type { PageProps } from '../page-props.ts';
import { changeLanguage, LANGUAGE_KNOWN } from '../settings/change-language.ts';
import { openSettings } from '../settings/open-settings.ts';

/** Whoever has read it once needs it at no later start. */
function useReadOnce(key: string) {
  // Storage is read once, at mounting. The presence of the key is what counts, not what is stored
  // under it.
  const [isRead, setRead] = useState(() => localStorage.getItem(key) !== null);
  const close = () => {
    // Storage serves later starts, the state hides the hint now: writing to storage alone would
    // not render this component again.
    localStorage.setItem(key, '');
    setRead(true);
  };
  // The const assertion makes this a tuple, so each caller's two names get their own types.
  return [isRead, close] as const;
}

/** What the cashier can put right on the settings page. */
export function SettingsNotices({ workstation, openPage }: Pick<PageProps, 'workstation' | 'openPage'>) {
  const rules = useCountryRules();
  // Undefined while no register is set up; both vendor checks below allow for that.
  const register = useAppSelector(localSettingsSlice.selectSlice).fr?.settings;
  // The marking hint needs this mode to be ESP and the register's vendor to be pirit or viki; one
  // without the other shows nothing.
  const markingMode = useAppSelector(remoteSettingsSlice.selectSlice).piotSettings?.mode;
  const [isHintClosed, closeHint] = useReadOnce(LANGUAGE_KNOWN);
  // Renaming this key would bring the hint back for those who have closed it.
  const [isPaperHintClosed, closePaperHint] = useReadOnce('receipts-elsewhere-closed');
  // Both must hold: the country's rules print no receipts, and the register is not one of the test
  // vendors.
  const isPrintedElsewhere = !printsReceipts(rules) && !TEST_VENDORS.includes(register?.vendor ?? '');

  const isTranslated = useFeatureFlag('isTranslate');
  // Offered only to someone who would gain from it: with Uzbek rules and the app already in Uzbek
  // there is no hint, nor is there one while the feature flag is off.
  const isHintWanted = rules.language === 'uz' && getCurrentAppLanguage() === 'ru' && isTranslated;
  return (
    <>
      {isHintWanted && !isHintClosed && (
        <UzLanguageHint onSettingsButtonClick={() => changeLanguage(workstation, 'uz')} onClose={closeHint} />
      )}
      {isPrintedElsewhere && !isPaperHintClosed && (
        <AppNotification type="warning" dataTestId="receipts-elsewhere" onClose={closePaperHint}>
          {settingsTxt('fr-settings.none-in-country')}
        </AppNotification>
      )}
      {markingMode === PioTMode.ESP && ['pirit', 'viki'].includes(register?.vendor ?? '') && (
        <PiotPiritMarkingCheckNotification onSettingsButtonClick={() => openSettings(openPage, 'marking')} />
      )}
    </>
  );
}
