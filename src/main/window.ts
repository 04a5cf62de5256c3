import { join } from 'node:path';
import { startupMetric } from '#maintenance/metrics/main/metrics.ts';
import { type LogRecord, logger } from '#shared/logger/logger.ts';
import { hasArgvFlag, parseBool, readEnvValue } from '#shared/run/arguments.ts';
import { build, corsEnvData } from '#shared/run/build.ts';
import { pageFacts } from '#shared/run/main/page-facts.ts';
import { getAppPath, getUserdataPath, registry } from '#shared/run/registry.ts';
import { MIN_HEIGHT, MIN_WIDTH } from '#shared/window-size.ts';
import { decode } from '#shell/codec.ts';
import { OWN_ORIGIN } from '#shell/node/page-files.ts';
import { type Shell, startShell } from '#shell/node/shell.ts';
import type { ShellWindow } from '#shell/node/window.ts';
import { OLDEST_BROWSER } from '../../scripts/browser.mjs';
import { routeWindow } from './child-windows.ts';
import { reportCrashes } from './error-reports.ts';
import { isHeadless } from './failed-start.ts';
import { addRendererLogger } from './page-log.ts';
import { Settings } from './settings.ts';

/** In a development run the page comes from a server that follows each change of the sources. */
const devServer = corsEnvData.corsProxyPrefix ? 'http://localhost:9000' : undefined;

/**
 * Opens the main window and loads its page, which finds the main process ready to answer. After a crash of the browser
 * before it, the page tells the cashier.
 */
export async function createDefaultWindow(browser: string, services: Promise<unknown>, hasCrashed = false) {
  const { shell, main: window } = await startShell({
    browser: {
      path: browser,
      profile: join(getUserdataPath(), 'browser'),
      isHeadless: isHeadless(),
      args: browserArgs(),
    },
    pages: devServer ? { server: devServer } : { folder: join(getAppPath(), 'pages') },
    main: { startScript: `globalThis.processFacts = ${JSON.stringify(pageFacts())};` },
    routePopup: async (address) =>
      routeWindow(address, {
        ownOrigin: devServer ?? OWN_ORIGIN,
        chatHost: Settings.get.settingsObject.chatHost,
        parent: await window.bounds(),
      }),
  });
  if (!hasCrashed) {
    // The browser shows its first window as it starts.
    for (const mark of ['shell_ready', 'window_created', 'window_shown', 'window_visible']) startupMetric.mark(mark);
    window.once('loaded', () => startupMetric.mark('page_loaded'));
  }
  addRendererLogger(window);
  takePageLog(window);
  reloadAfterCrash(window, hasCrashed);
  reportFailedLoads(window);
  reportCrashes(window);
  await Promise.all([services, requireNewBrowser(browser, shell)]);
  window.load('index.html');
  return { shell, window };
}

/** In an older one the page would stay empty, or fail in the middle of a sale. */
async function requireNewBrowser(path: string, shell: Shell) {
  const version = await shell.version();
  if (version < OLDEST_BROWSER) {
    throw new Error(
      `Браузер ${path} устарел: его версия ${version}, а кассе нужна ${OLDEST_BROWSER} или новее. Обновите его или установите новый Chrome: касса найдёт его сама.`,
    );
  }
}

function browserArgs(): string[] {
  const { argv } = registry;
  const args = [
    `--window-size=${MIN_WIDTH},${MIN_HEIGHT}`,
    // Scripts would be parsed a second time as soon as an error asks where it stands, and the start has some.
    '--js-flags=--no-enable-lazy-source-positions',
  ];
  if (hasArgvFlag(argv, '--devtools')) args.push('--auto-open-devtools-for-tabs');
  // Let the driver of an automated run join in, and give it what this machine lacks: displays, or power.
  args.push(...argv.filter((argument) => /^--(remote-debugging-port|screen-info|js-flags)=/.test(argument)));
  const enableBackgroundThrottling = !build.IS_PROD && parseBool(readEnvValue('BACKGROUND_THROTTLING'));
  if (enableBackgroundThrottling) return args;
  // The page goes on with its sales, timers and devices while another window covers it.
  return [
    ...args,
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
  ];
}

function takePageLog(window: ShellWindow) {
  window.onText('log', (text) => {
    for (const record of decode(text) as LogRecord[]) logger.log(record);
  });
}

function reloadAfterCrash(window: ShellWindow, hasCrashed: boolean) {
  window.on('gone', (details) => {
    logger.error('Render process gone', details);
    hasCrashed = true;
    window.reload();
  });
  window.on('loaded', () => {
    if (hasCrashed) window.send('crash', 1);
    hasCrashed = false;
  });
}

function reportFailedLoads(window: ShellWindow) {
  window.on('loadFailed', (code) => {
    const description = code.replace('net::ERR_', '').replaceAll('_', ' ').toLowerCase();
    logger.error(`Failed to load page: ${description} (code: ${code})`);
    // The development server may start later than the register.
    if (devServer) setTimeout(() => window.load('index.html'), 500);
  });
}
