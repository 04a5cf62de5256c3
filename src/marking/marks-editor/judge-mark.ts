import type { EmcInfo } from '#shared/domain/context.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import { hasPackaging, type MarkType, PackagingType } from '#shared/domain/goods.ts';
import { isMarkWithWeight } from '#shared/domain/marks/code-text.ts';
import { MARK_EDITOR_ERROR, MAX_OFFLINE_MARKS } from '#shared/domain/marks/editor-rules.ts';
import { findCodedPack } from '#shared/domain/marks/scanned-pack.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { isWeightUnit } from '#shared/domain/weight.ts';
import { priceInText } from '#shared/format/price.ts';
import { marksTxt } from '../texts.ts';

/** A pack of a product, with the items in it. */
export type EditorPack = { quantity: number; barcode?: string | null };

/** What decides whether a position takes one more code. */
export interface MarkRules {
  markType: MarkType;
  packagingType?: { type: string };
  uom?: string;
  /** Of one item, in kopecks. */
  price?: number;
  packs?: readonly EditorPack[];
  /** Goods that are also sold in parts of their pack. */
  partialDisposal?: boolean;
  onlyPacks?: boolean;
  tobaccoMrcControlType?: string;
  emcInfo?: EmcInfo;
  marksInReceipt?: readonly string[];
  marksInDeferred?: readonly string[];
  refund?: boolean;
  /** The codes of the sale that is taken back. */
  refundMarks?: readonly string[];
  isOfflineMode?: boolean;
  /** How many items there are. */
  maxStockQuantity?: number;
  /** How many the order has, and how many of them are on the receipt by now. */
  orderMarksQuantity?: number;
  receiptMarksQuantity?: number;
}

/** `isWarning`: the code is taken nevertheless. */
export type Judgement = { text: string; isWarning?: boolean };

/** How many codes the position may hold. */
function limitOf(rules: MarkRules, codes: readonly string[]): number {
  // Each weight has its own code: a second piece is another position.
  if (hasPackaging(rules.packagingType, PackagingType.Weight)) return 1;
  const {
    packs = [],
    partialDisposal,
    maxStockQuantity = Infinity,
    orderMarksQuantity,
    receiptMarksQuantity = 0,
  } = rules;
  const itemsOfCode = (!partialDisposal && findCodedPack(packs, codes[0] ?? '')?.quantity) || 1;
  const ordered = orderMarksQuantity ? orderMarksQuantity - receiptMarksQuantity : Infinity;
  return Math.max(0, Math.floor(Math.min(maxStockQuantity, ordered) / itemsOfCode));
}

/** Another price than the one in the code. */
export const tellMrc = (mrc: Decimal): string =>
  `${MARK_EDITOR_ERROR.TOBACCO_INVALID_MRC} ${priceInText(toKopecks(mrc))}`;

/** What is wrong with a code beside those that the position holds; nothing when it may come in. */
export function judgeMark(code: string, codes: readonly string[], rules: MarkRules): Judgement | undefined {
  const { markType, uom, price, packs, tobaccoMrcControlType, refund, refundMarks } = rules;
  const error = marksService.validateMark(
    code,
    {
      ...rules,
      packs: packs && [...packs],
      price: price === undefined ? undefined : fromKopecks(kopecks(price)),
      refundMarks: refund ? refundMarks : undefined,
    },
    codes,
  );
  if (error === MARK_EDITOR_ERROR.TOBACCO_INVALID_MRC) {
    return { text: tellMrc(marksService.getMrc(code, markType)), isWarning: tobaccoMrcControlType === 'UserPrice' };
  }
  if (error === MARK_EDITOR_ERROR.MAX_OFFLINE_QUANTITY_EXCEEDED) return { text: `${error} ${MAX_OFFLINE_MARKS}` };
  if (error === MARK_EDITOR_ERROR.INVALID_FORMAT) {
    // Newcomers scan what they have found the product by.
    const isBarcode = /^\d{8,14}$/.test(code);
    return { text: marksTxt(isBarcode ? 'marks-editor.is-barcode' : 'marks-editor.bad-format') };
  }
  if (error) return { text: error };
  if (isMarkWithWeight(code) && !isWeightUnit(uom)) {
    return { text: MARK_EDITOR_ERROR.UOM_IS_NOT_WEIGHT };
  }
  const limit = limitOf(rules, [...codes, code]);
  return codes.length >= limit ? { text: `${MARK_EDITOR_ERROR.MAX_QUANTITY_EXCEEDED}${limit}` } : undefined;
}
