/*
 * Follows new versions of the application and supplies the notification config. The config client
 * gets its text over HTTP from `load`, or builds it from the running and the newest version in
 * `prepareLocal`. `followUpdates` sets the feed and then watches the page's store, whose target
 * version both parts read.
 */
import { createNotificationConfigClient } from '#maintenance/notifications/page/config-client.ts';
import { NotificationManager } from '#maintenance/notifications/page/notification-manager.ts';
import { updateAppBusClient } from '#maintenance/update/page/client.ts';
import { initUpdateAppListeners, setUpdateMessageBoxSuppressed } from '#maintenance/update/page/listeners.ts';
import { prepareNotificationConfig } from '#maintenance/update/page/notification-config.ts';
import { isOutdatedWindows } from '#maintenance/update/page/platform.ts';
import { selectors } from '#maintenance/update/page/state.ts';
import { notifyVersionUpdate } from '#screens/shell/version/index.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { initializeSettings, Settings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { build } from '#shared/run/build.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { showAlert } from '#ui-kit/index.ts';
import { pageTxt } from './texts.ts';

const CONFIG_FILE = build.IS_PROD ? 'remote-config.json' : 'remote-config-qa.json';
/**
 * Milliseconds: after 15 seconds the signal aborts the request and `load` rejects.
 */
const CONFIG_LIMIT = 15_000;
const POSTPONED_FOR = 15_000;

const notificationManager = new NotificationManager({
  getApplicationContext: () => applicationContextService.ac,
  notifyVersionUpdate,
  setUpdateMessageBoxSuppressed,
});

const getNewestVersion = () => selectors.targetVersion(appStore.getState());

/** What the service, and the newest version itself, tell the running one. */
export const notificationConfigClient = createNotificationConfigClient({
  async load() {
    const url = `${Settings.get.remoteConfigUrl}/desktop/${CONFIG_FILE}`;
    const answer = await shellFetch(url, { signal: AbortSignal.timeout(CONFIG_LIMIT) });
    // A fetch resolves on a 404 too, so without this an error page would pass for the config.
    if (!answer.ok) throw new Error(`${url}: ${answer.status}`);
    return answer.text();
  },
  prepareLocal() {
    const version = notificationManager.getAppVersion();
    // Until a newer version is known, the running one stands in for it.
    return prepareNotificationConfig(version, getNewestVersion() ?? version);
  },
  notify: (config) => notificationManager.notifyOnUpdate(config),
  getInterval: () => Settings.get.updateInterval,
});

/** Looks for new versions from the start of the page on, where the installation says where they lie. */
export async function followUpdates(): Promise<void> {
  // Registered before the first await, so it works even where no feed is set.
  updateAppBusClient.installPostponed.on(() => {
    showAlert({ type: 'info', duration: POSTPONED_FOR, content: pageTxt('update.postponed') });
  });
  await initializeSettings();
  const { updateFeedUrl } = Settings.get.settingsObject;
  const feed = isOutdatedWindows() ? build.APP_OLD_WINDOWS_PUBLISH_URL : updateFeedUrl;
  // Without a feed neither the store subscription nor the update listeners start.
  if (!feed) return;
  await updateAppBusClient.setFeedUrl(feed);
  let newest = getNewestVersion();
  appStore.subscribe(() => {
    // The store calls this after every dispatch, and only a changed target version gets through.
    if (newest === getNewestVersion()) return;
    // Stored before the call below, so that a dispatch made in there doesn't come back here as
    // another change.
    newest = getNewestVersion();
    notificationConfigClient.tellAgain();
  });
  await initUpdateAppListeners();
}
