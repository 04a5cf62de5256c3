/*
 * Shows one button whose label and action follow the update's status in the store: check,
 * download, then install. Clicks go out through the bus client, and the button changes only when
 * the store does. A check or download that fails is handed to `tellUpdateError`.
 */
import { runInBackground } from '#shared/logger/logger.ts';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Button } from '#ui-kit/index.ts';
import { updateAppBusClient } from '../page/client.ts';
import { tellUpdateError } from '../page/listeners.ts';
import { actions, selectors } from '../page/state.ts';
import { updateAppTxt } from '../texts.ts';
import styles from './UpdaterButton.module.css';

/** One button from the check over the download to the installation. */
export function UpdaterButton() {
  const dispatch = useAppDispatch();
  const { isReady, isAvailable, isDownloading, isChecking } = useAppSelector(selectors.statuses);
  const percent = useAppSelector(selectors.percent);

  // Tested first, so that a version ready to install keeps its button whatever the other statuses
  // say.
  if (isReady) {
    const install = () => runInBackground(updateAppBusClient.quitAndInstall(), 'Обновление не установлено');
    return (
      <Button size="small" fullWidth onClick={install}>
        {updateAppTxt('updater-button.install-now-button')}
      </Button>
    );
  }
  if (isAvailable || isDownloading) {
    const download = () => {
      // Dispatched before the bus is called, so the store hears of the start before any failure of
      // that call.
      dispatch(actions.downloadStarted());
      updateAppBusClient.downloadUpdate().catch(tellUpdateError);
    };
    const label = updateAppTxt(isDownloading ? 'updater-button.downloading' : 'updater-button.download-update-button');
    // Compared with null, so a percent of 0 is still shown: 42 gives "... 42%", null gives the
    // label alone.
    return (
      <Button size="small" fullWidth className={styles.telling} loading={isDownloading} onClick={download}>
        {label + (percent === null ? '' : ` ${percent}%`)}
      </Button>
    );
  }
  // Every remaining status ends here, so a check can be repeated after one that failed.
  return (
    <Button
      size="small"
      view="outlined-info"
      fullWidth
      className={styles.telling}
      loading={isChecking}
      onClick={() => void updateAppBusClient.checkForUpdates().catch(tellUpdateError)}
    >
      {updateAppTxt(isChecking ? 'updater-button.checking' : 'updater-button.check-for-updates-button')}
    </Button>
  );
}
