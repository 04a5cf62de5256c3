import { useEffect, useState } from 'react';
import { isEnabled, isFeatureFlagEnabled } from '../state.ts';
import type { Flag } from '../table.ts';
import { CHANGE_FLAG_EVENT, type FlagChange } from './flags.ts';

/** The flag's value; the component is drawn again when it changes. */
export function useFeatureFlag(flag: Flag): boolean {
  const [isOn, setOn] = useState(() => isFeatureFlagEnabled(flag));
  useEffect(() => {
    const follow = (event: Event) => {
      const { detail } = event as CustomEvent<FlagChange>;
      if (detail.flag === flag) setOn(isEnabled(detail.enabled));
    };
    window.addEventListener(CHANGE_FLAG_EVENT, follow);
    // It may have changed since the first drawing.
    setOn(isFeatureFlagEnabled(flag));
    return () => window.removeEventListener(CHANGE_FLAG_EVENT, follow);
  }, [flag]);
  return isOn;
}
