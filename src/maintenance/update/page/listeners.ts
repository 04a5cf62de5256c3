import semver from 'semver';
import { runInBackground } from '#shared/logger/logger.ts';
import { appStore } from '#shared/page/store/store.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { updateAppBusClient } from './client.ts';
import { actions, selectors } from './state.ts';
import { tellFailedUpdate } from './tell-failed.ts';

let isStarted = false;

export const tellUpdateError = (failure: unknown) =>
  void appStore.dispatch(
    actions.updateError({ message: failure instanceof Error ? failure.message : String(failure) }),
  );

function followEvents() {
  const follow = <Name extends 'checkingForUpdate' | 'updateNotAvailable' | 'downloadStarted'>(name: Name) =>
    updateAppBusClient[name].on(() => appStore.dispatch(actions[name]()));
  follow('checkingForUpdate');
  follow('updateNotAvailable');
  follow('downloadStarted');
  updateAppBusClient.downloadProgress.on((progress) => appStore.dispatch(actions.downloadProgress(progress)));
  updateAppBusClient.updateDownloaded.on((update) => appStore.dispatch(actions.updateDownloaded(update)));
  updateAppBusClient.error.on((failure) => appStore.dispatch(actions.updateError(failure)));
  updateAppBusClient.updateAvailable.on(({ version, currentVersion }) => {
    try {
      const [found, running] = [version, currentVersion].map((text) => semver.coerce(text) ?? text);
      // An older version counts as well: the makers may have taken a bad one back.
      const isOther = semver.neq(found!, running!);
      appStore.dispatch(isOther ? actions.updateAvailable({ version }) : actions.updateNotAvailable());
    } catch (failure) {
      tellUpdateError(failure);
    }
  });
}

/** Follows new versions from the start of the page on, where the register can replace itself. */
export async function initUpdateAppListeners(): Promise<void> {
  if (isStarted || testEnv.IS_UI_TEST || testEnv.IS_UNIT_TEST) return;
  isStarted = true;
  if (!(await updateAppBusClient.isUpdateExisting().catch(() => false))) return;
  followEvents();
  updateAppBusClient.scheduleBackgroundDownloading().catch(tellUpdateError);
  try {
    const version = await updateAppBusClient.checkAndDownloadIfNeeded();
    if (version === null) return;
    appStore.dispatch(actions.updateDownloaded({ version }));
    runInBackground(notifyOnUpdateDownloaded(), 'Обновление не предложено');
  } catch (failure) {
    tellUpdateError(failure);
  }
}

/** Offers to install the downloaded version, unless this one may not be used any more and a window says so already. */
export async function notifyOnUpdateDownloaded(): Promise<void> {
  const state = appStore.getState();
  if (selectors.isUpdateMessageBoxSuppressed(state) !== false) return;
  const version = selectors.readyVersion(state);
  // It fails only after the cashier has agreed.
  if (version !== undefined) await updateAppBusClient.showUpdateMessageBox(version).catch(tellFailedUpdate);
}

export function setUpdateMessageBoxSuppressed(suppressed: boolean): void {
  const wasOpen = selectors.isUpdateMessageBoxSuppressed(appStore.getState()) === false;
  appStore.dispatch(actions.setUpdateMessageBoxSuppressed(suppressed));
  if (!wasOpen && !suppressed) runInBackground(notifyOnUpdateDownloaded(), 'Обновление не предложено');
}
