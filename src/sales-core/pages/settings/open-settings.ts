import { openSettingsSection } from '#screens/shell/settings/index.ts';
import type { PageProps } from '../page-props.ts';

/** Leads the cashier to the section of the settings with this id. */
export function openSettings(openPage: PageProps['openPage'], section: 'fiscal-register' | 'marking') {
  openSettingsSection(section);
  openPage('SettingsPage');
}
