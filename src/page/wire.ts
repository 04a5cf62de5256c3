import { apiConnection } from '#api/client.ts';
import { DravikError } from '#api/errors.ts';
import { httpClient } from '#api/page/http-client.ts';
import { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import * as fiscalCalls from '#fiscal/page/calls.ts';
import { frdriverTxt } from '#fiscal/page/texts.ts';
import * as metrics from '#maintenance/metrics/page/metrics.ts';
import * as login from '#screens/shell/login/index.ts';
import * as menu from '#screens/shell/menu/index.ts';
import * as stores from '#screens/shell/stores/index.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import { accountDbPath, dbApiClient } from '#storage/page/account.ts';
import { updateGtins } from '#storage/page/assortment.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { accountConnection, setQueryDb } from '#storage/page/query.ts';
import * as kit from '#ui-kit/index.ts';
import type { Bridge } from './bridge.ts';
import { ApplicationProviders } from './providers.tsx';
import { initializeRendererSettings } from './start.ts';

/** What this page hands to the sales application. */
export const bridge: Bridge = {
  components: { ApplicationProviders, kit, menu, stores },
  login,
  HttpClient: httpClient,
  api: { connection: apiConnection, savedSignIn: savedSignInBusClient, DravikError },
  storage: { db: dbBusClient, account: dbApiClient, accountDbPath, accountConnection, setQueryDb, updateGtins },
  metrics,
  marksService,
  utils: {
    initializeRendererSettings,
    isOnTapBeer,
    isCompatibleWithModernShell,
    showAlert: kit.showAlert,
    openExternalUrl,
  },
  i18n: { updateLanguage: updateAppLanguage, frdriverTxt },
  fr: { calls: fiscalCalls },
};
