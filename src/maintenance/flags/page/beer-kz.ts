import { Settings } from '#shared/page/settings/settings.ts';
import { isFeatureFlagEnabled } from '../state.ts';

/** Kazakh beer on tap is sold without a check of its codes. */
export const isBeerKzEnabledForKz = () => Settings.get.rules.mayDispenseUnchecked && isFeatureFlagEnabled('beerKz');
