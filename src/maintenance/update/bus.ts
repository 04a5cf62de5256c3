import type { Channel } from '#bus/contract.ts';

/** Every event of an update, sent from the main process to the pages. */
export interface UpdateAppEvents {
  checkingForUpdate(): void;
  updateNotAvailable(): void;
  updateAvailable(found: { version: string; currentVersion: string }): void;
  downloadStarted(): void;
  /** Whole per cents. */
  downloadProgress(progress: { percent: number }): void;
  updateDownloaded(update: { version: string }): void;
  error(failure: { message: string }): void;
  /** The version that was asked for starts when the cashier has finished what he has begun. */
  installPostponed(): void;
}

export interface UpdateAppOperations extends UpdateAppEvents {
  /** What it finds arrives as an event. */
  checkForUpdates(): void;
  downloadUpdate(): void;
  /** Starts the downloaded version as soon as nothing is being sold. */
  quitAndInstall(): void;
  getAppVersion(): string;
  /** Whether this register can replace itself here. */
  isUpdateExisting(): boolean;
  /** Check, download and installation in one; false when there is nothing newer. */
  quickUpdate(): boolean;
  logAutoUpdaterError(message: string): void;
  setFeedUrl(url: string): void;
  /** The version that was found and downloaded; null also while another such call runs. */
  checkAndDownloadIfNeeded(): string | null;
  /** Offers to install the version; returns when the cashier has answered. */
  showUpdateMessageBox(targetVersion: string): void;
  scheduleBackgroundDownloading(): void;
  /** This version works: from now on it is the one that every start runs. Fails where no database can be opened. */
  confirmStart(): void;
  /**
   * A new version can't work here: the one before takes its place at once. One that has worked stays. `isForGood`: nobody is
   * offered the new one again.
   */
  giveUpStart(isForGood: boolean): void;
}

export const UPDATE_APP_BUS_CHANNEL: Channel<UpdateAppOperations> = 'updateAppBus';
