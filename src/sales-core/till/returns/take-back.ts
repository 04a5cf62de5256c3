import type { PouredKeg } from '#receipt/counters.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { TAX_SYSTEMS_BY_FISCAL_TYPE, type TaxSystem } from '#shared/domain/tax-systems.ts';
import type { Sale } from '../../journal/sale.ts';

type Position = Sale['body']['document']['positions'][number];

/** A row of a sale with what the customer still has of it. */
export type KeptRow = Position & {
  /** The tax system under which the row was sold; absent where no receipt tells it. */
  readonly taxSystem?: TaxSystem;
  /** The pack in which the row was sold. */
  readonly packId?: string | null;
  readonly keg?: PouredKeg | null;
};

/** What the receipts of a sale say of each row; nothing of a row that stands on none. */
export function printedRows({ body, receipts }: Sale) {
  const { positions } = body.document;
  const printed = receipts.flatMap(({ record }) => record.positions.map((position) => ({ record, position })));
  if (printed.length === positions.length) return printed;
  // A receipt of nothing isn't printed: only what has cost something stands on one for certain.
  const paid = printed.filter(({ position }) => Number(position.price) > 0);
  return positions.map(({ sum }) => (sum > 0 ? paid.shift() : undefined));
}

/** Whether the seller paid VAT at that time; nothing where no receipt tells it. */
export function wasVatPaid({ receipts }: Sale): boolean | undefined {
  const positions = receipts.flatMap(({ record }) => record.positions);
  if (positions.length === 0) return undefined;
  return positions.some(
    ({ vat = 'NoVat', positionDetails }) => vat !== 'NoVat' || positionDetails?.vatPercent !== undefined,
  );
}

/** Whole numbers: quantities go to the thousandth. */
export const thousandths = (quantity: number) => Math.round(quantity * 1000);

/** What a part of a row costs; the last part costs what the others have left. */
export const priceOf = ({ quantity, sum }: Pick<KeptRow, 'quantity' | 'sum'>, part: number): Kopecks =>
  (part >= quantity ? sum : Math.round((sum * part) / quantity)) as Kopecks;

/** What was paid for one unit. Of a weight the rounded sum doesn't give that, and less so once a part has gone back. */
export function paidForOne({ price, quantity, sum }: Pick<Position, 'price' | 'quantity' | 'sum'>): number {
  const rounding = Number.isInteger(quantity) ? 0 : 2;
  return Math.abs(price * quantity - sum) < rounding ? price : sum / quantity;
}

function withoutPart(row: KeptRow, part: number, sum: number, marks: readonly string[]): KeptRow {
  // The code of an opened pack stays with what is left in it.
  const codes = row.marks?.filter((mark) => !marks.includes(mark));
  return {
    ...row,
    quantity: (thousandths(row.quantity) - part) / 1000,
    sum: row.sum - sum,
    marks: codes?.length === 0 && part < thousandths(row.quantity) ? row.marks : codes,
  };
}

const rowsOf = ({ body }: Sale): KeptRow[] =>
  body.document.positions.map((row, index) => ({ ...row, packId: body.packIds?.[index], keg: body.kegs?.[index] }));

function soldRows(sale: Sale): KeptRow[] {
  const printed = printedRows(sale);
  return rowsOf(sale).map((row, index) => {
    const { taxationType } = printed[index]?.record ?? {};
    return { ...row, taxSystem: taxationType && TAX_SYSTEMS_BY_FISCAL_TYPE[taxationType] };
  });
}

/** Whether a cashier can take two rows for one: two weights without a code may be two pieces. */
const areOneToHand = (one: KeptRow, other: KeptRow) =>
  one.marks
    ? one.marks.join() === other.marks?.join()
    : [one, other].every(({ marks, quantity }) => !marks && Number.isInteger(quantity));

/** Whether two rows were one until no single price gave its sum: a kopeck lies between their prices. */
const wereOne = (one: KeptRow, other: KeptRow) =>
  one.id === other.id &&
  one.packId === other.packId &&
  one.keg?.id === other.keg?.id &&
  areOneToHand(one, other) &&
  // Another customer may have paid more for beer of the same keg. Both sums are rounded.
  Math.abs(one.sum / one.quantity - other.sum / other.quantity) <= 1 + 1 / Math.min(one.quantity, other.quantity);

