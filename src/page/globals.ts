/*
 * Collects in one object the components, clients, texts and test helpers that entry.tsx copies
 * onto globalThis. Each top-level key thus becomes a global name, and checkFactories adds its own
 * keys at that same level. The entries are the objects the page itself works with, so a driver
 * that calls receipt.actions changes the receipt in the running application's store. Two parts
 * depend on the kind of run: the device test interfaces and uiTestService, whose flags are read
 * once, when the module is evaluated. Renaming a key breaks whoever uses it by name from outside,
 * and the type check can't notice that.
 */
import { httpClient } from '#api/page/http-client.ts';
import { deviceTestInterfaces } from '#devices/page/test-interfaces.ts';
import { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
import { scalesBusClient } from '#devices/scales/page/client.ts';
import { salesCoreSharedTxt } from '#devices/scales/settings/index.ts';
import * as fiscalCalls from '#fiscal/page/calls.ts';
import { frdriverTxt } from '#fiscal/page/texts.ts';
import { VikiPrintModal } from '#fiscal/page/viki/modal.tsx';
import { VikiFRSettings } from '#fiscal/page/viki/settings.tsx';
import { dismissAll } from '#maintenance/notifications/page/alerts.ts';
import { updateAppBusClient } from '#maintenance/update/page/client.ts';
import { notifyOnUpdateDownloaded } from '#maintenance/update/page/listeners.ts';
import { isLocalModuleEnabled } from '#marking/local-module/page/selectors.ts';
import { MarksCheckStatus } from '#marking/marks-check/views/MarksCheckStatus.tsx';
import { checkFactories, chestnyZnak } from '#marking/page/checks.ts';
import { piotDiagnostic } from '#marking/piot-diagnostic/page/diagnostic.ts';
import * as paymentContent from '#payments/content/index.ts';
import * as pinpadSettings from '#payments/terminals/connect/index.ts';
import { PinpadVendorFacade } from '#payments/terminals/contract.ts';
import { pinpadProviders, pinpads } from '#payments/terminals/page/pinpads.ts';
import { CounterpartySearchModal } from '#screens/documents/counterparty/index.ts';
import { CustomerOrderButtons, customerOrderTxt } from '#screens/documents/customer-order/index.ts';
import { DebtPaymentModal } from '#screens/documents/debt-repayment/index.ts';
import { ExpenseReceipt, formatFormData, getReceiptSum } from '#screens/documents/expense-receipt/index.ts';
import { orderTxt } from '#screens/documents/orders/index.ts';
import * as assortmentSearch from '#screens/sale/assortment-search/index.ts';
import * as saleScreen from '#screens/sale/index.ts';
import { PrintGoodCheckButton, printingTxt } from '#screens/sale/printing/index.ts';
import { receiptBody } from '#screens/sale/receipt-body/selection.ts';
import * as receiptEditor from '#screens/sale/receipt-editor/index.ts';
import { editReceiptPositionActions, receiptActions } from '#screens/sale/receipt-editor/state/receipt-state.ts';
import { ReceiptOptionsMenu } from '#screens/sale/receipt-notices/index.ts';
import { demandTxt } from '#screens/sale/texts/demand-txt.ts';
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
import { dbBusClient } from '#storage/page/client.ts';
import * as kit from '#ui-kit/index.ts';
import { uiTxt } from '#ui-kit/legacy/dialogs/index.ts';
import { enableKaspiMocks } from './mocks/install.ts';
import { uiTestService } from './mocks/ui-test-service.ts';
import { ApplicationProviders } from './providers.tsx';

/** What drivers from outside find on this page, by its global names. The sales application imports what it needs. */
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
  HttpClient: httpClient,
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
    frdriverTxt,
    loginTxt: login.loginTxt,
    settingsTxt,
    widgetTxt,
    shiftTxt: shift.shiftTxt,
    pinpadTxt: pinpadSettings.pinpadTxt,
  },
  fr: { calls: fiscalCalls, viki: { VikiFRSettings } },
  devices: { qrDisplayBusClient, scalesBusClient },
  storage: { dbBusClient },
  enableKaspiMocks,
  ...(testEnv.IS_UI_TEST && { uiTestService }),
};

/**
 * Derived from the object, so a key added or renamed above changes the type and there is no second
 * list to keep in step. A part spread under a boolean flag, such as uiTestService, becomes
 * optional here: when the flag is false the key doesn't exist, and a typed caller has to allow for
 * undefined. The order of keys above matters as well, since the later one wins. A check factory
 * named pinpads would replace the pinpads written before the spread, while one named receipt would
 * be replaced by the receipt written after it.
 */
export type Globals = typeof globals;
