import type { EmcInfo, TrackingRule } from '#shared/domain/context.ts';
import type { CountryFieldsUz } from '#shared/domain/goods/assortment.ts';
import type { MarkType, PaymentItemType } from '#shared/domain/goods.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';

/**
 * The service's API as the sales core speaks it; paths are relative to its base address. Sums and prices are whole
 * kopecks, quantities numbers, times "yyyy-MM-dd HH:mm:ss" in Moscow.
 */
export const ServicePath = {
  /** POST `SignInRequest`, answers `SignInAnswer`. Without authorisation, like the registration. */
  signIn: 'auth/signin',
  /** POST `AttachRequest`, answers `SignInAnswer`: a token that names the store. */
  attach: 'auth/attach',
  /** GET, answers `ServicePage<ServiceStore>`. */
  stores: 'admin/retailstore',
  /** GET, answers `ServiceStoreSettings`. */
  storeSettings: 'settings/retailstore',
  /** GET, answers `ServiceConfiguration`. */
  configuration: 'configuration',

  /** POST `LogRequest`: whole lines for the support, in their order. */
  logs: 'rpc/logs',
  /** POST `RegistrationRequest`, without authorisation: the service sends the password by e-mail. */
  registration: 'auth/registration',

  /** GET `PageParams`, each answers a `ServicePage` of its rows. */
  folders: 'entity/productfolder',
  assortment: 'entity/assortment',
  cashiers: 'entity/employee',
  counterparties: 'entity/counterparty',
  discounts: 'entity/discount',
  customerOrders: 'entity/customerorder',

  /** POST a document; a second one of the same `syncId` is answered like the first and changes nothing. */
  sale: 'entity/retaildemand',
  salesReturn: 'entity/retailsalesreturn',
  openShift: 'entity/retailshift',
  closeShift: 'rpc/retailshift/close',
  cashIn: 'entity/retaildrawercashin',
  cashOut: 'entity/retaildrawercashout',
  /** These two speak of currency units, and name what they belong to by `meta`. */
  debtRepayment: 'entity/debtrepayment',
  advancePayment: 'entity/advancepayment',
  /** PUT a keg that was connected to a tap, once as a document. */
  tapConnect: 'rpc/tap/connect',
  /** POST `RecalcRequest`, answers `RecalcAnswer`. */
  recalculate: 'rpc/retaildemand/recalc',
} as const;

export type SignInRequest = { username: string; password: string };
export type AttachRequest = { storeId: string };
export type LogRequest = {
  /** The same for all that is sent at once. */
  sendingId: string;
  /** The register's own log, or that of its fiscal register. */
  source: 'app' | 'fiscal';
  name: string;
  text: string;
};
export type RegistrationRequest = {
  email: string;
  phone: string;
  /** Both ISO 3166-1 alpha-2. */
  country: string;
  region: string;
};
export type SignInAnswer = {
  token: string;
  /** Names the account's own files on this workstation. */
  accountId: string;
  /** Who is signed in, as the screens show him. */
  uid: string;
};

/** `sync`: made by a register, known by the id that it gave; `native`: made at the service. */
export type ServiceMeta = { type: string; id: string; idType: 'native' | 'sync'; href?: string };

export type PageParams = {
  limit?: number;
  offset?: number;
  /** The last id of the page before, for rows come in the order of their ids: unlike an offset this loses none when others go. */
  offsetId?: string;
  /** Only what was changed since this time; `removed` then names what is gone. */
  updatedFrom?: string;
  search?: string;
};

export type ServicePage<Row> = {
  meta: {
    size: number;
    limit: number;
    /** Where the next page begins; absent on the last one. */
    offsetId?: string;
    /** The service's time at this answer: the `updatedFrom` of the next load. */
    moment: string;
  };
  rows: Row[];
  removed?: string[];
};

export type ServiceStore = {
  id: string;
  name: string;
  state: { lastCheckMoment?: string };
  environment: { chequePrinter?: { name: string }; software?: { name: string; version: string } };
};

export type ServiceStoreSettings = {
  id: string;
  name: string;
  address: string;
  organization: {
    name: string;
    inn: string;
    payerVat: boolean;
    advancePaymentVat?: number;
    /** The register's token for the marking system. */
    kktToken?: string;
  };
  cloud: boolean;
  master: boolean;
  /** The cashier to begin with. */
  cashierId: string;
  markingEnabled: boolean;
  chestnyZnakTrackingRules: TrackingRule[];
  sendMarksForCheck: boolean;
  sendMarksToChestnyZnakOnCloud: boolean;
  offlineSaleMode: string;
  isOfflineSaleModeEnabled: boolean;
  piotSettings?: { mode?: string; host?: string };
  localModuleSettings?: { auth?: string; url?: string };
  emcInfo: EmcInfo;
  isAdvancePaymentEnabled: boolean;
  defaultTaxSystem: TaxSystem;
  frRequired: boolean;
  /** Absent: off. */
  autoPrintFiscal?: boolean;
  autoPrintNonFiscal?: boolean;
  priceType: string;
  isOnlineDiscount: boolean;
  tobaccoMrcControlType: string;
  maxDiscountPercent: number;
  controlShippingStock: boolean;
  allowSalesFromReserve: boolean;
  uiControl: {
    controlCashierChoice: boolean;
    qrPayEnabled: boolean;
    requiredBirthdate: boolean;
    requiredEmail: boolean;
    requiredDiscountCardNumber: boolean;
    requiredFio: boolean;
    requiredPhone: boolean;
    requiredSex: boolean;
  };
};

