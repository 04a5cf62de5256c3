/*
 * Fits the shared searching view to the scales by handing it the whole model, with `$scaleSetting`
 * added under the name `$settings`.
 */
import { Searching } from '../../settings/Searching.tsx';
import * as model from './model.ts';
import { scalesSettingsTxt } from './texts.ts';

export const SearchingContent = () => (
  <Searching
    message={scalesSettingsTxt('scales-settings.searching-message')}
    model={{ ...model, $settings: model.$scaleSetting }}
  />
);
