import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { Decimal } from '#shared/domain/decimal.ts';

/** One marking code of a row. */
export class Mark {
  readonly value: string;
  /** The register's verdict, as the validation queue tells it. */
  readonly status: string;
  /** Absent until the queue has taken the code. */
  readonly chzCheckResult?: ChzValidationData;

  constructor({ value, status, chzCheckResult }: Mark) {
    this.value = value;
    this.status = status;
    this.chzCheckResult = chzCheckResult;
  }

  /** A code that was just scanned. */
  static from(code: string): Mark {
    return new Mark({ value: code, status: 'INITIAL' });
  }
}

const ZERO = new Decimal(0);

/** Both lists; a code that stands in both is kept once, as the first list has it. */
function joinMarks(marks: readonly Mark[], others: readonly Mark[]): Mark[] {
  return [...marks, ...others.filter(({ value }) => !marks.some((mark) => mark.value === value))];
}

/** A plain quantity. */
export class Quantity {
  readonly kind = 'Quantity';
  readonly quantity: Decimal;
  readonly marks: readonly Mark[] = [];

  constructor(quantity: Decimal) {
    this.quantity = quantity;
  }

  add(other: Counter): Quantity {
    return new Quantity(this.quantity.plus(other.quantity));
  }
}

/** Marked pieces, a code for each; `extraQuantity` counts those without one. */
export class Marks {
  readonly kind = 'Marks';
  readonly quantity: Decimal;
  readonly marks: readonly Mark[];
  readonly extraQuantity: Decimal;

  constructor(marks: readonly Mark[], extraQuantity = ZERO) {
    this.marks = marks;
    this.extraQuantity = extraQuantity;
    this.quantity = extraQuantity.plus(marks.length);
  }

  add(other: Counter): Marks {
    const othersExtra = other.quantity.minus(other.marks.length);
    return new Marks(joinMarks(this.marks, other.marks), this.extraQuantity.plus(othersExtra));
  }
}

/** As the cashier knows it. One without a code is known by nothing else, and soon it may be on no tap any more. */
export type PouredKeg = { readonly id: string; readonly note: string };

/** A weighed, poured or partial quantity with the codes that it was taken from. */
export class QuantityWithMark {
  readonly kind = 'QuantityWithMark';
  readonly quantity: Decimal;
  readonly marks: readonly Mark[];
  /** Of beer on tap. */
  readonly keg?: PouredKeg;

  constructor(quantity: Decimal, marks: readonly Mark[], keg?: PouredKeg) {
    this.quantity = quantity;
    this.marks = marks;
    this.keg = keg;
  }

  /** The codes as texts. */
  get simple(): string[] {
    return this.marks.map(({ value }) => value);
  }

  add(other: Counter): QuantityWithMark {
    return new QuantityWithMark(this.quantity.plus(other.quantity), joinMarks(this.marks, other.marks), this.keg);
  }
}

/** How much a row holds. `add` puts a repeated scan of the same kind into it. */
export type Counter = Quantity | Marks | QuantityWithMark;

/** Where it was poured from. */
export const kegOf = (counter?: Counter): PouredKeg | undefined =>
  counter?.kind === 'QuantityWithMark' ? counter.keg : undefined;

/** The counter with the marks that `change` gives for its own. */
export function mapMarks<C extends Counter>(counter: C, change: (mark: Mark) => Mark): C;
export function mapMarks(counter: Counter, change: (mark: Mark) => Mark): Counter {
  switch (counter.kind) {
    case 'Quantity':
      return counter;
    case 'Marks':
      return new Marks(counter.marks.map(change), counter.extraQuantity);
    case 'QuantityWithMark':
      return new QuantityWithMark(counter.quantity, counter.marks.map(change), counter.keg);
  }
}
