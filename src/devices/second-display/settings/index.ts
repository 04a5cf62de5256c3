/*
 * Describes the customer displays as one section of the settings, joining its title and its page.
 */
import type { SettingsSection } from '#shared/page/settings/section.ts';
import { CustomerDisplaySettings } from './CustomerDisplaySettings.tsx';
import { customerDisplaySettingsTxt } from './texts.ts';

export { CustomerDisplaySettings } from './CustomerDisplaySettings.tsx';
export { customerDisplaySettingsTxt } from './texts.ts';

export const customerDisplaysSection: SettingsSection = {
  id: 'customer-displays',
  // A function, so the text is looked up at each call, not once at import.
  title: () => customerDisplaySettingsTxt('customer-display-settings.title'),
  View: CustomerDisplaySettings,
};
