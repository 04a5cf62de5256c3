import { openSettingsSection } from '#page/bridge/shell-screens.ts';
import type { PageProps } from '../page-props.ts';

/** Leads the cashier to one section of the settings. */
export function openSettings(openPage: PageProps['openPage'], section: { id: string }) {
  openSettingsSection(section.id);
  openPage('SettingsPage');
}
