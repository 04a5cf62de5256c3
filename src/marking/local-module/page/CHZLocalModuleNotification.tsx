/*
 * Shows a top-bar notice when the local module is enabled and its state in the store gives cause
 * for a warning. What the settings button does is left to the parent.
 */
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { TopBarNotification } from '#ui-kit/index.ts';
import { warningOf } from './notice.ts';
import { isLocalModuleEnabled } from './selectors.ts';
import { chzLocalModuleSlice } from './slice.ts';
import { offlineCheckMarkTxt } from './texts.ts';

type Props = { onSettingsButtonClick: () => void };

/** Warns, while the internet is still there, that nobody will check codes without it. */
export function CHZLocalModuleNotification({ onSettingsButtonClick }: Props) {
  const isEnabled = useAppSelector((state) => isLocalModuleEnabled(state));
  const warning = useAppSelector((state) => warningOf(chzLocalModuleSlice.selectSlice(state)));
  // Stands after both selectors, since React needs the same hooks to run at every render.
  // `warning` is a text key, translated below.
  if (!isEnabled || !warning) return null;
  return (
    <TopBarNotification
      type="notice"
      dataTestId="local-module-notice"
      buttonText={offlineCheckMarkTxt('notification.settings-button')}
      onAction={onSettingsButtonClick}
    >
      {offlineCheckMarkTxt(warning)}
    </TopBarNotification>
  );
}
