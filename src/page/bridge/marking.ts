/*
 * Creates the page's chestnyZnak object on import, hands its piotClient to the local module and
 * registers two middlewares with the store. Settings and the application context go in as
 * functions, so they are read when asked for and not while the module loads. The exported
 * checkFactories use the same shellFetch but get neither the offline client nor the context.
 */
import { httpClientWithOfflineMode } from '#api/page/application-module.ts';
import { createCheckFactories } from '#marking/check-libraries/factories.ts';
import { providePiotClient } from '#marking/local-module/page/client.ts';
import { chzLocalModuleListenerMiddleware } from '#marking/local-module/page/watch.ts';
import { createChestnyZnak } from '#marking/marks-check/holder.ts';
import { piotPollMiddleware } from '#marking/piot-diagnostic/page/poll.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { getSetting, Settings } from '#shared/page/settings/settings.ts';
import { registerAppMiddleware } from '#shared/page/store/store.ts';
import { shellFetch } from '#shell/page/fetch.ts';

export { isLocalModuleEnabled } from '#marking/local-module/page/selectors.ts';
export { PRICE_RULES } from '#marking/marks-check/min-price.ts';
export { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
export { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';

export const chestnyZnak = createChestnyZnak({
  fetch: shellFetch,
  offlineClient: httpClientWithOfflineMode,
  // A copy of ac taken here would stay as it was when the module loaded.
  getApplicationContext: () => applicationContextService.ac,
  getHostListAddress: () => Settings.get.markingHostListUrl,
  getPiotSdkId: () => getSetting('piotSdkId') ?? '',
});
// Has to follow the creation above, because the client is a property of that object.
providePiotClient(chestnyZnak.piotClient);
registerAppMiddleware(chzLocalModuleListenerMiddleware, piotPollMiddleware);

/** The checks by themselves, for callers from outside. */
export const checkFactories = createCheckFactories({
  fetch: shellFetch,
  // The caller picks the list: true reads markingHostListDevUrl, false markingHostListUrl. An
  // unset address becomes an empty string.
  getHostListAddress: (isDev) => getSetting(isDev ? 'markingHostListDevUrl' : 'markingHostListUrl') ?? '',
});
