import type { apiConnection } from '#api/client.ts';
import type { DravikError } from '#api/errors.ts';
import type * as applicationModule from '#api/page/application-module.ts';
import type { httpClient } from '#api/page/http-client.ts';
import type { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import type * as fiscalCalls from '#fiscal/page/calls.ts';
import type { frdriverTxt } from '#fiscal/page/texts.ts';
import type * as metrics from '#maintenance/metrics/page/metrics.ts';
import type { dismissAll, showAlert } from '#maintenance/notifications/alerts.ts';
import type { ChestnyZnak } from '#marking/marks-check/holder.ts';
import type { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import type { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import type { baseQuantity } from '#receipt/base-quantity.ts';
import type { LoyaltyDiscountRecalcException, NetworkException } from '#receipt/exceptions.ts';
import type { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import type { Cash } from '#receipt/paid-sum.ts';
import type { OnlineRecalcPosition } from '#receipt/positions.ts';
import type { OnlineRecalcReceipt } from '#receipt/receipts.ts';
import type { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import type {
  editReceiptPositionSlice,
  receiptSelectors,
  receiptSlice,
} from '#screens/sale/receipt-editor/state/receipt-state.ts';
import type * as login from '#screens/shell/login/index.ts';
import type * as menu from '#screens/shell/menu/index.ts';
import type * as shift from '#screens/shell/shift/index.ts';
import type * as stores from '#screens/shell/stores/index.ts';
import type { isOnTapBeer } from '#shared/domain/goods.ts';
import type { marksService } from '#shared/domain/marks/service.ts';
import type { openExternalUrl } from '#shared/run/registry.ts';
import type { updateAppLanguage } from '#shared/texts/texts.ts';
import type { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import type { AssortmentDao } from '#storage/assortment-dao.ts';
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
    shift: typeof shift;
    stores: typeof stores;
  };
  marksService: typeof marksService;
  utils: {
    initializeRendererSettings: typeof initializeRendererSettings;
    afterInitializeApplication(): void;
    isOnTapBeer: typeof isOnTapBeer;
    isCompatibleWithModernShell: typeof isCompatibleWithModernShell;
    showAlert: typeof showAlert;
    dismissAll: typeof dismissAll;
    openExternalUrl: typeof openExternalUrl;
    /** Loads this page anew, with nothing left in its memory. */
    reloadPage(): Promise<unknown>;
  };
  login: typeof login;
  HttpClient: typeof httpClient;
  chestnyZnak: ChestnyZnak;
  /** The actions are bound to the page's store. */
  receipt: { actions: typeof receiptSlice.actions; selectors: typeof receiptSelectors };
  editReceiptPosition: { actions: typeof editReceiptPositionSlice.actions };
  i18n: {
    updateLanguage: typeof updateAppLanguage;
    frdriverTxt: typeof frdriverTxt;
    loginTxt: typeof login.loginTxt;
    shiftTxt: typeof shift.shiftTxt;
  };
  fr: { calls: typeof fiscalCalls };

  api: typeof applicationModule & {
    connection: typeof apiConnection;
    savedSignIn: typeof savedSignInBusClient;
    DravikError: typeof DravikError;
  };
  marking: { ValidationQueue: typeof ValidationQueue; createRegisterCheck: typeof createRegisterCheck };
  metrics: typeof metrics;
  sales: {
    Cash: typeof Cash;
    baseQuantity: typeof baseQuantity;
    writeReceipt: typeof writeReceipt;
    readReceipt: typeof readReceipt;
    recalcOfflineReceipt: typeof recalcOfflineReceipt;
    OnlineRecalcReceipt: typeof OnlineRecalcReceipt;
    OnlineRecalcPosition: typeof OnlineRecalcPosition;
    NetworkException: typeof NetworkException;
    LoyaltyDiscountRecalcException: typeof LoyaltyDiscountRecalcException;
  };
  storage: {
    db: typeof dbBusClient;
    account: typeof dbApiClient;
    accountDbPath: typeof accountDbPath;
    accountConnection: typeof accountConnection;
    setQueryDb: typeof setQueryDb;
    updateGtins: typeof updateGtins;
    goods: AssortmentDao;
  };
};
