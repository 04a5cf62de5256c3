import { httpClientWithOfflineMode } from '#api/page/clients.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { getSetting, Settings } from '#shared/page/settings/settings.ts';
import { registerAppMiddleware } from '#shared/page/store/store.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { createCheckFactories } from '../check-libraries/factories.ts';
import { providePiotClient } from '../local-module/page/client.ts';
import { chzLocalModuleListenerMiddleware } from '../local-module/page/watch.ts';
import { createChestnyZnak } from '../marks-check/chestny-znak.ts';
import { piotPollMiddleware } from '../piot-diagnostic/page/poll.ts';

export const chestnyZnak = createChestnyZnak({
  fetch: shellFetch,
  offlineClient: httpClientWithOfflineMode,
  getApplicationContext: () => applicationContextService.ac,
  getHostListAddress: () => Settings.get.markingHostListUrl,
  getPiotSdkId: () => getSetting('piotSdkId') ?? '',
});

/** From then on the local module and the ESP service are asked how they are, wherever the store's settings name them. */
export function watchMarkingServices() {
  providePiotClient(chestnyZnak.piotClient);
  registerAppMiddleware(chzLocalModuleListenerMiddleware, piotPollMiddleware);
}

/** The checks by themselves, for callers from outside. */
export const checkFactories = createCheckFactories({
  fetch: shellFetch,
  getHostListAddress: (isDev) => getSetting(isDev ? 'markingHostListDevUrl' : 'markingHostListUrl') ?? '',
});
