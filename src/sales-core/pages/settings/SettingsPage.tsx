import { SettingsPage as SettingsView } from '#screens/shell/settings/index.ts';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { registry } from '#shared/run/registry.ts';
import type { PageProps } from '../page-props.ts';
import { SECTIONS } from './sections.ts';

export function SettingsPage({ workstation, hasAlerts, showMainMenu, onRunSync }: PageProps) {
  const rules = useCountryRules();
  const { remoteSettings } = workstation.context;
  const facts = { rules, isWindows: registry.isWin32, remoteSettings };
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
