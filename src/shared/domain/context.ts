import { appRandomUUID } from '#shared/run/ids.ts';
import type { Decimal } from './decimal.ts';
import type { MarkType, PackagingType } from './goods.ts';
import type { TaxSystem } from './tax-systems.ts';

/** The connected fiscal register as the local settings carry it; its driver keeps more fields of its own. */
export type FiscalRegisterInfo = {
  sn?: string;
  fnNumber?: string;
  firmwareVersion?: string;
  isOfflineMode?: boolean;
  /** The tax systems that it is registered for, the main one first. */
  taxSystems?: TaxSystem[];
  sendNameAndInn?: boolean;
  enableEmergencyMode?: boolean;
  state?: { ffd?: { device?: string; memory?: string }; driverVersion?: string };
  /** In Uzbekistan: the width of the receipts in millimetres. */
  checkSize?: '58' | '80';
  settings: { name?: string; vendor: string; config: { type: string; [setting: string]: unknown } };
};

/** A product as a search tells of it. */
export type FoundProduct = {
  /** An entity id. */
  id: string;
  name: string;
  image?: { miniature: string };
  uom?: string;
  markType?: MarkType;
  packagingType?: PackagingType;
};

export type PaperSize = 'small-size' | 'middle-size' | 'big-size';

/** What the workstation keeps for itself. */
type LocalSettingsSource = {
  /** Offers an additional payment on the sale screen. */
  enabledAdditionalPayment: boolean;
  /** The saved sign-in of the workstation has expired. */
  authTokenExpired: boolean;
  /** Cash in the drawer, in currency units. */
  cashInStore: Decimal;
  fastQuantityInput: boolean;
  fr?: FiscalRegisterInfo;
  lastSyncDate?: Date;
  /** The connected payment terminal's settings; only the payment side reads them. */
  pinpad?: object;
  /** Absent: "big-size". */
  sizePrintPaper?: PaperSize;
};

export type LocalSettings = LocalSettingsSource & {
  isOfflineMode: boolean;
  isFFD_V1_20: boolean;
  FIRMWARE_WITH_CRITICAL_ERROR: boolean;
  /** A part of a marked item may be sold. */
  partialDisposalEnabled: boolean;
  /** The country of the register, absent without one; screens take the workstation's from the settings. */
  country: 'ru' | 'kz' | undefined;
};

function partialDisposal(fr: FiscalRegisterInfo | undefined, isFFD_V1_20: boolean): boolean {
  switch (fr?.settings.config.type) {
    case 'shtrih': {
      const released = fr.firmwareVersion?.match(/:.*:(\d\d)\.(\d\d)\.(\d{4})/);
      return !released || `${released[3]}-${released[2]}-${released[1]}` < '2021-08-26';
    }
    case 'pirit':
      return isFFD_V1_20;
    case 'atol':
      return true;
    default:
      return false;
  }
}

/** The local settings with what follows from the register. */
export function createLocalSettings(source: LocalSettingsSource): LocalSettings {
  const { fr } = source;
  const isFFD_V1_20 = fr?.state?.ffd?.device === '1.20';
  return {
    enabledAdditionalPayment: source.enabledAdditionalPayment,
    authTokenExpired: source.authTokenExpired,
    cashInStore: source.cashInStore,
    fastQuantityInput: source.fastQuantityInput,
    // Absent values keep their keys: the store merges by key, and a register that was taken away would stay.
    fr,
    lastSyncDate: source.lastSyncDate,
    pinpad: source.pinpad,
    sizePrintPaper: source.sizePrintPaper,
    isOfflineMode: fr?.isOfflineMode ?? false,
    isFFD_V1_20,
    FIRMWARE_WITH_CRITICAL_ERROR: fr?.firmwareVersion === '5.8.3',
    partialDisposalEnabled: partialDisposal(fr, isFFD_V1_20),
    country: fr && (fr.settings.vendor === 'shtrikh_kz' ? 'kz' : 'ru'),
  };
}

export const PioTMode = { ESP: 'esp' } as const;

/** Which products go to the marking system; without a packaging list, in every packaging. */
export type TrackingRule = { trackingType: MarkType; packagingType?: ('PIECE' | 'ON_TAP' | 'WEIGHT')[] };

/** The single minimum retail price of tobacco, in kopecks; `currentEmc` holds from `moment` on. */
export type EmcInfo = { moment: string; currentEmc: number; oldEmc: number };

type OrganisationInfo = {
  payerVat: boolean;
  /** The VAT rate of advances in percent. */
  advancePaymentVat?: number;
  /** The register's token for the marking system, its online service and its local module. */
  kktToken?: string;
  /** The seller's taxpayer number. */
  inn?: string;
};

