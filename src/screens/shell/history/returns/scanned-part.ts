import { asPrinted } from '#shared/domain/marks/code-text.ts';
import { isSamePiece } from '#shared/domain/marks/service.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { historyTxt } from '../texts.ts';

/** A row of a sale that can still come back. */
export interface ReturnableRow {
  readonly name: string;
  /** Where it was poured. */
  readonly tap?: string;
  readonly unit?: string;
  readonly quantity: number;
  /** What was paid for one, in kopecks. */
  readonly price: number;
  readonly isFractional: boolean;
  /** Marked pieces come back code by code. */
  readonly codes: readonly string[];
  /** How many pieces each code stands for: all of a pack, or one. */
  readonly piecesOfCode?: number;
  /** Of a keg or an opened pack: any part of the row comes back with it. */
  readonly isCodeShared?: boolean;
}

/** What comes back of a row. */
export interface ReturnedPart {
  readonly quantity: number;
  readonly codes: readonly string[];
  /** Nobody has said how much of the row it is: the first scan begins to count. */
  readonly isOnlyTicked?: boolean;
  /** The window has ticked it by itself, and the first scan may be of something else. */
  readonly isGuess?: boolean;
}
export type ReturnedParts = ReadonlyMap<number, ReturnedPart>;

/** What a scanned code stands for. */
export interface ScannedGoods {
  /** The rows that sold this product. */
  readonly rows: readonly number[];
  /** It is on one piece alone. */
  readonly isMark: boolean;
  /** How many pieces are in what it is on. */
  readonly pieces?: number;
  /** This row sold whole packs, and it is on a piece of one. */
  readonly packRow?: number;
}

const whole = ({ quantity, codes }: ReturnableRow): ReturnedPart => ({ quantity, codes });
export const ticked = (row: ReturnableRow): ReturnedPart => ({ ...whole(row), isOnlyTicked: true });
export const byCodes = ({ piecesOfCode = 1 }: ReturnableRow, codes: readonly string[]): ReturnedPart => ({
  quantity: codes.length * piecesOfCode,
  codes,
});
const isCounted = (row: ReturnableRow) =>
  row.codes.length > 0 && !row.isCodeShared && byCodes(row, row.codes).quantity === row.quantity;
/** Whether the cashier says how much of a row comes back, and not which pieces. */
export const isMeasured = ({ codes, isCodeShared, quantity, isFractional }: ReturnableRow) =>
  (codes.length === 0 || isCodeShared === true) && (quantity !== 1 || isFractional);
/** Whether the cashier may take back less than all of a row. */
export const isDivisible = (row: ReturnableRow) => isMeasured(row) || (isCounted(row) && row.codes.length > 1);

export const tooMuchText = ({ name, quantity }: ReturnableRow) =>
  historyTxt('sales-return.too-much', { name, quantity: formatQuantity(quantity) });

const findPiece = ({ codes }: ReturnableRow, scanned: string) =>
  codes.find((code) => isSamePiece(code, asPrinted(scanned)));

/** Takes one more piece back, and tells in which row; or answers in words why it can't. */
export function addScanned(
  rows: readonly ReturnableRow[],
  parts: ReturnedParts,
  scanned: string,
  found: ScannedGoods,
): { parts: ReturnedParts; scanned: number } | string {
  const take = (index: number, part: ReturnedPart) => ({ parts: new Map(parts).set(index, part), scanned: index });
  const isOnlyTicked = (index: number) => parts.get(index)?.isOnlyTicked === true;
  const partOf = (index: number): ReturnedPart =>
    (isOnlyTicked(index) ? undefined : parts.get(index)) ?? { quantity: 0, codes: [] };

  const marked = rows.flatMap((row, index) => (findPiece(row, scanned) === undefined ? [] : index));
  const [first] = marked;
  /** A keg's code doesn't tell how much of its beer has come back. */
  const isShared = marked.some((index) => rows[index]!.isCodeShared);
  if (first !== undefined && !isShared) {
    const row = rows[first]!;
    // The price may have cut what has one code into two rows: it comes back as one.
    if (marked.length > 1 || !isCounted(row)) {
      return {
        parts: new Map([...parts, ...marked.map((index) => [index, whole(rows[index]!)] as const)]),
        scanned: first,
      };
    }
    const { codes } = partOf(first);
    return take(first, byCodes(row, [...new Set([...codes, findPiece(row, scanned)!])]));
  }
  // A marked piece with another code comes from another sale.
  const own = isShared ? marked : found.rows.filter((index) => !found.isMark || rows[index]!.codes.length === 0);
  if (own.length === 0) {
    const packed = rows[found.packRow ?? -1];
    return packed ? historyTxt('sales-return.whole-pack', { name: packed.name }) : historyTxt('sales-return.not-sold');
  }
  const free = own.find(isOnlyTicked) ?? own.find((index) => partOf(index).quantity < rows[index]!.quantity);
  if (free === undefined) return tooMuchText(rows[own[0]!]!);
  const row = rows[free]!;
  // A kopeck is what rounding leaves between rows of one price.
  const isOfOtherPrice = (index: number) =>
    partOf(index).quantity < rows[index]!.quantity && Math.abs(rows[index]!.price - row.price) > 1;
  const isUnclear = !isOnlyTicked(free) && own.some(isOfOtherPrice);
  // A barcode doesn't tell which of the marked pieces it is.
  if (isCounted(row) && (row.codes.length > 1 || isUnclear)) return historyTxt('sales-return.codes-hint');
  if (isUnclear) return historyTxt('sales-return.several-prices', { name: row.name });
  if (row.isCodeShared && !row.isFractional) {
    return take(free, { quantity: Math.min(row.quantity, partOf(free).quantity + 1), codes: row.codes });
  }
  if (row.codes.length > 0 || row.isFractional) return take(free, whole(row));
  // What was sold in several rows may come back in one pack.
  const taken = new Map(parts);
  let left = found.pieces ?? 1;
  for (const index of [free, ...own.filter((other) => other !== free && rows[other]!.codes.length === 0)]) {
    const before = partOf(index).quantity;
    const quantity = Math.min(rows[index]!.quantity, before + left);
    if (quantity > before) taken.set(index, { quantity, codes: [] });
    left -= quantity - before;
  }
  // A piece that was cut comes back as what is left of it.
  return left < 1 ? { parts: taken, scanned: free } : tooMuchText(row);
}
