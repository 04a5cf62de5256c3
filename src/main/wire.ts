import { setTimeout as pause } from 'node:timers/promises';
import { createSyncBus } from '#api/sync/main/bus.ts';
import { scalesProcess } from '#devices/scales/main/proxy.ts';
import { createFrWorkerHost } from '#fiscal/main/worker-host.ts';
import { createEnvCheckBus } from '#maintenance/env-check/main/bus.ts';
import { syncMetric } from '#maintenance/metrics/main/metrics.ts';
import { logger } from '#shared/logger/logger.ts';
import { corsEnvData } from '#shared/run/build.ts';
import { openExternalUrl, restart } from '#shared/run/registry.ts';
import { serveWebRequests } from '#shell/node/http.ts';
import { serveMenu } from '#shell/node/menu.ts';
import { servePrinters } from '#shell/node/printers.ts';
import { serveRequest } from '#shell/node/requests.ts';
import { tryDatabase } from '#storage/main/database.ts';
import { registerBuses } from './buses.ts';
import { cashiersPage } from './cashiers-page.ts';
import { enableCorsProxyForDev } from './dev-proxy.ts';
import { Settings } from './settings.ts';

/** How long the browser takes to write down what a page keeps, in milliseconds; one that ends sooner may lose it. */
const KEPT_AFTER = 1500;

/** Makes everything of which the main process has one, and opens it to the pages. Answers how to bring it to rest. */
export function wireServices(browser: string) {
  const fiscal = createFrWorkerHost();
  // The requests of our pages leave from here without an origin, and the development proxy asks for one or the other.
  const headers: Record<string, string> = corsEnvData.corsProxyPrefix ? { 'x-requested-with': 'XMLHttpRequest' } : {};
  const webFetch = serveWebRequests(headers);
  registerBuses(
    () => {
      const { piritPassword, testRegisterPaper, errorReportUrl } = Settings.get.settingsObject;
      return fiscal.getWorkerInstance({
        country: Settings.get.country,
        piritPassword,
        testRegisterPaper,
        errorReportUrl,
      });
    },
    { fetch: webFetch, getInterval: () => Settings.get.updateInterval, tryDatabase, ...cashiersPage },
  );
  const { envCheckBus, resetEnvCheckWorker } = createEnvCheckBus(() => Settings.get.settingsObject);
  envCheckBus.register();
  createSyncBus({
    settings: Settings.get,
    send: webFetch,
    headers,
    onStage: (stage, step, type) => syncMetric.mark(`${stage}_${step}`, { type }),
  }).register();
  serveRequest('shell:open-external', ([url]) => openExternalUrl(String(url)));
  serveRequest('shell:relaunch', async () => {
    await pause(KEPT_AFTER);
    restart();
  });
  serveRequest('shell:reload', (_, page) => page.reload());
  serveRequest('shell:show-popup', ([address], page) => page.showPopup(String(address)));
  serveRequest('shell:close-popup', ([address], page) => page.closePopup(String(address)));
  serveMenu();
  servePrinters({
    browser,
    getFolder: () => Settings.get.settingsObject.testPrinterFolder,
    onUnlisted: (failure) => logger.info('Список принтеров не получен', failure),
  });
  enableCorsProxyForDev();
  return { stop: () => Promise.all([fiscal.terminateWorker(), scalesProcess.reset(), resetEnvCheckWorker()]) };
}