/** The service's settings for the retail store. The sales core always hands over complete records. */
export type RemoteSettings = {
  /** The store works with cloud fiscalisation. */
  cloud?: boolean;
  /** This workstation is the master register of a cloud store. */
  master?: boolean;
  onlineFiscalization?: unknown;
  deviceSettings: {
    frRequired: boolean;
    defaultTaxSystem?: TaxSystem;
    autoPrintFiscal?: boolean;
    autoPrintNonFiscal?: boolean;
  };
  storeInfo: { storeName: string; organisation: OrganisationInfo };
  /** The seller as the receipts of Uzbekistan name him. */
  legalInfo?: { legalTitle?: string; inn?: string; address?: string };
  /** The uuid of the cashier that the store begins with. */
  mainCashierId?: string;

  isMarkingEnabled?: boolean;
  /** "ONLINE": marked goods are sold only while the marking system answers. */
  offlineSaleMode?: string;
  isOfflineSaleModeEnabled?: boolean;
  piotSettings?: { mode?: string; host?: string };
  /** `auth` is the Base64 form of "login:password". */
  localModuleSettings?: { auth?: string; url?: string };
  sendMarksForCheck?: boolean;
  sendMarksToChestnyZnakOnCloud?: boolean;
  chestnyZnakTrackingRules?: TrackingRule[];
  emcInfo?: EmcInfo;

  isAdvancePaymentEnabled?: boolean;
  moneySettings?: {
    priceType?: string;
    isOnlineDiscount?: boolean;
    /** "MrcPrice" or "UserPrice" among others: whose price a pack of tobacco is sold at. */
    tobaccoMrcControlType?: string;
    discountSettings?: { maxPercent?: number };
  };
  stockSettings?: { controlShippingStock?: boolean; allowSalesFromReserve?: boolean };
  uiControl?: {
    controlCashierChoice?: boolean;
    qrPayEnabled?: boolean;
    requiredBirthdate?: boolean;
    requiredEmail?: boolean;
    requiredDiscountCardNumber?: boolean;
    requiredFio?: boolean;
    requiredPhone?: boolean;
    requiredSex?: boolean;
  };
};

export type CashierInfo = {
  /** An entity id. */
  id: string;
  uid: string;
  lastName: string;
  firstName?: string;
  middleName?: string;
};

export type VersionNotice = {
  type: string;
  text: string;
  buttonText?: string;
  /** "update", or "link" together with `link`. */
  onUpdateAction?: string;
  link?: string;
};

/** The managers of the sales core. Those that answer at once keep their data in memory. */
export type Managers = {
  settingsManager: {
    loadLocalSettings(): LocalSettings;
    loadRemoteSettings(): RemoteSettings;
    getPrinterName(): string | undefined;
    updatePrinterName(name: string): Promise<void>;
    updateSizePrintPaper(size: PaperSize): Promise<void>;
    updateAppOptions(options: { enabledAdditionalPayment?: boolean; fastQuantityInput?: boolean }): Promise<void>;
    updateEmergencyModeEnabled(isEnabled: boolean): Promise<void>;
  };
  /** `getMarks`: the marking codes that deferred receipts hold. */
  deferredReceiptManager: { getMarks(): string[] };
  frDriverManager: { clearMarkingCodeValidationResult(): Promise<void> };
  cashierManager: { mainOrFirstCashier(): CashierInfo; selectByUid(uid: string): CashierInfo | undefined };
  shiftManager: { lastShiftStat(): { id: string; isClosed: boolean } | undefined };
  /** Sums are in kopecks. */
  debtRepaymentManager: {
    repayDebt(
      amount: number,
      comment: string,
      counterpartyId: string,
      cashAmount: number,
      nonCashAmount: number,
      /** What the customer gets back of his cash; `cashAmount` is without it. */
      change?: number,
    ): Promise<void>;
  };
  /** Takes an advance as a sale is taken; the service hears of it by this document. */
  advancePaymentClient: { advancePayment(document: object): Promise<unknown> };
  counterpartyManagerRegular: { offlineCount(): number };
  assortmentManager: {
    search(text: string, skip: number, limit: number): Promise<{ data: FoundProduct[] }>;
  };
  versionNotificationManager: {
    updateConfig(config: unknown): void;
    checkForceUpdate(version: string, country: string): unknown;
    checkNotifications(version: string, country: string): VersionNotice | undefined;
  };
};

/** The managers that speak of receipts and marks: the rooms of those say what they are. */
export type SaleManagers = {
  validationQueue: unknown;
  discountManager: unknown;
  demandManagerCloud: unknown;
  demandManagerRegular: unknown;
  posApi: unknown;
};

export type ContextParts<Sale extends SaleManagers = SaleManagers> = Managers & Sale & { authUid: string };

/** The signed-in workstation. Its settings are read anew at each access. */
export type ApplicationContext<Sale extends SaleManagers = SaleManagers> = ContextParts<Sale> & {
  readonly localSettings: LocalSettings;
  readonly remoteSettings: RemoteSettings;
  /** The sales manager of the store's way to fiscalise. */
  readonly demandManager: Sale['demandManagerCloud'] | Sale['demandManagerRegular'];
  retailHasFR(): boolean;
  isVatPayer(): boolean;
};

export function createApplicationContext<Sale extends SaleManagers>(
  parts: ContextParts<Sale>,
): ApplicationContext<Sale> {
  const { settingsManager } = parts;
  return {
    ...parts,
    get localSettings() {
      return settingsManager.loadLocalSettings();
    },
    get remoteSettings() {
      return settingsManager.loadRemoteSettings();
    },
    get demandManager() {
      return settingsManager.loadRemoteSettings().cloud ? parts.demandManagerCloud : parts.demandManagerRegular;
    },
    retailHasFR: () =>
      settingsManager.loadLocalSettings().fr !== undefined ||
      settingsManager.loadRemoteSettings().deviceSettings.frRequired,
    isVatPayer: () => settingsManager.loadRemoteSettings().storeInfo.organisation.payerVat,
  };
}

/** The id of an entity that this workstation creates itself, such as an advance payment. */
export const createStringEntityId = (tag = 'S', entity: string) => `${tag}_${appRandomUUID()}_${entity}`;
