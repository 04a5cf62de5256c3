/*
 * Describes the payment of a receipt as one value, whose class tells the kind of payment. The
 * subclasses check their amounts and hand them to the shared constructor, which fills absent parts
 * with zero and works out the total once. `createChildBasedOnArgs` goes the other way, from bare
 * amounts to the fitting class, and relies on those checks to refuse what doesn't fit.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { calcGiftCardsSum, type GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { UnhandledPaidSumType } from '#shared/errors/application-exceptions.ts';
import { Precondition } from '#shared/utils/precondition.ts';

/** What a gift card pays, in currency units like every sum of a payment. */
export interface GiftCardPayment {
  readonly giftCard: GiftcardDetails;
  readonly paymentSum: Decimal;
}

/** How a receipt is paid; a mixed payment also tells two of its parts. */
export type PaymentType =
  | { readonly kind: 'cash' | 'nonCash' | 'qr' | 'advance' | 'giftCards' | 'debt' }
  | { readonly kind: 'mixed'; readonly nonCashPart: Decimal; readonly advancePart: Decimal };

interface Parts {
  readonly cash?: Decimal;
  readonly nonCash?: Decimal;
  readonly qr?: Decimal;
  readonly giftCardsData?: readonly GiftCardPayment[];
  readonly advance?: Decimal;
  readonly debtSum?: Decimal;
}

const ZERO = new Decimal(0);

/** The payment of a receipt, in currency units. */
export abstract class PaidSum {
  /**
   * Set by the subclass after `super()` returns, so the constructor below can't read it.
   */
  abstract readonly paymentType: PaymentType;
  /** May be more than what is due: the rest is the change. */
  readonly cash: Decimal;
  readonly nonCash: Decimal;
  readonly qr: Decimal;
  /**
   * Unlike the other parts it has no default: without cards it stays undefined.
   */
  readonly giftCardsData?: readonly GiftCardPayment[];
  readonly advance: Decimal;
  readonly debtSum: Decimal;
  readonly total: Decimal;

  constructor({ cash = ZERO, nonCash = ZERO, qr = ZERO, giftCardsData, advance = ZERO, debtSum = ZERO }: Parts) {
    this.cash = cash;
    this.nonCash = nonCash;
    this.qr = qr;
    this.giftCardsData = giftCardsData;
    this.advance = advance;
    this.debtSum = debtSum;
    // A debt stands for the whole total and the other parts aren't added to it. Otherwise cash
    // counts in full, change included: 1000 handed over for 900 gives a total of 1000.
    this.total = debtSum.gt(0)
      ? debtSum
      : cash.plus(nonCash).plus(qr).plus(calcGiftCardsSum(giftCardsData)).plus(advance);
  }
}

/** `Cash` of 0 is a payment of nothing. */
export class Cash extends PaidSum {
  readonly paymentType = { kind: 'cash' } as const;

  constructor(cash: Decimal) {
    // Zero is allowed here, unlike in the other kinds, because a payment with no parts at all ends
    // up as `Cash`.
    Precondition.require(cash.gte(0), 'cash >= 0');
    super({ cash });
  }
}

export class NonCash extends PaidSum {
  readonly paymentType = { kind: 'nonCash' } as const;

  constructor(nonCash: Decimal) {
    Precondition.require(nonCash.gt(0), 'nonCash > 0');
    super({ nonCash });
  }
}

/** A QR payment; gift cards or an advance beside it keep their parts. */
export class Qr extends PaidSum {
  readonly paymentType = { kind: 'qr' } as const;

  constructor(qr: Decimal, giftCardsData?: readonly GiftCardPayment[], advance?: Decimal) {
    Precondition.require(qr.gt(0), 'qr > 0');
    // An `advance` left undefined becomes zero through the default in the base constructor.
    super({ qr, giftCardsData, advance });
  }
}

export class Advance extends PaidSum {
  readonly paymentType = { kind: 'advance' } as const;

  constructor(advance: Decimal) {
    Precondition.require(advance.gt(0), 'advance > 0');
    super({ advance });
  }
}

export class GiftCards extends PaidSum {
  readonly paymentType = { kind: 'giftCards' } as const;

  constructor(giftCardsData: readonly GiftCardPayment[]) {
    // The sum is checked, not the length of the list: cards that pay nothing are no payment.
    Precondition.require(calcGiftCardsSum(giftCardsData).gt(0), 'giftCards > 0');
    super({ giftCardsData });
  }
}

export class Debt extends PaidSum {
  readonly paymentType = { kind: 'debt' } as const;

  constructor(debtSum: Decimal) {
    Precondition.require(debtSum.gt(0), 'debtSum > 0');
    super({ debtSum });
  }
}

export class Mixed extends PaidSum {
  readonly paymentType: PaymentType;

  constructor(cash: Decimal, nonCash: Decimal, giftCardsData?: readonly GiftCardPayment[], advance = ZERO) {
    // Any two parts above zero will do: cash 0, non-cash 300 and advance 200 pass, while cash 500
    // alone doesn't.
    Precondition.require(
      hasMultiplePaymentTypes([cash, nonCash, calcGiftCardsSum(giftCardsData), advance]),
      'смешанная оплата требует минимум 2 части',
    );
    super({ cash, nonCash, giftCardsData, advance });
    // Cash and gift cards aren't repeated here; they are read from the payment's own fields.
    this.paymentType = { kind: 'mixed', nonCashPart: nonCash, advancePart: advance };
  }
}

/**
 * Counts only values above zero, so a zero or negative part is no part.
 */
export function hasMultiplePaymentTypes(values: readonly Decimal[], minCount = 2): boolean {
  return values.filter((value) => value.gt(0)).length >= minCount;
}

/** The kind of payment that has exactly these parts. */
export function createChildBasedOnArgs(
  cash: Decimal,
  nonCash: Decimal,
  qr: Decimal,
  cards?: readonly GiftCardPayment[],
  advance = ZERO,
): PaidSum {
  const giftCards = calcGiftCardsSum(cards);
  // An empty list is truthy too; dropping cards that sum to zero lets the check further down rely
  // on the list's presence.
  const giftCardsData = giftCards.gt(0) ? cards : undefined;
  // QR goes with gift cards and an advance, but not with cash or non-cash. A negative sum enters
  // this branch as well and fails the precondition of `Qr`.
  if (!qr.eq(0)) {
    if (cash.eq(0) && nonCash.eq(0)) return new Qr(qr, giftCardsData, advance);
    throw new UnhandledPaidSumType();
  }
  if (hasMultiplePaymentTypes([cash, nonCash, giftCards, advance])) {
    return new Mixed(cash, nonCash, giftCardsData, advance);
  }
  // At most one part is above zero from here on, so the order of these checks doesn't affect the
  // result. `Debt` is never returned: no argument stands for it.
  if (advance.gt(0)) return new Advance(advance);
  if (giftCardsData) return new GiftCards(giftCardsData);
  if (nonCash.gt(0)) return new NonCash(nonCash);
  // Also the result when every part is zero: a `Cash` of 0.
  return new Cash(cash);
}
