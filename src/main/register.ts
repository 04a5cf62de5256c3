import { chmodSync, mkdirSync, realpathSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { reportCrash, reportException } from '#maintenance/error-reports/policy.ts';
import { startupMetric } from '#maintenance/metrics/main/metrics.ts';
import { openVersions } from '#maintenance/update/main/versions.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { build } from '#shared/run/build.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { getUserdataPath, registry } from '#shared/run/registry.ts';
import { claimFolder } from '#shell/node/one-at-a-time.ts';
import { openExternal } from '#shell/node/open-external.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { startReports } from './error-reports.ts';
import { endWithoutWindow, FAILED_START, tellTerminal } from './failed-start.ts';
import { startAgain } from './start-again.ts';
import { createDefaultWindow } from './window.ts';

/** How long the browser and the workers may take to end. */
const QUIT_LIMIT = 5000;
/** A browser that ends by itself is started again, but not more often than this in a minute. */
const MOST_STARTS = 3;

registry.appPath = dirname(import.meta.dirname);
const versions = openVersions();
// What was installed has started this process, and its own settings stay in force.
if (versions.running) registry.installationPath = join(dirname(realpathSync(registry.argv[1]!)), '..');
hideHostName();
writeLogToFile();
startupMetric.begin();
startupMetric.mark('main_script_loaded');

function report(what: string, failure: unknown) {
  logger.error(what, failure);
  tellTerminal(what, failure);
}

// The terminal that has started the register may be closed long before it.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});

// A register goes on selling; whatever failed has told only the log.
process.on('uncaughtException', (failure) => {
  reportException(failure, { isUnhandled: true });
  report('Необработанная ошибка. Если касса не отвечает, запустите её снова.', failure);
});

async function start() {
  mkdirSync(getUserdataPath(), { recursive: true });
  // Sales, customers and logs are nobody's business but this user's; Windows keeps such a folder to him by itself.
  chmodSync(getUserdataPath(), 0o700);
  let showWindow = () => {};
  const claim = await claimFolder(getUserdataPath(), () => showWindow());
  if (!claim) {
    console.log('Касса уже работает: показано её окно.');
    return process.exit();
  }
  startReports();
  const givenUp = versions.beginStart();
  if (givenUp) logger.error(`Версия ${givenUp} не показала своей страницы: работает ${build.VERSION}`);
  const browser = findBrowser();
  if (!browser) {
    throw new Error(
      'Не найден браузер, в котором открывается касса. Установите Chrome, Edge или Chromium или укажите путь к нему в переменной REGISTER_BROWSER.',
    );
  }
  const services = import('./wire.ts').then(({ wireServices }) => wireServices(browser));
  // The browser takes its time to start: what serves its pages loads meanwhile.
  let { shell, window } = await createDefaultWindow(browser, services);
  showWindow = () => runInBackground(window.show(), 'Не удалось показать окно кассы');

  let quitting: Promise<void> | undefined;
  async function end(exitCode: number, andThen = async (): Promise<unknown> => undefined) {
    await Promise.race([Promise.all([shell.close(), services.then(({ stop }) => stop())]), pause(QUIT_LIMIT)]);
    claim!.release();
    await andThen();
    process.exit(exitCode);
  }
  // The first reason counts: closing the window brings further ones.
  const quit = (exitCode = 0, andThen?: () => Promise<unknown>) => {
    quitting ??= end(exitCode, andThen);
    runInBackground(quitting, 'Не удалось закрыть кассу');
  };

  registry.desktopShell = {
    openExternal: (url) => runInBackground(openExternal(url), `Не удалось открыть ${url}`),
    relaunch: () => quit(0, startAgain),
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => quit());
  let deaths: number[] = [];
  for (;;) {
    window.on('closed', () => quit());
    const { exitCode, lastWords } = await shell.ended;
    if (quitting) return;
    reportCrash({ type: 'browser', exitCode: exitCode ?? undefined });
    const now = performance.now();
    deaths = [...deaths.filter((time) => now - time < 60_000), now];
    if (deaths.length > MOST_STARTS) {
      const what = `Браузер кассы закрылся сам (код ${exitCode}). Запустите кассу снова.`;
      logger.error(what, lastWords);
      return quit(1, () => endWithoutWindow(what, lastWords));
    }
    logger.error(`Браузер кассы закрылся сам (код ${exitCode}) и запускается снова`, lastWords);
    ({ shell, window } = await createDefaultWindow(browser, services, true));
  }
}

start().catch((failure) => {
  logger.error(FAILED_START, failure);
  // The version before a new one takes over by itself.
  if (versions.running && versions.isOnTrial(versions.running)) return process.exit(1);
  return endWithoutWindow(FAILED_START, failure);
});
