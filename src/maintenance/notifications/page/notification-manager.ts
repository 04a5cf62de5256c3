/*
 * Hands a configuration of notices and blocks to the version manager of the application context,
 * then acts on what that manager answers for the running version and country. notifyOnUpdate is
 * the whole round: store, check for a block, show a notice. The manager is looked up for each
 * step, so a round fails while there is no context.
 */
import semver from 'semver';
import type { ApplicationContext, VersionNotice } from '#shared/domain/context.ts';
import { logger } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { build } from '#shared/run/build.ts';
import { testEnv } from '#shared/run/test-env.ts';
import type { NotificationConfig } from './config.ts';

export type NotificationEdges = {
  getApplicationContext(): ApplicationContext | undefined;
  notifyVersionUpdate(notification: VersionNotice): void;
  /** Holds back the question whether to install a downloaded version. */
  setUpdateMessageBoxSuppressed(suppressed: boolean): void;
};

/** Tells the cashier what concerns the running version. */
export class NotificationManager {
  readonly #edges: NotificationEdges;

  constructor(edges: NotificationEdges) {
    this.#edges = edges;
  }

  notifyOnUpdate(config: NotificationConfig) {
    // Comes first, because the block check and the notice below are both asked of the manager that
    // receives it.
    this.updateConfig(config);
    const mustUpdate = this.#versions().checkForceUpdate(this.getAppVersion(), this.getAppCountry());
    // Set in each round, with false too, so a block that is gone lifts the suppression again.
    this.#edges.setUpdateMessageBoxSuppressed(Boolean(mustUpdate));
    const notification = this.getNotification();
    if (notification) this.showUi(notification);
  }

  updateConfig(config: NotificationConfig) {
    this.#versions().updateConfig(config);
  }

  getNotification(): VersionNotice | undefined {
    return this.#versions().checkNotifications(this.getAppVersion(), this.getAppCountry());
  }

  showUi(notification: VersionNotice) {
    this.#edges.notifyVersionUpdate(notification);
    logger.info('Показано уведомление', notification);
  }

  getAppVersion(): string {
    // A short version is filled up: "4.355" becomes "4.355.0". One without a number throws, even
    // in UI tests.
    const version = semver.coerce(build.VERSION);
    if (!version) throw new Error('Невалидная версия для semver');
    return testEnv.IS_UI_TEST ? '0.0-SNAPSHOT' : version.version;
  }

  getAppCountry() {
    return Settings.get.country;
  }

  #versions() {
    const ac = this.#edges.getApplicationContext();
    if (!ac) throw new Error('Рабочее место не готово');
    return ac.versionNotificationManager;
  }
}
