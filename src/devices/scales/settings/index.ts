/*
 * Gathers the parts of the scales settings that other code imports and describes them as one
 * section of the settings page, with an id, a title and a view.
 */
import type { SettingsSection } from '#shared/page/settings/section.ts';
import { ScalesSettings } from './ScalesSettings.tsx';
import { salesCoreSharedTxt } from './texts.ts';

export { ConnectContent } from './ConnectContent.tsx';
export { ScalesSettings } from './ScalesSettings.tsx';
export { SearchingContent } from './SearchingContent.tsx';
export { SelectTypeConnectContent } from './SelectTypeConnectContent.tsx';
export { SelectVendorContent } from './SelectVendorContent.tsx';
export { salesCoreSharedTxt } from './texts.ts';

export const scalesSection: SettingsSection = {
  id: 'scales',
  // A function, so the text is looked up when the title is asked for and not once when the module
  // loads.
  title: () => salesCoreSharedTxt('scales.title'),
  View: ScalesSettings,
};