/** Makes one row again of what has been cut; nothing is left in the other row. */
function joinCut(rows: readonly KeptRow[]): KeptRow[] {
  const joined = [...rows];
  for (const [index, row] of rows.entries()) {
    const first = rows.findIndex((other) => wereOne(other, row));
    if (first < 0 || first === index) continue;
    const { quantity, sum } = joined[first]!;
    const whole = (thousandths(quantity) + thousandths(row.quantity)) / 1000;
    joined[first] = { ...rows[first]!, quantity: whole, sum: sum + row.sum };
    joined[index] = { ...row, quantity: 0, sum: 0, marks: [] };
  }
  return joined;
}

/**
 * Takes what has come back out of a sale: a returned row belongs to the sold one with its codes, of one keg to that of its
 * glass, or else to the one with the nearest price.
 */
function withoutReturned(sold: readonly KeptRow[], returns: readonly Sale[]): KeptRow[] {
  const kept = [...sold];
  /** What went back for a product beyond what its rows had cost. */
  const excess = new Map<string, number>();
  for (const back of returns.flatMap(rowsOf)) {
    const price = back.sum / back.quantity;
    const distance = (index: number) => Math.abs(kept[index]!.sum / kept[index]!.quantity - price);
    const isOther = (index: number) => Number(!back.marks?.some((mark) => kept[index]!.marks?.includes(mark)));
    const isOtherKeg = (index: number) => Number(kept[index]!.keg?.id !== back.keg?.id);
    const isOtherPack = (index: number) => Number(kept[index]!.packId !== back.packId);
    const own = kept.flatMap(({ id, quantity }, index) => (id === back.id && quantity > 0 ? index : []));
    let left = thousandths(back.quantity);
    own.sort(
      (one, other) =>
        isOther(one) - isOther(other) ||
        isOtherKeg(one) - isOtherKeg(other) ||
        isOtherPack(one) - isOtherPack(other) ||
        distance(one) - distance(other),
    );
    for (const index of own) {
      const row = kept[index]!;
      const part = Math.min(left, thousandths(row.quantity));
      const given = Math.round((back.sum * part) / thousandths(back.quantity));
      const sum = Math.min(row.sum, given);
      excess.set(row.id, (excess.get(row.id) ?? 0) + given - sum);
      kept[index] = withoutPart(row, part, sum, back.marks ?? []);
      left -= part;
      if (left === 0) break;
    }
  }
  // Where more went back for one row than it had cost, the customer has less to get for the others, first of this product.
  for (const [id, sum] of excess) {
    let left = sum;
    const isOther = (index: number) => Number(kept[index]!.id !== id);
    for (const index of [...kept.keys()].sort((one, other) => isOther(one) - isOther(other))) {
      const row = kept[index]!;
      const cut = Math.min(row.sum, left);
      kept[index] = { ...row, sum: row.sum - cut };
      left -= cut;
    }
  }
  return kept;
}

/** What hasn't come back of a sale, row by row. */
export const keptRows = (sale: Sale, returns: readonly Sale[]) => withoutReturned(soldRows(sale), returns);

/** The rows that can still come back: what was one row goes together. */
export const returnableRows = (sale: Sale, returns: readonly Sale[]) =>
  withoutReturned(joinCut(soldRows(sale)), returns);

/** The codes that the customer still has of each product; a product that was sold without codes isn't there. */
export function codesByProduct(kept: readonly KeptRow[]): Map<string, readonly string[]> {
  const codes = new Map<string, readonly string[]>();
  for (const { id, quantity, marks = [] } of kept) {
    if (quantity > 0 && marks.length > 0) codes.set(id, [...(codes.get(id) ?? []), ...marks]);
  }
  return codes;
}

/**
 * Whether more is to go back than the customer still has of some product, or has paid for it; or another piece than was
 * sold.
 */
export function exceeds(back: readonly Position[], kept: readonly KeptRow[]): boolean {
  const total = (rows: readonly Position[], id: string, of: (row: Position) => number) =>
    rows.reduce((sum, row) => (row.id === id ? sum + of(row) : sum), 0);
  const isMore = (id: string, of: (row: Position) => number) => total(back, id, of) > total(kept, id, of);
  const codes = codesByProduct(kept);
  const isForeign = ({ id, marks = [] }: Position) => marks.some((mark) => codes.get(id)?.includes(mark) === false);
  return back.some(
    (row) =>
      isMore(row.id, ({ quantity }) => thousandths(quantity)) || isMore(row.id, ({ sum }) => sum) || isForeign(row),
  );
}
