/*
 * Assembles the one `bridge` object through which the sales application reaches this page's
 * screens, devices, payments, receipt logic and storage. Loading the module already has effects:
 * the notifications get their providers, and a watcher on the payment stage starts to drive the
 * second display. Some members are passed on as imported, others are created here once and shared
 * by whoever uses the bridge, such as the pinpads, the marking check and the goods DAO. Receipt
 * actions are bound to `appStore.dispatch`, so calling one changes this page's store at once,
 * while the receipt selectors come unbound. The device test interfaces join the components only in
 * Cucumber runs.
 */
import { bindActionCreators } from '@reduxjs/toolkit';
import { apiConnection } from '#api/client.ts';
import { DravikError } from '#api/errors.ts';
import * as applicationModule from '#api/page/application-module.ts';
import { httpClient, loadImage } from '#api/page/http-client.ts';
import { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import { deviceTestInterfaces } from '#devices/page/test-interfaces.ts';
import { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
import { scalesBusClient } from '#devices/scales/page/client.ts';
import { followWeight } from '#devices/scales/page/follow-weight.ts';
import { secondDisplayClient, secondDisplaySettingsStore } from '#devices/second-display/page/second-display.ts';
import * as fiscalCalls from '#fiscal/page/calls.ts';
import { frdriverTxt } from '#fiscal/page/texts.ts';
import { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
import { isFeatureFlagEnabled, observeFeatureFlagsState } from '#maintenance/flags/state.ts';
import * as metrics from '#maintenance/metrics/page/metrics.ts';
import { dismissAll, showAlert } from '#maintenance/notifications/page/alerts.ts';
import { provideNotifications } from '#maintenance/notifications/page/app-notify.tsx';
import { createChestnyZnak } from '#marking/marks-check/holder.ts';
import { MarksCheckStatus } from '#marking/marks-check/views/MarksCheckStatus.tsx';
import { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import * as paymentContent from '#payments/content/index.ts';
import * as payments from '#payments/model/payment.ts';
import { PinpadVendorFacade } from '#payments/terminals/contract.ts';
import { createPinpads } from '#payments/terminals/index.ts';
import { baseQuantity } from '#receipt/base-quantity.ts';
import { Mark, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { LoyaltyDiscountRecalcException, NetworkException } from '#receipt/exceptions.ts';
import { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import { sameDiscount } from '#receipt/merge.ts';
import { emptyReceipt } from '#receipt/operations/document.ts';
import { createReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { OnlineRecalcPosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { OnlineRecalcReceipt } from '#receipt/receipts.ts';
import { isNotService } from '#receipt/stock-check.ts';
import { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { legacyReceiptTxt } from '#receipt/texts.ts';
import * as assortmentSearch from '#screens/sale/assortment-search/index.ts';
import * as saleScreen from '#screens/sale/index.ts';
import { closeCode, warnOfOpenCode } from '#screens/sale/payment/qr/index.ts';
import { toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { receiptBody } from '#screens/sale/receipt-body/selection.ts';
import * as receiptEditor from '#screens/sale/receipt-editor/index.ts';
import {
  discountFromField,
  isDiscountWithinLimit,
  positionAmounts,
} from '#screens/sale/receipt-editor/plugins/pricing/amounts.ts';
import { mirrorPosition } from '#screens/sale/receipt-editor/state/mirror.ts';
import {
  editReceiptPositionSlice,
  receiptSelectors,
  receiptSlice,
} from '#screens/sale/receipt-editor/state/receipt-state.ts';
import { ReceiptOptionsMenu } from '#screens/sale/receipt-notices/index.ts';
import { demandTxt } from '#screens/sale/texts/demand-txt.ts';
import * as login from '#screens/shell/login/index.ts';
import * as menu from '#screens/shell/menu/index.ts';
import * as shift from '#screens/shell/shift/index.ts';
import * as stores from '#screens/shell/stores/index.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { commonTxt } from '#shared/texts/common.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import { reloadPage } from '#shell/page/desktop-shell.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { AssortmentDao } from '#storage/assortment-dao.ts';
import { accountDbPath, dbApiClient } from '#storage/page/account.ts';
import { dbBusClient } from '#storage/page/client.ts';
import { accountConnection, setQueryDb } from '#storage/page/query.ts';
import * as kit from '#ui-kit/index.ts';
import { createAfterInitializeApplication } from './after-initialize.ts';
import type { Bridge } from './bridge.ts';
import { sendPosState } from './pos-state.ts';
import { ApplicationProviders } from './providers.tsx';
import { initializeRendererSettings } from './start.ts';

/**
 * These two are needed by name in the wiring below, and `bridge.api` spreads the same module, so
 * both sides work with the same instances. In that spread the keys written after it, such as
 * `connection` and `loadImage`, win over exports of the same name.
 */
const { httpClientWithOfflineMode, onlineStatusService } = applicationModule;

// Runs while the module loads, before `bridge` exists. The component handed over is the same one
// that the bridge offers as `ApplicationProviders`, so a change to those providers reaches both
// users.
provideNotifications(ApplicationProviders);

/**
 * Only the dependencies are fixed here. The resulting function goes out as
 * `bridge.utils.afterInitializeApplication`, and nothing in this module calls it, so the moment of
 * the call is up to the user of the bridge. The reconnection and the resending are wrapped in
 * arrow functions for that reason: passed as plain calls, they would start as soon as the module
 * loads.
 */
const afterInitializeApplication = createAfterInitializeApplication({
  isUiTest: testEnv.IS_UI_TEST,
  // The marking module's diagnostic joins here.
  startDiagnostic() {},
  // The promise goes to `runInBackground` together with a message saying that the customer display
  // isn't connected. The reconnection is not awaited here, so a slow or absent display doesn't
  // hold up the code that asks for it.
  reconnectDisplay: () => runInBackground(secondDisplaySettingsStore.reconnect(), 'Экран покупателя не подключён'),
  onlineStatus: onlineStatusService,
  // Works like the reconnection above: requests kept by the offline client are sent again in the
  // background, with a message of their own saying that the saved requests were not sent.
  retrySend: () => runInBackground(httpClientWithOfflineMode.retrySend(), 'Сохранённые запросы не отправлены'),
  sendPosState,
  watchFlags: observeFeatureFlagsState,
});

// `updates` fires only when the stage changes, whereas watching the store itself would also run at
// once with the current stage. The subscription is never cancelled here, so it lasts as long as
// the page does.
payments.$stage.updates.watch((stage) => {
  // Both conditions count: a sale that reaches `thanks` shows success on the second display, while
  // a return that reaches the same stage has `isDemand` false and shows nothing from here. Other
  // stages are passed over as well.
  if (stage.kind === 'thanks' && stage.isDemand) secondDisplayClient.showResult('success');
});

/** What this page hands to the sales application. */
export const bridge: Bridge = {
  components: {
    ApplicationProviders,
    assortmentSearch,
    kit,
    MarksCheckStatus,
    menu,
    payment: paymentContent,
    receiptEditor,
    sale: saleScreen,
    shift,
    stores,
    ...(testEnv.IS_CUCUMBER_TESTS && deviceTestInterfaces),
  },
  marksService,
  utils: {
    initializeRendererSettings,
    afterInitializeApplication,
    isOnTapBeer,
    isCompatibleWithModernShell,
    showAlert,
    dismissAll,
    openExternalUrl,
    reloadPage,
  },
  uiComponents: { ReceiptOptionsMenu },
  devices: { secondDisplay: secondDisplayClient, qrDisplay: qrDisplayBusClient, scales: scalesBusClient, followWeight },
  pinpads: createPinpads(shellFetch),
  login,
  PinpadVendorFacade,
  HttpClient: httpClient,
  chestnyZnak: createChestnyZnak({
    fetch: shellFetch,
    offlineClient: httpClientWithOfflineMode,
    // A function rather than a value: the context is looked up at each call. Reading `ac` here
    // directly would fix whatever it held while the module was loading, and a later change of
    // context would go unnoticed.
    getApplicationContext: () => applicationContextService.ac,
    // Deferred for the same reason. The settings are initialized asynchronously, so the address
    // must not be read while this object is being built.
    getHostListAddress: () => Settings.get.markingHostListUrl,
  }),
  qrCodes: { closeCode, warnOfOpenCode },
  receipt: {
    actions: bindActionCreators(receiptSlice.actions, appStore.dispatch),
    selectors: receiptSelectors,
  },
  editReceiptPosition: { actions: bindActionCreators(editReceiptPositionSlice.actions, appStore.dispatch) },
  receiptBody,
  i18n: {
    updateLanguage: updateAppLanguage,
    commonTxt,
    demandTxt,
    legacyReceiptTxt,
    frdriverTxt,
    loginTxt: login.loginTxt,
    shiftTxt: shift.shiftTxt,
  },
  fr: { calls: fiscalCalls },

  api: { ...applicationModule, connection: apiConnection, loadImage, savedSignIn: savedSignInBusClient, DravikError },
  flags: { isFeatureFlagEnabled, isBeerKzEnabledForKz },
  marking: { ValidationQueue, createRegisterCheck },
  metrics,
  payments,
  sales: {
    discountFromField,
    isDiscountWithinLimit,
    positionAmounts,
    createReceiptOperations,
    emptyReceipt,
    mirrorPosition,
    toReceiptRows,
    withFields,
    Mark,
    Quantity,
    QuantityWithMark,
    isNotService,
    sameDiscount,
    Cash,
    baseQuantity,
    writeReceipt,
    readReceipt,
    recalcOfflineReceipt,
    OnlineRecalcReceipt,
    OnlineRecalcPosition,
    NetworkException,
    LoyaltyDiscountRecalcException,
  },
  storage: {
    db: dbBusClient,
    account: dbApiClient,
    accountDbPath,
    accountConnection,
    setQueryDb,
    goods: new AssortmentDao(dbBusClient),
  },
};
