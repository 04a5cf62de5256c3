/*
 * Gathers what other code takes from the settings screen, and describes the application's own
 * section by its id, title and form; the title is looked up at every call.
 */
import type { SettingsSection } from '#shared/page/settings/section.ts';
import { ApplicationSettingsForm } from './ApplicationSettingsForm.tsx';
import { applicationSettingsTxt } from './texts.ts';

export { openSettingsSection } from './open-section.ts';
export { SettingsPage } from './SettingsPage.tsx';
export { VikiVendorBadges } from './viki-badges.tsx';

export const applicationSection: SettingsSection = {
  id: 'application',
  title: () => applicationSettingsTxt('application-settings.title'),
  View: ApplicationSettingsForm,
};
