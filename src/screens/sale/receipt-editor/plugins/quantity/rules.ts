/*
 * Decides which products are counted by the piece and between which bounds their quantity may
 * move. The field's limits and the reducer both rest on the same ceiling and floor, so what can be
 * typed and what is stored follow one rule.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { maxBig, minBig } from '#shared/format/decimal.ts';
import type { ReceiptEditorContext } from '../../session/plugin.ts';

export const MAX_POSITION_QUANTITY = new Decimal(CONSTANTS.maxQuantity);
const ZERO = new Decimal(0);

/** Goods sold by the piece whose codes and serial numbers nobody tracks. */
export function isPieceQuantityProduct({ product }: ReceiptEditorContext): boolean {
  const { imprint } = product;
  const isTracked = product.marked || imprint.marked || product.isSerialTrackable || imprint.isSerialTrackable;
  return hasPackaging(imprint.packagingType, PackagingType.Piece) && !isTracked && !imprint.partialDisposal;
}

export const isFractionalPieceQuantity = ({ product }: ReceiptEditorContext): boolean => !product.isBundle;

export const canDecreaseQuantity = ({ mode, settings }: ReceiptEditorContext): boolean =>
  mode === 'add' || settings.allowDeleteReceiptPositions;

/** The most that the position may hold. */
export function quantityCeiling({ settings, stock, stockQuantity = ZERO }: ReceiptEditorContext): Decimal {
  if (!settings.controlShippingStock || !stock) return MAX_POSITION_QUANTITY;
  // Stock 5 with 2 already held by the position allows 7; stock -3 with 2 held gives -1, raised to
  // 0.
  return maxBig(minBig(stock.plus(stockQuantity).round(3), MAX_POSITION_QUANTITY), ZERO);
}

/** The least, given what it holds now. */
export const quantityFloor = (current: Decimal, ctx: ReceiptEditorContext): Decimal =>
  canDecreaseQuantity(ctx) ? ZERO : minBig(current, quantityCeiling(ctx));

/**
 * The floor is applied last, yet can't lift the result over the ceiling, as it is itself capped:
 * with 3 held and a ceiling of 2, the floor is 2.
 */
export const nextQuantity = (current: Decimal, requested: Decimal, ctx: ReceiptEditorContext): Decimal =>
  maxBig(minBig(requested.round(3), quantityCeiling(ctx)), quantityFloor(current, ctx));
