/*
 * Shows the shared searching view, giving it the QR display's record under the name `$settings`.
 */
import { customerDisplaySettingsTxt } from '../../second-display/settings/texts.ts';
import { Searching } from '../../settings/Searching.tsx';
import * as model from './model.ts';

export const SearchingContent = () => (
  <Searching
    message={customerDisplaySettingsTxt('qr-display-settings.searching-message')}
    model={{ ...model, $settings: model.$qrDisplaySetting }}
  />
);
