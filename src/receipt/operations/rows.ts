import { ZeroDiscount } from '#shared/domain/discount.ts';
import { logger } from '#shared/logger/logger.ts';
import { withinLimit } from '../discount-limit.ts';
import { DiscountExceedsGoods, DiscountExceedsSubAmount, UnexpectedReceiptTypeToChange } from '../exceptions.ts';
import type { ReceiptHost } from '../host.ts';
import type { OfflinePosition, OnlinePosition, ReceiptPosition } from '../positions.ts';
import { withFields } from '../produce.ts';
import type { OfflineReceipt, OnlineReceipt, Receipt } from '../receipts.ts';
import { changeRowMarks, handOverMarks, newestMarks, removeMarksFromValidationQueue } from './marks.ts';
import { storeReceipt } from './store.ts';

/** A receipt whose discount may have had to go, which the cashier must be told. */
export type Fitted = readonly [receipt: OfflineReceipt, error?: DiscountExceedsSubAmount];

export function withoutDiscount(receipt: OfflineReceipt): Fitted {
  const { discount, subAmount, positions } = receipt;
  const isWithinSum = positions.length > 0 && (discount.type === 'PERCENT' || discount.value.lte(subAmount));
  const error = isWithinSum ? new DiscountExceedsGoods() : new DiscountExceedsSubAmount();
  return [withFields(receipt, { discount: ZeroDiscount }), error];
}

/** Keeps the receipt's discount within its changed rows. */
export function fitDiscount(host: ReceiptHost, receipt: OfflineReceipt): Fitted {
  const limited = withinLimit(host, receipt);
  const { discount } = limited;
  const fits = discount.type !== 'ABSOLUTE' || limited.allowedDiscountAmount().gte(discount.value);
  return fits ? [limited] : withoutDiscount(limited);
}

function rowAt(receipt: Receipt, idx: number): ReceiptPosition {
  const row = receipt.positions[idx];
  if (!row) throw new Error(`Нет позиции ${idx} в чеке из ${receipt.positions.length}`);
  return row;
}

/** Puts a changed row in the place of the old one. */
export async function updatePosition(
  host: ReceiptHost,
  idx: number,
  newPosition: OfflinePosition | OnlinePosition,
): Promise<DiscountExceedsSubAmount | undefined> {
  const receipt = host.getState();
  const old = rowAt(receipt, idx);
  // The row was taken for editing a while ago: what the queue has told of its codes since then holds.
  const row = changeRowMarks(newPosition, newestMarks([old]));
  let error: DiscountExceedsSubAmount | undefined;
  if (receipt.kind === 'OfflineReceipt' && row.kind === 'OfflinePosition') {
    const [next, misfit] = fitDiscount(host, withFields(receipt, { positions: receipt.positions.with(idx, row) }));
    error = misfit;
    await storeReceipt(host, next);
    logger.info('Позиция записана в чек при редактировании', writtenRow(row));
  } else if (receipt.kind === 'OnlineReceipt' && row.kind === 'OnlinePosition') {
    await storeReceipt(host, withFields(receipt, { positions: receipt.positions.with(idx, row) }));
  } else {
    throw new UnexpectedReceiptTypeToChange(receipt.kind);
  }
  const oldCodes = new Set(old.counter.marks.map(({ value }) => value));
  // A check holds for what it was told: how much of a pack is sold and, where there is a minimum price, the price.
  const isOtherPart = row.counter.kind === 'QuantityWithMark' && !row.quantity.eq(old.quantity);
  const isOtherPrice = !row.price.eq(old.price);
  handOverMarks(host, 'edit', [row], ({ value, chzCheckResult }) => {
    const hasMinPrice = Boolean(chzCheckResult?.productInfo?.minPrice);
    return !oldCodes.has(value) || isOtherPart || (isOtherPrice && hasMinPrice);
  });
  return error;
}

/** What the log tells of a row that was written into an offline receipt. */
export const writtenRow = ({ id, item, price, discount }: OfflinePosition) => ({
  positionId: id,
  productId: item.id,
  price: price.toFixed(),
  discountType: discount.type,
  discountValue: discount.value.toFixed(),
});

/** The receipt without a row; its discount goes too when the rows that are left can't bear it. */
export function removePositionFromReceipt(
  idx: number,
  receipt: Receipt,
): readonly [receipt: OfflineReceipt | OnlineReceipt, error?: DiscountExceedsSubAmount] {
  if (receipt.kind === 'OnlineReceipt')
    return [withFields(receipt, { positions: receipt.positions.toSpliced(idx, 1) })];
  if (receipt.kind !== 'OfflineReceipt') throw new UnexpectedReceiptTypeToChange(receipt.kind);
  const rest = withFields(receipt, { positions: receipt.positions.toSpliced(idx, 1) });
  const { type, value } = receipt.discount;
  if (type === 'ZERO') return [rest];
  const allowed = rest.allowedDiscountAmount();
  const fits = rest.positions.length > 0 && (type === 'PERCENT' ? !allowed.eq(0) : allowed.gte(value));
  return fits ? [rest] : withoutDiscount(rest);
}

export async function deletePosition(host: ReceiptHost, idx: number): Promise<DiscountExceedsSubAmount | undefined> {
  const receipt = host.getState();
  const row = rowAt(receipt, idx);
  const [next, error] = removePositionFromReceipt(idx, receipt);
  removeMarksFromValidationQueue(host, row);
  await storeReceipt(host, next);
  return error;
}
