import type { apiConnection } from '#api/client.ts';
import type { DravikError } from '#api/errors.ts';
import type { httpClient } from '#api/page/http-client.ts';
import type { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import type * as fiscalCalls from '#fiscal/page/calls.ts';
import type { frdriverTxt } from '#fiscal/page/texts.ts';
import type * as metrics from '#maintenance/metrics/page/metrics.ts';
import type * as login from '#screens/shell/login/index.ts';
import type * as menu from '#screens/shell/menu/index.ts';
import type * as stores from '#screens/shell/stores/index.ts';
import type { isOnTapBeer } from '#shared/domain/goods.ts';
import type { marksService } from '#shared/domain/marks/service.ts';
import type { openExternalUrl } from '#shared/run/registry.ts';
import type { updateAppLanguage } from '#shared/texts/texts.ts';
import type { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import type { accountDbPath, dbApiClient } from '#storage/page/account.ts';
import type { updateGtins } from '#storage/page/assortment.ts';
import type { dbBusClient } from '#storage/page/client.ts';
import type { accountConnection, setQueryDb } from '#storage/page/query.ts';
import type * as kit from '#ui-kit/index.ts';
import type { ApplicationProviders } from './providers.tsx';
import type { initializeRendererSettings } from './start.ts';

/** Everything that the sales application reaches of this page, by its global names. */
export type Bridge = {
  components: {
    ApplicationProviders: typeof ApplicationProviders;
    kit: typeof kit;
    menu: typeof menu;
    stores: typeof stores;
  };
  login: typeof login;
  HttpClient: typeof httpClient;
  api: {
    connection: typeof apiConnection;
    savedSignIn: typeof savedSignInBusClient;
    DravikError: typeof DravikError;
  };
  storage: {
    db: typeof dbBusClient;
    account: typeof dbApiClient;
    accountDbPath: typeof accountDbPath;
    accountConnection: typeof accountConnection;
    setQueryDb: typeof setQueryDb;
    updateGtins: typeof updateGtins;
  };
  metrics: typeof metrics;
  marksService: typeof marksService;
  utils: {
    initializeRendererSettings: typeof initializeRendererSettings;
    isOnTapBeer: typeof isOnTapBeer;
    isCompatibleWithModernShell: typeof isCompatibleWithModernShell;
    showAlert: typeof kit.showAlert;
    openExternalUrl: typeof openExternalUrl;
  };
  i18n: { updateLanguage: typeof updateAppLanguage; frdriverTxt: typeof frdriverTxt };
  fr: { calls: typeof fiscalCalls };
};
