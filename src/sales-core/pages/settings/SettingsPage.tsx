/*
 * Draws the settings screen from the shared list of sections, keeping those whose `isShown` test
 * accepts the country's rules, the translation flag and the remote settings; a section without
 * such a test is kept too.
 */
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { SettingsPage as SettingsView } from '#screens/shell/settings/index.ts';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import type { PageProps } from '../page-props.ts';
import { SECTIONS } from './sections.ts';

export function SettingsPage({ workstation, hasAlerts, showMainMenu, onRunSync }: PageProps) {
  const rules = useCountryRules();
  const isTranslated = useFeatureFlag('isTranslate');
  // What the service changes is drawn at once.
  useAppSelector(remoteSettingsSlice.selectSlice);
  // Taken from the workstation's context, not from the selector above: that call's result is
  // dropped, and it is there to make the page render again.
  const { remoteSettings } = workstation.context;
  const facts = { rules, isTranslated, remoteSettings };
  return (
    <SettingsView
      sections={SECTIONS.filter(({ isShown }) => isShown?.(facts) ?? true)}
      sectionProps={{ workstation }}
      hasAlerts={hasAlerts}
      showMainMenu={showMainMenu}
      onRunSync={onRunSync}
    />
  );
}
