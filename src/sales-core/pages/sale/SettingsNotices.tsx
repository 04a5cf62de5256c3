import { useState } from 'react';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { PiotPiritMarkingCheckNotification, UzLanguageHint } from '#screens/sale/receipt-notices/index.ts';
import { PioTMode } from '#shared/domain/context.ts';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice, remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import type { PageProps } from '../page-props.ts';
import { openSettings } from '../settings/open-settings.ts';

const HINT_CLOSED = 'uz-language-hint-closed';

/** What the cashier can put right on the settings page. */
export function SettingsNotices({ openPage }: Pick<PageProps, 'openPage'>) {
  const { language } = useCountryRules();
  const registerType = useAppSelector(localSettingsSlice.selectSlice).fr?.settings.config.type;
  const markingMode = useAppSelector(remoteSettingsSlice.selectSlice).piotSettings?.mode;
  const [isHintClosed, setHintClosed] = useState(() => localStorage.getItem(HINT_CLOSED) !== null);

  // Whoever has read it once needs it at no later start.
  const closeHint = () => {
    localStorage.setItem(HINT_CLOSED, '');
    setHintClosed(true);
  };
  const isTranslated = useFeatureFlag('isTranslate');
  const isHintWanted = language === 'uz' && getCurrentAppLanguage() === 'ru' && isTranslated;
  return (
    <>
      {isHintWanted && !isHintClosed && (
        <UzLanguageHint onSettingsButtonClick={() => openSettings(openPage, 'language')} onClose={closeHint} />
      )}
      {markingMode === PioTMode.ESP && (registerType === 'pirit' || registerType === 'viki') && (
        <PiotPiritMarkingCheckNotification onSettingsButtonClick={() => openSettings(openPage, 'marking')} />
      )}
    </>
  );
}
