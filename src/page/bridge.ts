/*
 * Declares one object type and nothing that runs: every import is `import type`, so loading this
 * module loads none of the modules it names. Most entries take their shape from the real export
 * through `typeof`, so a changed signature in a source module changes the bridge with no edit
 * here. The keys, by contrast, are written by hand and often differ from the export names. A
 * namespace import carries over all exports of its module, a named import just one, and `Pick`
 * narrows a namespace to the listed names.
 */
import type { apiConnection } from '#api/client.ts';
import type { DravikError } from '#api/errors.ts';
import type * as applicationModule from '#api/page/application-module.ts';
import type { httpClient, loadImage } from '#api/page/http-client.ts';
import type { savedSignInBusClient } from '#api/page/saved-sign-in.ts';
import type { deviceTestInterfaces } from '#devices/page/test-interfaces.ts';
import type { qrDisplayBusClient } from '#devices/qr-display/page/client.ts';
import type { scalesBusClient } from '#devices/scales/page/client.ts';
import type { followWeight } from '#devices/scales/page/follow-weight.ts';
import type { secondDisplayClient } from '#devices/second-display/page/second-display.ts';
import type * as fiscalCalls from '#fiscal/page/calls.ts';
import type { frdriverTxt } from '#fiscal/page/texts.ts';
import type { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
import type { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import type * as metrics from '#maintenance/metrics/page/metrics.ts';
import type { dismissAll, showAlert } from '#maintenance/notifications/page/alerts.ts';
import type { ChestnyZnak } from '#marking/marks-check/holder.ts';
import type { MarksCheckStatus } from '#marking/marks-check/views/MarksCheckStatus.tsx';
import type { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import type { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import type * as paymentContent from '#payments/content/index.ts';
import type * as payments from '#payments/model/payment.ts';
import type { PinpadVendorFacade } from '#payments/terminals/contract.ts';
import type { createPinpads } from '#payments/terminals/index.ts';
import type { baseQuantity } from '#receipt/base-quantity.ts';
import type { Mark, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import type { LoyaltyDiscountRecalcException, NetworkException } from '#receipt/exceptions.ts';
import type { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import type { sameDiscount } from '#receipt/merge.ts';
import type { emptyReceipt } from '#receipt/operations/document.ts';
import type { createReceiptOperations } from '#receipt/operations/index.ts';
import type { Cash } from '#receipt/paid-sum.ts';
import type { OnlineRecalcPosition } from '#receipt/positions.ts';
import type { withFields } from '#receipt/produce.ts';
import type { OnlineRecalcReceipt } from '#receipt/receipts.ts';
import type { isNotService } from '#receipt/stock-check.ts';
import type { readReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import type { legacyReceiptTxt } from '#receipt/texts.ts';
import type * as assortmentSearch from '#screens/sale/assortment-search/index.ts';
import type * as saleScreen from '#screens/sale/index.ts';
import type * as qrPayment from '#screens/sale/payment/qr/index.ts';
import type { toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import type { receiptBody } from '#screens/sale/receipt-body/selection.ts';
import type * as receiptEditor from '#screens/sale/receipt-editor/index.ts';
import type * as positionAmounts from '#screens/sale/receipt-editor/plugins/pricing/amounts.ts';
import type { mirrorPosition } from '#screens/sale/receipt-editor/state/mirror.ts';
import type {
  editReceiptPositionSlice,
  receiptSelectors,
  receiptSlice,
} from '#screens/sale/receipt-editor/state/receipt-state.ts';
import type { ReceiptOptionsMenu } from '#screens/sale/receipt-notices/index.ts';
import type { demandTxt } from '#screens/sale/texts/demand-txt.ts';
import type * as login from '#screens/shell/login/index.ts';
import type * as menu from '#screens/shell/menu/index.ts';
import type * as shift from '#screens/shell/shift/index.ts';
import type * as stores from '#screens/shell/stores/index.ts';
import type { isOnTapBeer } from '#shared/domain/goods.ts';
import type { marksService } from '#shared/domain/marks/service.ts';
import type { openExternalUrl } from '#shared/run/registry.ts';
import type { commonTxt } from '#shared/texts/common.ts';
import type { updateAppLanguage } from '#shared/texts/texts.ts';
import type { isCompatibleWithModernShell } from '#shared/utils/versions.ts';
import type { AssortmentDao } from '#storage/assortment-dao.ts';
import type { accountDbPath, dbApiClient } from '#storage/page/account.ts';
import type { dbBusClient } from '#storage/page/client.ts';
import type { accountConnection, setQueryDb } from '#storage/page/query.ts';
import type * as kit from '#ui-kit/index.ts';
import type { ApplicationProviders } from './providers.tsx';
import type { initializeRendererSettings } from './start.ts';

/** Everything that the sales application reaches of this page, by its global names. */
export type Bridge = {
  /**
   * Mixes two kinds of entry. `ApplicationProviders` and `MarksCheckStatus` are single exports,
   * while entries such as `kit`, `menu` and `sale` are whole module namespaces, whose members sit
   * one level deeper. Adding an export to one of those index modules widens this type, and
   * removing one narrows it.
   */
  components: {
    ApplicationProviders: typeof ApplicationProviders;
    kit: typeof kit;
    menu: typeof menu;
    payment: typeof paymentContent;
    assortmentSearch: typeof assortmentSearch;
    MarksCheckStatus: typeof MarksCheckStatus;
    receiptEditor: typeof receiptEditor;
    sale: typeof saleScreen;
    shift: typeof shift;
    /**
     * `Partial` makes each device test interface optional, so the object may be built without them
     * and a reader has to allow for undefined. The keys declared above stay required.
     */
    stores: typeof stores;
  } & Partial<typeof deviceTestInterfaces>;
  marksService: typeof marksService;
  utils: {
    initializeRendererSettings: typeof initializeRendererSettings;
    /**
     * Written out by hand because the function is not an export of its own:
     * `createAfterInitializeApplication` returns it from a closure that remembers whether the
     * one-time part has run. The object should hold one such function; making a new one for each
     * call would register the listeners again.
     */
    afterInitializeApplication(): void;
    isOnTapBeer: typeof isOnTapBeer;
    isCompatibleWithModernShell: typeof isCompatibleWithModernShell;
    showAlert: typeof showAlert;
    dismissAll: typeof dismissAll;
    openExternalUrl: typeof openExternalUrl;
    /** Loads this page anew, with nothing left in its memory. */
    reloadPage(): Promise<unknown>;
  };
  uiComponents: { ReceiptOptionsMenu: typeof ReceiptOptionsMenu };
  devices: {
    /**
     * These keys drop the suffixes of the exports behind them, so `secondDisplay` is
     * `secondDisplayClient` and `qrDisplay` is `qrDisplayBusClient`. Renaming an export needs a
     * change only on the right-hand side, while renaming a key changes what callers have to write.
     */
    secondDisplay: typeof secondDisplayClient;
    qrDisplay: typeof qrDisplayBusClient;
    scales: typeof scalesBusClient;
    followWeight: typeof followWeight;
  };
  /**
   * Holds what the factory returns, not the factory, so the pinpads are already created when the
   * bridge is filled. Compare `createReceiptOperations` under `sales`, where the caller gets the
   * factory itself.
   */
  pinpads: ReturnType<typeof createPinpads>;
  login: typeof login;
  PinpadVendorFacade: typeof PinpadVendorFacade;
  /**
   * Despite the capital letter, this is the value exported as `httpClient`.
   */
  HttpClient: typeof httpClient;
  /**
   * No `typeof` here: the entry is an object of type `ChestnyZnak`, not the export that bears the
   * name.
   */
  chestnyZnak: ChestnyZnak;
  /**
   * Only these two names of the QR payment module are visible. The keys are checked against its
   * exports, so renaming one there fails to compile here.
   */
  qrCodes: Pick<typeof qrPayment, 'closeCode' | 'warnOfOpenCode'>;
  /** The actions are bound to the page's store. */
  receipt: { actions: typeof receiptSlice.actions; selectors: typeof receiptSelectors };
  /**
   * Unlike `receipt`, this offers no selectors for its slice.
   */
  editReceiptPosition: { actions: typeof editReceiptPositionSlice.actions };
  receiptBody: typeof receiptBody;
  i18n: {
    updateLanguage: typeof updateAppLanguage;
    commonTxt: typeof commonTxt;
    demandTxt: typeof demandTxt;
    legacyReceiptTxt: typeof legacyReceiptTxt;
    frdriverTxt: typeof frdriverTxt;
    /**
     * Read through the `login` namespace, so the same texts are also reachable as `login.loginTxt`
     * on the bridge. `shiftTxt` likewise repeats `components.shift.shiftTxt`.
     */
    loginTxt: typeof login.loginTxt;
    shiftTxt: typeof shift.shiftTxt;
  };
  fr: { calls: typeof fiscalCalls };

  /**
   * The application module's exports lie flat beside the four names added below. An intersection
   * does not override: if that module also exported a `connection`, the entry would have to
   * satisfy both types at once.
   */
  api: typeof applicationModule & {
    connection: typeof apiConnection;
    loadImage: typeof loadImage;
    savedSignIn: typeof savedSignInBusClient;
    DravikError: typeof DravikError;
  };
  flags: {
    isFeatureFlagEnabled: typeof isFeatureFlagEnabled;
    isBeerKzEnabledForKz: typeof isBeerKzEnabledForKz;
  };
  /**
   * Both are handed over as values, the queue export itself and the function that creates a
   * register check, so the caller does the creating.
   */
  marking: { ValidationQueue: typeof ValidationQueue; createRegisterCheck: typeof createRegisterCheck };
  metrics: typeof metrics;
  payments: typeof payments;
  /**
   * `positionAmounts` is used in two senses: after `typeof` it is the module namespace, and in
   * quotes it is one export of that module.
   */
  sales: Pick<typeof positionAmounts, 'discountFromField' | 'isDiscountWithinLimit' | 'positionAmounts'> & {
    createReceiptOperations: typeof createReceiptOperations;
    emptyReceipt: typeof emptyReceipt;
    mirrorPosition: typeof mirrorPosition;
    toReceiptRows: typeof toReceiptRows;
    withFields: typeof withFields;
    Mark: typeof Mark;
    Quantity: typeof Quantity;
    QuantityWithMark: typeof QuantityWithMark;
    isNotService: typeof isNotService;
    sameDiscount: typeof sameDiscount;
    Cash: typeof Cash;
    baseQuantity: typeof baseQuantity;
    writeReceipt: typeof writeReceipt;
    readReceipt: typeof readReceipt;
    recalcOfflineReceipt: typeof recalcOfflineReceipt;
    OnlineRecalcReceipt: typeof OnlineRecalcReceipt;
    OnlineRecalcPosition: typeof OnlineRecalcPosition;
    /**
     * `typeof` passes the exception itself rather than the type of a thrown object, so a caller
     * can test with `instanceof` against the page's own copy. A second copy of the same code would
     * not match.
     */
    NetworkException: typeof NetworkException;
    LoyaltyDiscountRecalcException: typeof LoyaltyDiscountRecalcException;
  };
  storage: {
    db: typeof dbBusClient;
    account: typeof dbApiClient;
    accountDbPath: typeof accountDbPath;
    accountConnection: typeof accountConnection;
    setQueryDb: typeof setQueryDb;
    /**
     * An `AssortmentDao` object ready for use, whereas the neighbours with `typeof` mirror module
     * exports.
     */
    goods: AssortmentDao;
  };
};
