import type { CashierInfo } from '#shared/domain/context.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { automaticDiscount } from '../add-position.ts';
import { baseQuantity, countedPack } from '../base-quantity.ts';
import { Quantity } from '../counters.ts';
import { type DiscountExceedsSubAmount, UnexpectedReceiptTypeToChange } from '../exceptions.ts';
import type { ReceiptHost } from '../host.ts';
import { Cash } from '../paid-sum.ts';
import type { OfflinePosition, OnlinePosition } from '../positions.ts';
import { withFields } from '../produce.ts';
import { OfflineReceipt, type Receipt, withoutFoundSale } from '../receipts.ts';
import { fitDiscount } from './rows.ts';
import { storeReceipt } from './store.ts';

/** The row in single units and without codes: a return checks its own. */
function inUnits<P extends OfflinePosition | OnlinePosition>({ ac }: ReceiptHost, row: P): P {
  return withFields<OfflinePosition | OnlinePosition>(row, {
    counter: new Quantity(baseQuantity(row).round(3)),
    price: countedPack(row) ? row.item.itemPrice(ac) : row.price,
    pack: undefined,
  }) as P;
}

/** What the shop asks for it today, also from this buyer. Tobacco keeps the price of its pack, and what is always typed its own. */
function atTodaysPrice(host: ReceiptHost, receipt: Receipt, row: OfflinePosition): OfflinePosition {
  if (!row.isSoldPrice) return row;
  const discount = automaticDiscount(host, row.item, receipt);
  const price = row.item.itemPrice(host.ac).times(countedPack(row)?.quantity ?? 1);
  if (row.assortment.markType === MarkType.TOBACCO || price.eq(0)) return withFields(row, { discount });
  return withFields(row, { price, discount, isSoldPrice: undefined });
}

/** Turns a sale into a return, or back. The buyer of a sale that was found goes with it. */
export async function changeMode(host: ReceiptHost, isDemand: boolean): Promise<DiscountExceedsSubAmount | undefined> {
  const receipt = withoutFoundSale(host.getState());
  if (receipt.kind === 'OfflineReceipt') {
    const priced = receipt.positions.map((row) => (isDemand ? atTodaysPrice(host, receipt, row) : row));
    const positions = priced.map((row) => withBearableDiscount(inUnits(host, row)));
    const gone = { returnedSaleId: undefined, soldCodes: undefined, bonusToSpend: undefined };
    const [next, error] = fitDiscount(host, withFields(receipt, { isDemand, positions, ...gone }));
    await storeReceipt(host, next);
    return error;
  }
  if (receipt.kind !== 'OnlineReceipt') throw new UnexpectedReceiptTypeToChange(receipt.kind);
  const positions = receipt.positions.map((row) => inUnits(host, row));
  // Points pay for what is sold, not for what comes back.
  await storeReceipt(host, withFields(receipt, { isDemand, positions, bonusToSpend: undefined }));
}

/** A row whose price has changed may be worth less than its discount. */
const withBearableDiscount = (row: OfflinePosition): OfflinePosition =>
  row.amount.lt(0) ? withFields(row, { discount: ZeroDiscount }) : row;

export async function selectDiscount(
  host: ReceiptHost,
  discount: Discount,
): Promise<DiscountExceedsSubAmount | undefined> {
  const receipt = host.getState();
  if (receipt.kind !== 'OfflineReceipt') throw new UnexpectedReceiptTypeToChange(receipt.kind);
  const [next, error] = fitDiscount(host, withFields(receipt, { discount }));
  await storeReceipt(host, next);
  return error;
}

/** An empty text takes the comment away. */
export async function setDescription(host: ReceiptHost, text: string): Promise<void> {
  const receipt = host.getState();
  if (receipt.kind === 'OnlineRecalcReceipt') return;
  await host.setState(withFields<Receipt>(receipt, { description: text || undefined }));
}

export async function selectCashier(host: ReceiptHost, cashier: CashierInfo): Promise<void> {
  const receipt = host.getState();
  if (receipt.kind === 'OnlineRecalcReceipt') return;
  const isDefaultCashier = cashier.id === host.ac.cashierManager.mainOrFirstCashier().id;
  await host.setState(withFields<Receipt>(receipt, { cashier, isDefaultCashier }));
}

/** What has no code by which that sale would be found again costs what it did before. */
export async function forgetFoundSale(host: ReceiptHost): Promise<void> {
  const receipt = host.getState();
  const next = withoutFoundSale(receipt);
  if (next === receipt || next.kind !== 'OfflineReceipt') return;
  const isKnownByCode = ({ item, counter }: OfflinePosition) => counter.marks.length > 0 && !item.isOnTapBeer;
  const positions = next.positions.map((row) => (isKnownByCode(row) ? row : atTodaysPrice(host, next, row)));
  await host.setState(withFields(next, { positions }));
}

export const emptyReceipt = (cashier: CashierInfo, isDefaultCashier: boolean, isDemand: boolean) =>
  new OfflineReceipt({
    cashier,
    isDefaultCashier,
    positions: [],
    discount: ZeroDiscount,
    reserved: new Map(),
    isDemand,
    prepaidSum: new Cash(new Decimal(0)),
  });

/** The next receipt of the same cashier. */
export async function reset(host: ReceiptHost, isDemand = host.getState().isDemand): Promise<void> {
  const { cashier, isDefaultCashier } = host.getState();
  forgetMarks(host);
  host.display.clearReceipt();
  await host.setState(emptyReceipt(cashier, isDefaultCashier, isDemand));
}

/** The first receipt after a sign-in or a change of the store's settings. */
export async function fullReset(host: ReceiptHost): Promise<void> {
  const { cashierManager, remoteSettings } = host.ac;
  const main = cashierManager.mainOrFirstCashier();
  const known = remoteSettings.uiControl?.controlCashierChoice
    ? cashierManager.selectByUid(host.getState().cashier.uid)
    : undefined;
  const cashier = known ?? main;
  forgetMarks(host);
  await host.setState(emptyReceipt(cashier, cashier.id === main.id, true));
}

const forgetMarks = ({ ac }: ReceiptHost) =>
  runInBackground(ac.validationQueue.clean(), 'Очередь проверки кодов маркировки не очищена');
