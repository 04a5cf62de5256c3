/*
 * Answers the pages' calls about new versions in the main process and sends them the events of an
 * update. One updater checks, downloads and installs; it shares its record of versions with the
 * handlers that judge a start. An installation runs from check through download to install, then
 * waits for the page to be at rest before the process restarts. The new version is then on trial,
 * which confirmStart ends in its favour.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { createBus } from '#bus/core.ts';
import { createWindowTransport, emitToAllWindows } from '#bus/main/window.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { build } from '#shared/run/build.ts';
import { getAppPath, registry, restart } from '#shared/run/registry.ts';
import { type AppLanguage, updateAppLanguage } from '#shared/texts/texts.ts';
import { joined } from '#shared/utils/turns.ts';
import { UPDATE_APP_BUS_CHANNEL } from '../bus.ts';
import { updateAppTxt } from '../texts.ts';
import type { WebFetch } from './feed.ts';
import { createUpdater, type Emit } from './updater.ts';
import { openVersions } from './versions.ts';

const LOOK_AGAIN = 500;

/** `isBusy`: a restart would cut a sale, a payment or a fiscal receipt. `isSigningIn`: a question would take a password. */
export type PageAtWork = { isBusy: boolean; isSigningIn: boolean; language: AppLanguage };

export type UpdateHost = {
  fetch: WebFetch;
  /** Milliseconds between two checks in the background. */
  getInterval(): number;
  /** Fails where this version can open no database. */
  tryDatabase(): void;
  /** What the cashier's page does; nothing of one that is gone. */
  look(): Promise<PageAtWork | undefined>;
  /** Asks the cashier over the page; answers the number of the button. */
  ask(box: ReturnType<typeof getUpdateMessageBoxOptions>): Promise<number>;
};

export const updateAppBusEmitter: Emit = (event, ...payload) => {
  logger.info(`Событие обновления ${event} отправлено странице`);
  emitToAllWindows(event, UPDATE_APP_BUS_CHANNEL, ...payload);
};

export const updateAvailableIconPath = join(getAppPath(), 'images/pos-update-status-available.png');

export const getUpdateMessageBoxOptions = (version: string) => ({
  title: updateAppTxt('update-message-box.title'),
  message: updateAppTxt('update-message-box.message', { version }),
  icon: `data:image/png;base64,${readFileSync(updateAvailableIconPath, 'base64')}`,
  buttons: [updateAppTxt('update-message-box.install-now-button'), updateAppTxt('update-message-box.postpone-button')],
  defaultId: 0,
  cancelId: 1,
});

