import { deviceTestInterfaces } from '#devices/page/test-interfaces.ts';
import { salesCoreSharedTxt } from '#devices/scales/settings/index.ts';
import { dismissAll } from '#maintenance/notifications/page/alerts.ts';
import { updateAppBusClient } from '#maintenance/update/page/client.ts';
import { notifyOnUpdateDownloaded } from '#maintenance/update/page/listeners.ts';
import { piotDiagnostic } from '#marking/piot-diagnostic/page/bridge.ts';
import * as paymentContent from '#payments/content/index.ts';
import { PinpadVendorFacade } from '#payments/terminals/contract.ts';
import * as assortmentSearch from '#screens/sale/assortment-search/index.ts';
import * as saleScreen from '#screens/sale/index.ts';
import * as receiptEditor from '#screens/sale/receipt-editor/index.ts';
import { cashiersUI } from '#screens/shell/cashiers/index.ts';
import * as history from '#screens/shell/history/index.ts';
import * as login from '#screens/shell/login/index.ts';
import * as menu from '#screens/shell/menu/index.ts';
import * as shift from '#screens/shell/shift/index.ts';
import * as stores from '#screens/shell/stores/index.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { authTxt } from '#shared/texts/auth-txt.ts';
import { commonTxt } from '#shared/texts/common.ts';
import { settingsTxt } from '#shared/texts/settings-txt.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { widgetTxt } from '#shared/texts/widget-txt.ts';
import { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import * as kit from '#ui-kit/index.ts';
import { uiTxt } from '#ui-kit/legacy/dialogs/index.ts';
import * as api from './bridge/api.ts';
import { ApplicationProviders, afterInitializeApplication } from './bridge/application.ts';
import { pinpadSettings, VikiFRSettings, VikiPrintModal } from './bridge/device-screens.ts';
import * as devices from './bridge/devices.ts';
import {
  CustomerOrderButtons,
  customerOrderTxt,
  DebtPaymentModal,
  ExpenseReceipt,
  formatFormData,
  getReceiptSum,
  orderTxt,
} from './bridge/document-screens.ts';
import { fiscalCalls, frdriverTxt } from './bridge/fiscal.ts';
import * as fiscalApi from './bridge/fiscal-api.ts';
import { checkFactories, chestnyZnak, isLocalModuleEnabled } from './bridge/marking.ts';
import { pinpadProviders, pinpads } from './bridge/payments.ts';
import { editReceiptPositionActions, legacyReceiptTxt, receiptActions } from './bridge/receipt.ts';
import {
  CounterpartySearchModal,
  demandTxt,
  MarksCheckStatus,
  PrintGoodCheckButton,
  printingTxt,
  ReceiptOptionsMenu,
  receiptBody,
} from './bridge/sale-screens.ts';
import * as storage from './bridge/storage.ts';
import { enableKaspiMocks } from './mocks/install.ts';
import { uiTestService } from './mocks/ui-test-service.ts';

/** What drivers from outside find on this page, by its global names. The sales application imports the bridge instead. */
export const globals = {
  components: {
    ApplicationProviders,
    assortmentSearch,
    history,
    kit,
    MarksCheckStatus,
    menu,
    payment: paymentContent,
    receiptEditor,
    sale: saleScreen,
    shift,
    stores,
    VikiPrintModal,
    ...(testEnv.IS_CUCUMBER_TESTS && deviceTestInterfaces),
  },
  selectors: { isLocalModuleEnabled },
  PIoTDiagnostic: piotDiagnostic,
  marksService,
  utils: {
    afterInitializeApplication,
    isOnTapBeer,
    isCompatibleWithModernShell,
    showAlert: kit.showAlert,
    dismissAll,
    openExternalUrl,
    notifyOnUpdateDownloaded,
    quickUpdate: updateAppBusClient.quickUpdate,
    setUpdateFeedUrl: updateAppBusClient.setFeedUrl,
    checkAndDownloadUpdateIfNeeded: updateAppBusClient.checkAndDownloadIfNeeded,
  },
  uiComponents: {
    CounterpartySearchModal,
    CustomerOrderButtons,
    DebtPaymentModal,
    DebtRepaymentInfoModal: history.DebtRepaymentInfoModal,
    HistoryDialogReturnUnavailable: history.HistoryDialogReturnUnavailable,
    HistoryOperationButtons: history.HistoryOperationButtons,
    PrintGoodCheckButton,
    ReceiptOptionsMenu,
  },
  pinpads,
  pinpadProviders,
  login,
  PinpadVendorFacade,
  HttpClient: api.httpClient,
  chestnyZnak,
  ...checkFactories,
  receipt: { actions: receiptActions },
  editReceiptPosition: { actions: editReceiptPositionActions },
  receiptBody,
  expenseReceipt: { ExpenseReceipt, utils: { formatFormData, getReceiptSum } },
  cashiersUI,
  i18n: {
    updateLanguage: updateAppLanguage,
    uiTxt,
    commonTxt,
    demandTxt,
    historyTxt: history.historyTxt,
    printingTxt,
    orderTxt,
    customerOrderTxt,
    authTxt,
    coreSharedTxt: salesCoreSharedTxt,
    legacyReceiptTxt,
    frdriverTxt,
    loginTxt: login.loginTxt,
    settingsTxt,
    widgetTxt,
    shiftTxt: shift.shiftTxt,
    pinpadTxt: pinpadSettings.pinpadTxt,
  },
  fr: { calls: fiscalCalls, viki: { VikiFRSettings } },
  api: { ...api, ...fiscalApi },
  devices,
  storage,
  enableKaspiMocks,
  ...(testEnv.IS_UI_TEST && { uiTestService }),
};

export type Globals = typeof globals;
