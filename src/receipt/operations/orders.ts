import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { OrderItem } from '#shared/domain/goods/items.ts';
import type { StockCorrection } from '#shared/domain/goods/stock.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { logger } from '#shared/logger/logger.ts';
import { baseQuantity, countedPack } from '../base-quantity.ts';
import { type Counter, type Mark, Quantity } from '../counters.ts';
import { FrTaxSystemForOrderMismatchException, InvalidPositionsCount, UmbrellaException } from '../exceptions.ts';
import type { ReceiptHost } from '../host.ts';
import type { PaidSum } from '../paid-sum.ts';
import { OfflinePosition } from '../positions.ts';
import { withFields } from '../produce.ts';
import { commonFields, OfflineReceipt, type OrderedGoods, type Receipt } from '../receipts.ts';
import { handOverMarks } from './marks.ts';
import { clearRegisterMarks, taxSystemNotSupported } from './register.ts';
import { storeReceipt } from './store.ts';

export interface OrderPosition {
  readonly item: OrderItem;
  readonly pack?: Pack;
  readonly discount: Discount;
}

export interface CustomerOrder {
  readonly id: string;
  readonly name?: string;
  /** A sale, else a return. */
  readonly isDemand: boolean;
  readonly counterparty?: DemandCounterparty;
  /** What is reserved for the order, by product id. */
  readonly reserved: StockCorrection;
  readonly paidSum: PaidSum;
  readonly positions: readonly OrderPosition[];
  /** What the receipt is held against before it is paid, also goods that the shop doesn't know. */
  readonly ordered?: readonly OrderedGoods[];
  /** What went wrong while the order was read. */
  readonly exceptions: ReadonlySet<unknown>;
}

/** How much of an order row is sold, or that it isn't. */
export type OrderStage =
  { readonly type: 'skip-counter' } | { readonly type: 'counter'; readonly counter: Counter; readonly error?: unknown };

export interface OrderSubscriber {
  /** Asks for the counter of one row; the loading waits for `callback`. */
  next(request: {
    readonly position: OrderPosition;
    /** What the rows before have taken. */
    readonly marksQuantity: number;
    readonly allMarksInOrder: readonly Mark[];
    callback(stage: OrderStage): void;
  }): void;
  /** The end, with what couldn't be loaded. */
  error(exception: Error): void;
  /** The end, with all of the order in the receipt. */
  complete(): void;
}

/** A row that is sold keeps its packs and codes; one that is returned counts single units. */
function orderPositionToOfflinePosition(
  host: ReceiptHost,
  { item, pack, discount }: OrderPosition,
  counter: Counter,
  isDemand: boolean,
): OfflinePosition {
  // Without codes the order's quantity is in single units already.
  const counted = { counter, pack: counter.kind === 'Quantity' ? undefined : pack, assortment: item.imprint };
  const price = item.itemPrice(host.ac);
  const row = {
    item,
    discount,
    taxSystem: item.taxSystem ?? host.ac.localSettings.fr?.taxSystems?.[0],
    countryFieldsUz: item.assortment.countryFieldsUz,
  };
  if (!isDemand) return new OfflinePosition({ ...row, price, counter: new Quantity(baseQuantity(counted)) });
  const priced = countedPack(counted);
  return new OfflinePosition({
    ...row,
    price: priced ? price.times(priced.quantity).round(2) : price,
    counter,
    pack: counted.pack,
    isUnweighed: counter.kind === 'Quantity' && hasPackaging(item.assortment.packagingType, PackagingType.Weight),
  });
}

/** The codes that a counter takes from those offered for the order. */
const countMarks = (counter: Counter): number =>
  counter.kind === 'Marks' ? counter.quantity.round(0, 0).toNumber() : counter.marks.length;

const emptyReceiptFromOrder = (
  receipt: Receipt,
  { id, name, isDemand, counterparty, reserved, paidSum, ordered }: CustomerOrder,
) =>
  new OfflineReceipt({
    ...commonFields(receipt),
    isDemand,
    counterparty,
    reserved,
    positions: [],
    discount: ZeroDiscount,
    prepaidSum: paidSum,
    customerOrderId: id,
    orderName: name,
    ordered,
  });

/** Turns a customer order into the current receipt. The subscriber hears one outcome; a failure brings the old one back. */
export async function loadOrder(host: ReceiptHost, order: CustomerOrder, subscriber: OrderSubscriber): Promise<void> {
  const before = host.getState();
  try {
    if (order.positions.length > CONSTANTS.maxPositionsCount) throw new InvalidPositionsCount();
    await storeReceipt(host, emptyReceiptFromOrder(before, order));
    const errors = new Set(order.exceptions);
    const taxSystemMismatch = new FrTaxSystemForOrderMismatchException();
    const rows: OfflinePosition[] = [];
    const allMarksInOrder: Mark[] = [];
    let marksQuantity = 0;

    for (const position of order.positions) {
      const { item } = position;
      if (taxSystemNotSupported(host, item.taxSystem)) {
        errors.add(taxSystemMismatch);
        continue;
      }
      const stage = await new Promise<OrderStage>((callback) =>
        subscriber.next({ callback, position, marksQuantity, allMarksInOrder: [...allMarksInOrder] }),
      );
      if (stage.type === 'skip-counter') continue;
      const { counter, error } = stage;
      if (error !== undefined) errors.add(error);
      marksQuantity += countMarks(counter);
      allMarksInOrder.push(...counter.marks);
      logger.info('Обработка позиции заказа перед добавлением в чек');
      logger.info('Позиция: ', item.name);
      logger.info('Коды маркировки: ', allMarksInOrder.map(({ value }) => value).join(', '));
      rows.push(orderPositionToOfflinePosition(host, position, counter, order.isDemand));
      // The next row's codes are held against those in the receipt.
      if (item.marked) await storeRows(host, rows);
    }

    await clearRegisterMarks(host);
    if (!(await storeRows(host, rows))) {
      await loadDeferredReceipt(host, before);
      subscriber.error(new Error('Unexpected behavior! You can put order position to only offline receipt'));
      return;
    }
    handOverMarks(host, 'order', rows);
    if (errors.size > 0) subscriber.error(new UmbrellaException(errors));
    else subscriber.complete();
  } catch (error) {
    // Its codes have been forgotten meanwhile, as those of a receipt that was put aside.
    await loadDeferredReceipt(host, before);
    throw error;
  }
}

/** False when the receipt has become another one meanwhile. */
async function storeRows(host: ReceiptHost, positions: readonly OfflinePosition[]): Promise<boolean> {
  const receipt = host.getState();
  if (receipt.kind !== 'OfflineReceipt') return false;
  // The store freezes what it keeps.
  await storeReceipt(host, withFields(receipt, { positions: [...positions] }));
  return true;
}

/** Goes on with a receipt that was put aside. */
export async function loadDeferredReceipt(host: ReceiptHost, receipt: Receipt): Promise<void> {
  // In the receipt first: a result for a code without a row would take the code out of the queue.
  await storeReceipt(host, receipt);
  handOverMarks(host, 'deferredReceipt', receipt.positions);
}
