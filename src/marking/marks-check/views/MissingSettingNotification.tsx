/*
 * Shows a notice in the top bar naming the setting that the chosen way of checking codes needs but
 * lacks. It stays hidden where the country's rules or the store's settings leave marking checks
 * out.
 */
import { PioTMode } from '#shared/domain/context.ts';
import { useCountryRules, useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { Settings } from '#shared/page/settings/settings.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { TopBarNotification } from '#ui-kit/index.ts';
import { markViewsTxt } from './texts.ts';

/** Whoever installs the register may forget whom it asks about codes: marked goods would be sold unchecked, and nobody knew. */
export function MissingSettingNotification() {
  const { isMarkingChecked } = useCountryRules();
  const { isMarkingEnabled, piotSettings } = useAppSelector(remoteSettingsSlice.selectSlice);
  const { piotSdkId } = useSettings();
  if (!isMarkingChecked || !isMarkingEnabled) return null;
  const isEsp = piotSettings?.mode === PioTMode.ESP;
  // ESP mode needs piotSdkId; any other mode, or none at all, needs markingHostListUrl. An empty
  // string counts as missing, and the setting of the unused way is ignored.
  if (isEsp ? piotSdkId : Settings.get.markingHostListUrl) return null;
  return (
    <TopBarNotification type="notice" dataTestId="marking-setting-notice">
      {markViewsTxt('missing-setting', { name: isEsp ? 'piotSdkId' : 'markingHostListUrl' })}
    </TopBarNotification>
  );
}
