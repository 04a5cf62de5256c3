import { Decimal, type DecimalSource } from './decimal.ts';
import { type Kopecks, kopecks } from './money.ts';

/** A gift card as the service answers it. */
export interface GiftcardDetails {
  /** The card's number. */
  readonly name: string;
  /** Only "CAN_BE_USED" pays. */
  readonly status: string;
  readonly expireDate?: string;
  readonly currentBalance?: Kopecks;
  readonly initialBalance?: Kopecks;
}

/** What one card pays. */
export interface GiftCardCoverage {
  readonly giftCard: GiftcardDetails;
  readonly paymentSum: Kopecks;
}

/** Lets the cards pay one after another, each up to its balance. */
export function calcGiftCardsCoverage(
  giftCards: readonly GiftcardDetails[],
  requiredSum: Kopecks,
): { coverage: GiftCardCoverage[]; restSum: Kopecks } {
  let restSum = requiredSum;
  const coverage = giftCards.map((giftCard) => {
    const paymentSum = kopecks(Math.min(restSum, giftCard.currentBalance ?? 0));
    restSum = kopecks(restSum - paymentSum);
    return { giftCard, paymentSum };
  });
  return { coverage, restSum };
}

/** What the chosen cards pay; nothing when none is chosen. */
export function prepareGiftCardsForPayment(
  giftCards: readonly (GiftcardDetails | null | undefined)[],
  requiredSum: Kopecks,
): GiftCardCoverage[] | undefined {
  const { coverage } = calcGiftCardsCoverage(
    giftCards.filter((card) => card != null),
    requiredSum,
  );
  return coverage.length > 0 ? coverage : undefined;
}

/** The sum of a list of card payments, in the unit that they are in. */
export function calcGiftCardsSum(payments: readonly { readonly paymentSum: DecimalSource }[] = []): Decimal {
  return payments.reduce((sum, { paymentSum }) => sum.plus(paymentSum), new Decimal(0));
}
