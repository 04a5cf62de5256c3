import type { EmcInfo } from '../context.ts';
import type { Decimal } from '../decimal.ts';
import { MarkType } from '../goods.ts';
import { CONSTANTS } from '../limits.ts';
import { extendToGtin } from './code-text.ts';
import { getGtinByCountry } from './parser.ts';
import { isValidMrc } from './tobacco.ts';

export const MAX_OFFLINE_MARKS = CONSTANTS.maxOfflineModeMarks;

export const MARK_EDITOR_ERROR = {
  ZERO_QUANTITY: 'Количество должно быть больше 0',
  MAX_QUANTITY_EXCEEDED: 'Количество не должно быть больше ',
  MAX_OFFLINE_QUANTITY_EXCEEDED: 'Количество кодов для ККТ в автономном режиме не должно быть больше',
  INVALID_MRC: 'Невозможно определить максимальную розничную цену',
  INVALID_FORMAT: 'Некорректный формат',
  DUPLICATE: 'Коды должны быть уникальны',
  RECEIPT_DUPLICATE: 'Код присутствует в чеке',
  DEFERRED_DUPLICATE: 'Код присутствует в отложенном чеке',
  REFUND_NOT_FOUND: 'Код отсутствует в продаже',
  REFUND_NOT_FOUND_IN_POSITION: 'Код отсутствует в продаже для данного товара',
  TOBACCO_ONLY_PACKS: 'В эту позицию можно добавить только упаковку',
  TOBACCO_ONLY_SINGLE: 'В эту позицию можно добавить только пачку',
  TOBACCO_GTIN_UNMATCHED: 'В эту позицию можно добавить только упаковку с одинаковым GTIN',
  TOBACCO_PACK_NOT_FOUND: 'Неизвестная упаковка',
  TOBACCO_INVALID_MRC: 'Цена отличается от максимальной розничной цены, указанной на пачке:',
  TOBACCO_DIFFERENT_MRC:
    'В одну позицию можно добавлять только товары с одинаковой МРЦ. Добавьте этот товар как отдельную позицию',
  MRC_LESS_THAN_EMC: 'Максимальная розничная цена меньше единой минимальной розничной цены',
  UOM_IS_NOT_WEIGHT: 'Единицы измерения должны быть указаны в тоннах, килограммах или граммах',
} as const;
export type MarkEditorError = (typeof MARK_EDITOR_ERROR)[keyof typeof MARK_EDITOR_ERROR];

/** What the editor knows about the position whose codes it takes. */
export interface MarkEditorOptions {
  markType: MarkType;
  /** Codes in other rows of the receipt. */
  marksInReceipt?: readonly string[];
  marksInDeferred?: readonly string[];
  /** In a return: the codes that the sale holds for this product. */
  refundMarks?: readonly string[];
  /** The register works without its operator and keeps few codes. */
  isOfflineMode?: boolean;
  onlyPacks?: boolean;
  packs?: readonly { barcode?: string | null; quantity: number }[];
  /** The price of a single pack, in currency units. */
  price?: Decimal;
  tobaccoMrcControlType?: string;
  /** Only where a minimum retail price is in force. */
  emcInfo?: Partial<EmcInfo>;
}

/** How the country in force reads the position's codes. */
export interface MarkReader {
  validateMarkByType(code: string, markType: MarkType): boolean;
  /** Whether two codes name one piece, though they differ behind the serial number. */
  isSamePiece(one: string, other: string): boolean;
  getMrc(code: string, markType: MarkType): Decimal;
  isTobaccoCarton(code: string): boolean;
}

/** What keeps a code out of the position; nothing when it may be added. */
export function validateMarkWithCustomValidateByType(
  code: string,
  options: MarkEditorOptions,
  marks: readonly string[],
  reader: MarkReader,
): MarkEditorError | undefined {
  if (!reader.validateMarkByType(code, options.markType)) return MARK_EDITOR_ERROR.INVALID_FORMAT;
  const isIn = (codes: readonly string[] = []) => codes.some((other) => reader.isSamePiece(other, code));
  if (isIn(marks)) return MARK_EDITOR_ERROR.DUPLICATE;
  if (options.refundMarks && !isIn(options.refundMarks)) return MARK_EDITOR_ERROR.REFUND_NOT_FOUND_IN_POSITION;
  if (isIn(options.marksInReceipt)) return MARK_EDITOR_ERROR.RECEIPT_DUPLICATE;
  if (isIn(options.marksInDeferred)) return MARK_EDITOR_ERROR.DEFERRED_DUPLICATE;
  if (options.isOfflineMode && marks.length >= MAX_OFFLINE_MARKS)
    return MARK_EDITOR_ERROR.MAX_OFFLINE_QUANTITY_EXCEEDED;
  return options.markType === MarkType.TOBACCO ? validateTobacco(code, options, marks[0], reader) : undefined;
}

/** A position holds packs or cartons, never both, and all at one price. */
function validateTobacco(
  code: string,
  { markType, onlyPacks, packs, price, tobaccoMrcControlType, emcInfo }: MarkEditorOptions,
  first: string | undefined,
  { getMrc, isTobaccoCarton }: MarkReader,
): MarkEditorError | undefined {
  const isCarton = isTobaccoCarton(code);
  const needsCarton = first === undefined ? onlyPacks : isTobaccoCarton(first);
  if (needsCarton && !isCarton) return MARK_EDITOR_ERROR.TOBACCO_ONLY_PACKS;
  if (first !== undefined && !needsCarton && isCarton) return MARK_EDITOR_ERROR.TOBACCO_ONLY_SINGLE;

  const gtin = getGtinByCountry(code, 'ru');
  const pack = isCarton ? packs?.find(({ barcode }) => barcode && extendToGtin(barcode) === gtin) : undefined;
  if (isCarton && first !== undefined && getGtinByCountry(first, 'ru') !== gtin) {
    return MARK_EDITOR_ERROR.TOBACCO_GTIN_UNMATCHED;
  }
  if (isCarton && packs && !pack) return MARK_EDITOR_ERROR.TOBACCO_PACK_NOT_FOUND;

  const mrc = getMrc(code, markType);
  if (first !== undefined && !getMrc(first, markType).eq(mrc)) return MARK_EDITOR_ERROR.TOBACCO_DIFFERENT_MRC;
  // A code without a price has nothing to compare.
  if (mrc.eq(0)) return undefined;
  if (tobaccoMrcControlType !== 'UserPrice' && emcInfo && !isValidMrc(mrc, emcInfo)) {
    return MARK_EDITOR_ERROR.MRC_LESS_THAN_EMC;
  }
  if (tobaccoMrcControlType === 'MrcPrice' || !price) return undefined;
  const isPriceOfCode = price.eq(mrc) || (pack && price.times(pack.quantity).round(2).eq(mrc));
  return isPriceOfCode ? undefined : MARK_EDITOR_ERROR.TOBACCO_INVALID_MRC;
}