export type ServiceConfiguration = {
  marking__ru: { active: boolean };
  onlineFiscalization?: { active: boolean };
};

export type ServiceFolder = { id: string; name: string; parentId?: string };

export type ServicePack = { id: string; name: string; quantity: number; barcode?: string };

export type ServiceGood = {
  id: string;
  kind: 'product' | 'variant' | 'service' | 'bundle';
  name: string;
  code?: string;
  article?: string;
  folderId?: string;
  barcodes: string[];
  uom: string;
  packaging: 'piece' | 'weight' | 'on-tap';
  /** By the name of the price type. */
  salePrices: Record<string, number>;
  /** Absent without VAT. */
  vat?: number;
  taxSystem?: TaxSystem;
  /** In Uzbekistan. */
  countryFieldsUz?: CountryFieldsUz;
  markType?: MarkType;
  paymentItemType: PaymentItemType;
  ppeType?: string;
  partialDisposal?: boolean;
  isSerialTrackable?: boolean;
  isDiscountProhibited?: boolean;
  packs?: ServicePack[];
  /** Of a bundle. */
  components?: { id: string; kind: ServiceGood['kind']; quantity: number }[];
  /** Of a variant. */
  product?: { id: string; name: string; code?: string };
  /** What the shop writes about it: brand, strength, size. */
  attributes?: string[];
  /** Addresses; the miniature is drawn in lists. */
  image?: { miniature: string; full: string };
  stock?: number;
  reserve?: number;
  favorite?: boolean;
};

export type ServiceCashier = {
  id: string;
  uid: string;
  lastName: string;
  firstName?: string;
  middleName?: string;
};

export type ServiceCounterparty = {
  id: string;
  meta: ServiceMeta;
  name: string;
  phone?: string;
  email?: string;
  inn?: string;
  discountCardNumber?: string;
  description?: string;
  birthDate?: string;
  sex?: string;
  /** His account in the bonus programme; points are whole. */
  bonus?: { programId: string; programName: string; balance: number };
  /** What he owes. */
  debt?: number;
};

/** An automatic discount of the store, in percent. */
export type ServiceDiscount = {
  id: string;
  name: string;
  percent: number;
  /** Of these goods or of all in these folders; of everything when both are absent. */
  goodIds?: string[];
  folderIds?: string[];
  /** Only for these buyers. */
  counterpartyIds?: string[];
};

export type ServiceOrderPosition = { goodId: string; quantity: number; price: number; vat?: number; reserve?: number };

export type ServiceCustomerOrder = {
  id: string;
  name: string;
  moment: string;
  counterpartyId: string;
  state: { name: string; color: string };
  sum: number;
  prepaid: number;
  /** Nothing of it is left to be sold. */
  isSold?: boolean;
  description?: string;
  positions: ServiceOrderPosition[];
};

/** What every document carries: the register's own id makes a second arrival harmless. */
export type ServiceDocument = { syncId: string; moment: string; shiftId: string; cashierId: string };

export type ServiceSale = ServiceDocument & {
  name: string;
  counterpartyId?: string;
  customerOrderId?: string;
  /** The cashier's comment. */
  description?: string;
  /** Of a return: the sale that it takes back. */
  saleSyncId?: string;
  sum: number;
  cash: number;
  noCash: number;
  qr: number;
  prepaid: number;
  debt: number;
  giftCards: { name: string; sum: number }[];
  bonus?: { earned: number; spent: number };
  positions: {
    id: string;
    quantity: number;
    price: number;
    /** Of the whole row, after all discounts. */
    sum: number;
    vat?: number;
    marks?: string[];
  }[];
  /** One for each fiscal document. */
  fiscal: { fnNumber?: string; documentNumber?: string; documentSign?: string; taxSystem?: TaxSystem }[];
};

export type ServiceShift = ServiceDocument & { number: number };
export type ServiceShiftClose = ServiceDocument & { cashSum: number; proceeds: number; returns: number };
export type ServiceCashMove = ServiceDocument & { sum: number; description: string };

export type RecalcRequest = {
  counterpartyId: string;
  transactionType: 'EARN' | 'SPEND';
  /** As many as may be spent when absent. */
  bonusToSpend?: number;
  positions: { id: string; quantity: number; price: number }[];
};

export type RecalcAnswer = {
  /** In the order of the request. */
  positions: { id: string; priceWithDiscount: number; discountPercent: number }[];
  sum: number;
  sumWithoutDiscount: number;
  bonusProgram?: { id: string; name: string };
  /** The customer has to confirm by a code that his points are spent. */
  needVerification?: boolean;
  bonusToEarn: number;
  bonusToSpend: number;
  /** What the points pay. */
  paidWithBonus: number;
  /** Printed under the receipt. */
  receiptText?: string;
};
