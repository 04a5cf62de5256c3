import { createLocalSettings, type RemoteSettings } from '#shared/domain/context.ts';
import { COUNTRIES } from '#shared/domain/country.ts';
import { Decimal, type DecimalSource } from '#shared/domain/decimal.ts';
import { type AssortmentRecord, Product } from '#shared/domain/goods/assortment.ts';
import { LocalItem } from '#shared/domain/goods/items.ts';
import { SingleItemAvailability } from '#shared/domain/goods/stock.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { DEFAULT_LOCAL_SETTINGS } from '#shared/domain/local-settings.fixture.ts';
import type { TaxSystem } from '#shared/domain/tax-systems.ts';
import { recalcOfflineReceipt } from './final-receipts.ts';
import type { DemandManager, MarkQueue, ReceiptHost } from './host.ts';
import { emptyReceipt } from './operations/document.ts';
import { createReceiptOperations } from './operations/index.ts';
import type { Receipt } from './receipts.ts';

export const decimal = (value: DecimalSource) => new Decimal(value);

/**
 * Shared by the whole module and not reset by `openShop`, so ids stay distinct across shops, while
 * a product's name depends on how many were made before it.
 */
let count = 0;

/** A product of the test shop; its price is in currency units. */
export function product({
  price = 100,
  stock,
  ...record
}: Partial<AssortmentRecord> & { price?: DecimalSource; stock?: DecimalSource } = {}): LocalItem {
  // The increment must come before the name is built, so that both carry the same number: the
  // first product ends in `1_Product` and is called `Товар 1`.
  const id = `M_${String(++count).padStart(36, '0')}_Product`;
  const assortment = new Product({
    id,
    name: `Товар ${count}`,
    packagingType: PackagingType.Piece,
    isDiscountProhibited: false,
    salePrices: new Map([['retail', decimal(price)]]),
    ...record,
  });
  // A stock of 0 becomes a real zero, while an omitted one stays `undefined`, so a test can tell
  // the two apart. The id is read from the built product, because `record` may have replaced the
  // generated one.
  return new LocalItem(
    assortment,
    new SingleItemAvailability(assortment.id, stock === undefined ? undefined : decimal(stock)),
  );
}

/**
 * The id comes from the quantity alone, so two packs of equal size on one product would share it.
 */
export const pack = (quantity: DecimalSource, barcode?: string) => ({
  id: `pack-${quantity}`,
  name: `Упаковка ${quantity}`,
  quantity: decimal(quantity),
  barcode,
});

/**
 * An empty object gives a working shop; each field replaces one default answer of the host.
 */
export interface ShopOptions {
  taxSystems?: TaxSystem[];
  sendNameAndInn?: boolean;
  remote?: Partial<RemoteSettings>;
  queue?: MarkQueue;
  usesEditorMerge?: boolean;
  isBeerKz?: boolean;
  clearRegister?: () => Promise<void>;
  recalcOnlineReceipt?: DemandManager['recalcOnlineReceipt'];
  discounts?: ReadonlyMap<string, Decimal>;
  deferredMarks?: string[];
}

/**
 * `fr` is replaced as a whole, so no register field of the default settings remains unless it is
 * repeated here.
 */
const register = ({ taxSystems = [], sendNameAndInn }: ShopOptions) =>
  createLocalSettings({
    ...DEFAULT_LOCAL_SETTINGS,
    fr: {
      taxSystems,
      sendNameAndInn,
      state: { ffd: { device: '1.20' } },
      settings: { vendor: 'test', config: { type: 'pirit' } },
    },
  });

/** A workstation that holds one receipt in memory, with the real operations on it. */
export function openShop(options: ShopOptions = {}) {
  const cashier = { id: 'M_cashier', uid: 'main', lastName: 'Иванова' };
  let receipt: Receipt = emptyReceipt(cashier, true, true);
  /** What the customer display showed, the last of it last. */
  const shown: (Receipt | undefined)[] = [];
  const alerts: string[] = [];
  const queued: Parameters<MarkQueue['addMarks']>[0][] = [];
  const removed: string[] = [];

  // Offline sums use the real calculation. Online recalculation rejects unless the test supplies
  // one, which also lets a test play a service that fails.
  const demandManager: DemandManager = {
    recalcOfflineReceipt,
    recalcOnlineReceipt: options.recalcOnlineReceipt ?? (() => Promise.reject(new Error('Нет сервиса'))),
  };
  // The merge is shallow: passing `storeInfo` with one field drops the default organisation and
  // store name.
  const remoteSettings = {
    deviceSettings: { frRequired: true },
    storeInfo: { storeName: 'Лавка', organisation: { payerVat: true } },
    moneySettings: { priceType: 'retail' },
    stockSettings: { controlShippingStock: true },
    ...options.remote,
  };
  const host: ReceiptHost = {
    getState: () => receipt,
    // The assignment runs before the promise is returned, so `getState` gives the new receipt even
    // if the caller has not awaited yet.
    setState: async (next) => {
      receipt = next;
    },
    ac: {
      localSettings: register(options),
      remoteSettings,
      cashierManager: { mainOrFirstCashier: () => cashier, selectByUid: () => undefined },
      deferredReceiptManager: { getMarks: () => options.deferredMarks ?? [] },
      frDriverManager: { clearMarkingCodeValidationResult: options.clearRegister ?? (async () => {}) },
      validationQueue: options.queue ?? {
        // These fill `queued` and `removed`; with a queue from the options both arrays stay empty.
        addMarks: async (request) => void queued.push(request),
        checkAgain: async () => {},
        removeMark: async (code) => void removed.push(code),
        clean: async () => {},
        pause: () => {},
        resume: () => {},
      },
      discountManager: { computeItems: () => options.discounts ?? new Map() },
      demandManager,
      posApi: { loadOnlineCounterpartyDetails: async (counterparty) => counterparty },
    },
    settings: { shopCountry: 'ru', rules: COUNTRIES.ru },
    display: { setReceipt: (next) => void shown.push(next), clearReceipt: () => void shown.push(undefined) },
    showAlert: (text) => void alerts.push(text),
    checkCHZ: () => true,
    isBeerKzEnabledForKz: () => options.isBeerKz ?? false,
    usesEditorMerge: () => options.usesEditorMerge ?? false,
  };
  // `receipt` is returned as a function because the variable is reassigned with each change; a
  // plain value would stay at the empty receipt. The arrays can be handed out directly, as they
  // are only added to.
  return { ...createReceiptOperations(host), host, receipt: () => receipt, shown, alerts, queued, removed };
}
