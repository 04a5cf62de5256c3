import type { Counter } from '#receipt/counters.ts';
import { Mark, Marks, QuantityWithMark } from '#receipt/counters.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import { maxBig } from '#shared/format/decimal.ts';

type Edited = {
  /** The codes that the cashier began with, and those that he has left. */
  opened: readonly string[];
  codes: readonly string[];
  /** A weight, or the part of a pack; absent for whole pieces. */
  quantity?: Decimal;
};

/** A row's counter after its codes were edited. What was scanned into it meanwhile stays. */
export function editedCounter(now: Counter, { opened, codes, quantity }: Edited): Counter {
  const known = new Map(now.marks.map((mark) => [mark.value, mark]));
  const scanned = now.marks.filter(({ value }) => !opened.includes(value) && !codes.includes(value));
  const marks = [...codes.map((code) => known.get(code) ?? Mark.from(code)), ...scanned];
  if (quantity) return new QuantityWithMark(quantity, marks);
  // Of pieces that had no code yet, each new one takes its own.
  const missing = now.kind === 'Marks' ? now.extraQuantity.minus(Math.max(0, marks.length - now.marks.length)) : 0;
  return new Marks(marks, maxBig(0, missing));
}