/** New versions of the register, as the pages ask for them. */
export function createUpdateAppBus({ fetch, getInterval, tryDatabase, look, ask }: UpdateHost) {
  const versions = openVersions();
  const updater = createUpdater({
    fetch,
    versions,
    emit: updateAppBusEmitter,
    publicKey: build.UPDATE_KEY,
    version: build.VERSION,
  });
  let isDownloading = false;
  let isMessageBoxOpen = false;
  let timer: NodeJS.Timeout | undefined;

  /** A page that is gone holds nothing up. */
  async function untilAtRest(onWait = () => {}, isHeld = (page: PageAtWork) => page.isBusy) {
    // Looks at once, then again 500 ms after each busy answer. A page busy for 1.2 seconds is let
    // go at the fourth look, after about 1.5 seconds, and onWait has run once. The wait has no
    // time limit.
    for (let isFirst = true; ; isFirst = false) {
      const page = await look();
      if (!page || !isHeld(page)) return page;
      if (isFirst) onWait();
      await pause(LOOK_AGAIN);
    }
  }

  const quitAndInstall = joined(async () => {
    // Installing comes before the wait, so a failure here rejects and nothing restarts. tryNext,
    // which makes the new version a candidate for the next start, is held until right before the
    // restart.
    const tryNext = await updater.install();
    await untilAtRest(() => updateAppBusEmitter('installPostponed'));
    tryNext();
    restart();
  });

  async function askToInstall(version: string): Promise<boolean> {
    try {
      const page = await untilAtRest(undefined, ({ isBusy, isSigningIn }) => isBusy || isSigningIn);
      // Only the page knows in which language the cashier reads.
      updateAppLanguage(page?.language ?? 'ru');
      // The texts are built in this call, so the language must be set before it. Button 0
      // installs; another answer, or a failure such as an unreadable icon, counts as postponing.
      return (await ask(getUpdateMessageBoxOptions(version))) === 0;
    } catch (failure) {
      logger.error('Вопрос об обновлении не задан', failure);
      return false;
    }
  }

  async function download() {
    updateAppBusEmitter('downloadStarted');
    await updater.download();
  }

  async function checkAndDownloadIfNeeded() {
    // No await lies between this test and the next line, so two calls can't both get through. null
    // stands for a call already running, nothing newer, or a failure, which is only logged.
    if (isDownloading) return null;
    isDownloading = true;
    try {
      const version = await updater.check();
      if (version === undefined) return null;
      await download();
      return version;
    } catch (failure) {
      logger.error(`ошибка при проверке обновления: ${failure}`);
      return null;
    } finally {
      isDownloading = false;
    }
  }

  return createBus(
    UPDATE_APP_BUS_CHANNEL,
    {
      async checkForUpdates() {
        await updater.check();
      },
      downloadUpdate: download,
      quitAndInstall,
      getAppVersion: () => build.VERSION,
      // Elsewhere the system's own packages bring new versions.
      isUpdateExisting: () => Boolean(build.UPDATE_KEY) && (registry.isWin32 || registry.isDarwin),
      async quickUpdate() {
        try {
          if ((await updater.check()) === undefined) return false;
          await download();
          await quitAndInstall();
          return true;
        } catch (failure) {
          logger.error(`ошибка при быстром обновлении: ${failure}`);
          throw failure;
        }
      },
      logAutoUpdaterError: (message) => logger.error(message),
      setFeedUrl: updater.setFeedUrl,
      checkAndDownloadIfNeeded,
      async showUpdateMessageBox(targetVersion) {
        // The flag stays set during the installation too, so a second offer returns at once while
        // an accepted one still waits for the page.
        if (isMessageBoxOpen) return;
        isMessageBoxOpen = true;
        try {
          const isWanted = await askToInstall(targetVersion);
          if (isWanted) await quitAndInstall();
        } finally {
          isMessageBoxOpen = false;
        }
      },
      scheduleBackgroundDownloading() {
        // Scheduling again replaces the timer and reads the interval anew; the first check comes
        // after one full interval.
        clearInterval(timer);
        timer = setInterval(() => {
          logger.info('фоновая проверка обновлений запущена');
          runInBackground(checkAndDownloadIfNeeded(), 'Фоновая проверка обновлений не удалась');
        }, getInterval());
        // The timer alone must not keep the process alive.
        timer.unref();
      },
      confirmStart() {
        // Throws before the start is confirmed, so a version that can't open its database stays
        // unproven. The other versions are removed only when confirmStart answers true, which a
        // repeated call does not.
        tryDatabase();
        if (!versions.confirmStart()) return;
        logger.info(`Версия ${build.VERSION} работает и остаётся`);
        runInBackground(versions.removeOthers(), 'Прежние версии не удалены');
      },
      giveUpStart(isForGood) {
        // A version that is no longer on trial is left alone, without a restart. With isForGood
        // the trial is ended as failed first; otherwise the process just restarts.
        if (!versions.running || !versions.isOnTrial(versions.running)) return;
        if (isForGood) versions.endTrial(versions.running, true);
        restart();
      },
      // The contract lists the events among the operations, so they need handlers here; the main
      // process only sends them, and a call does nothing.
      checkingForUpdate() {},
      updateNotAvailable() {},
      updateAvailable() {},
      downloadProgress() {},
      downloadStarted() {},
      updateDownloaded() {},
      error() {},
      installPostponed() {},
    },
    createWindowTransport(),
    { serializeErrors: true },
  );
}
