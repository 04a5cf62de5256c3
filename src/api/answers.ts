/*
 * Checks the service's answers before the register works by them, throwing an error that names the
 * value which doesn't fit. Small readers for ids, sums, shares and quantities are built into
 * readers of whole answers. One handed to `HttpClient.fetch` as `read` runs after the status
 * checks, and its error is logged there and becomes a `ServiceError`. The readers are built as the
 * module loads, so a part must stand above the reader that uses it.
 */
import type { TrackingRule } from '#shared/domain/context.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { MarkType } from '#shared/domain/goods.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import {
  anything,
  flag,
  having,
  list,
  nullable,
  number,
  oneOf,
  type Reader,
  text,
  valuesOf,
  whole,
} from '#shared/utils/json.ts';
import type { QrData, QrState } from './clients/qr.ts';
import type {
  RecalcAnswer,
  ServiceCashier,
  ServiceCounterparty,
  ServiceCustomerOrder,
  ServiceDiscount,
  ServiceFolder,
  ServiceGood,
  ServicePage,
  ServiceStore,
  ServiceStoreSettings,
  SignInAnswer,
} from './contract.ts';

// What each answer of the service must hold for the register to work by it. All else travels along unchecked.

const refused = (name: string, reason: string): never => {
  throw new Error(`${name}: ${reason}`);
};
/**
 * An empty string is falsy, so `||` refuses it; fields that may be empty use `text` instead.
 */
const id: Reader<string> = (value, name) => text(value, name) || refused(name, 'empty');
const sum: Reader<number> = (value, name) => (whole(value, name) < 0 ? refused(name, 'below zero') : (value as number));
/**
 * Both ends count: 0 and 100 pass, 101 doesn't. NaN fails the comparisons and is refused too,
 * which a test for values outside the range would miss.
 */
const percent: Reader<number> = (value, name) => {
  const share = number(value, name);
  return share >= 0 && share <= 100 ? share : refused(name, 'not from 0 to 100');
};
/**
 * Stricter than `sum`, which lets 0 pass.
 */
const quantity: Reader<number> = (value, name) =>
  number(value, name) > 0 ? (value as number) : refused(name, 'not above zero');
/**
 * A value that the service adds is refused until `TaxSystem` has it too.
 */
const taxSystem = oneOf(...Object.values(TaxSystem));
const kind = oneOf('product', 'variant', 'service', 'bundle');

export const signInAnswer = having<SignInAnswer>({ token: id, accountId: id, uid: text });

/**
 * Rows pass unread, so one bad row doesn't cost the whole page; the caller must put them through a
 * reader such as `good` before use.
 */
const page = having<ServicePage<unknown>>({
  meta: having<ServicePage<unknown>['meta']>({ moment: id, offsetId: nullable(id) }),
  rows: list(anything),
  removed: nullable(list(id)),
});
/** A page whose rows are still to be read, one by one. */
export const pageOf = <Row>() => page as Reader<ServicePage<Row>>;

const store = having<ServiceStore>({ id, name: text });
/**
 * Rows are read together with the answer here, so one store without an id fails the whole list.
 */
export const storesAnswer = having<ServicePage<ServiceStore>>({ rows: list(store) });

/** What the register sells by. */
export const storeSettings = having<ServiceStoreSettings>({
  name: text,
  organization: having<ServiceStoreSettings['organization']>({ payerVat: flag }),
  priceType: id,
  maxDiscountPercent: percent,
  defaultTaxSystem: taxSystem,
  frRequired: flag,
  markingEnabled: flag,
  chestnyZnakTrackingRules: nullable(list(having<TrackingRule>({ trackingType: oneOf(...Object.values(MarkType)) }))),
  emcInfo: nullable(having<ServiceStoreSettings['emcInfo']>({ moment: text, currentEmc: sum, oldEmc: sum })),
  uiControl: nullable(having<ServiceStoreSettings['uiControl']>({})),
});

/**
 * `stock` and `reserve` may be zero or negative, while the `quantity` of a pack or component must
 * be above zero.
 */
export const good = having<ServiceGood>({
  id,
  kind,
  name: text,
  code: nullable(text),
  article: nullable(text),
  barcodes: list(text),
  packaging: oneOf('piece', 'weight', 'on-tap'),
  salePrices: valuesOf(sum),
  vat: nullable(percent),
  taxSystem: nullable(taxSystem),
  packs: nullable(list(having<NonNullable<ServiceGood['packs']>[number]>({ id, quantity, barcode: nullable(text) }))),
  components: nullable(list(having<NonNullable<ServiceGood['components']>[number]>({ id, kind, quantity }))),
  product: nullable(having<NonNullable<ServiceGood['product']>>({ id })),
  attributes: nullable(list(text)),
  stock: nullable(number),
  reserve: nullable(number),
});

export const folder = having<ServiceFolder>({ id, name: text });
export const cashier = having<ServiceCashier>({ id, uid: id, lastName: text });
export const counterparty = having<ServiceCounterparty>({
  id,
  meta: having<ServiceCounterparty['meta']>({ idType: oneOf('native', 'sync') }),
  name: text,
  phone: nullable(text),
  email: nullable(text),
  discountCardNumber: nullable(text),
});
const ids = nullable(list(id));
export const discount = having<ServiceDiscount>({ id, percent, goodIds: ids, folderIds: ids, counterpartyIds: ids });
/**
 * Figures are checked one by one, not against each other: `sum` 300 with `prepaid` 500 passes.
 */
export const customerOrder = having<ServiceCustomerOrder>({
  id,
  name: text,
  moment: text,
  state: having<ServiceCustomerOrder['state']>({ name: text, color: text }),
  sum,
  prepaid: sum,
  positions: list(having<ServiceCustomerOrder['positions'][number]>({ goodId: id, quantity, price: sum })),
});

export const recalcAnswer = having<RecalcAnswer>({
  positions: list(having<RecalcAnswer['positions'][number]>({ priceWithDiscount: sum, discountPercent: percent })),
  sum,
  sumWithoutDiscount: sum,
});

/** Without both there is no code that a customer could pay. */
export const qrData = having<QrData>({ paymentId: id, data: id });
/**
 * Any text passes as a status, so an unfamiliar one must be dealt with where it is used.
 */
export const qrState = having<QrState>({ status: text });

/**
 * The cast to `Kopecks` changes the type alone; the balance is read by `sum` and not converted.
 */
export const giftCard = having<GiftcardDetails>({
  name: id,
  status: text,
  currentBalance: nullable(sum) as Reader<Kopecks>,
});
