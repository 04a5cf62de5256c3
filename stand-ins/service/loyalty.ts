/*
 * Prices a receipt in kopecks. Each unit price is first reduced by the buyer's discount, then the
 * points spent shrink the reduced prices by one common factor, and points are earned on what
 * remains. A transaction either spends or earns, as `transactionType` says.
 */
import type { RecalcAnswer, RecalcRequest, ServiceCounterparty } from '#api/contract.ts';

const EARNED_SHARE = 0.05;
const MOST_PAID_BY_POINTS = 0.5;
const KOPECKS_OF_A_POINT = 100;

/** A receipt as the service reckons it: the discounts first, then points, of which each pays a rouble and all at most half. */
export function recalculate(
  request: RecalcRequest,
  { bonus }: ServiceCounterparty,
  needVerification: boolean,
  /** The buyer's discount on a product, in percent. */
  discountOn: (goodId: string) => number,
): RecalcAnswer {
  const { positions, transactionType, bonusToSpend = Number.POSITIVE_INFINITY } = request;
  type Position = (typeof positions)[number];
  const sumOf = (price: (position: Position) => number) =>
    positions.reduce((total, position) => total + Math.round(position.quantity * price(position)), 0);
  const sumWithoutDiscount = sumOf(({ price }) => price);
  const reduced = ({ id, price }: Position) => Math.round(price * (1 - discountOn(id) / 100));
  const reducedSum = sumOf(reduced);
  // Two units at 10000 with 10% off come to 18000, so at most 90 points may be spent.
  const most = Math.floor((reducedSum * MOST_PAID_BY_POINTS) / KOPECKS_OF_A_POINT);
  const spent = transactionType === 'SPEND' ? Math.min(bonus?.balance ?? 0, most, bonusToSpend) : 0;
  // With 80 points spent on 18000 the factor is 10000 / 18000, and a price of 9000 becomes 5000.
  // The `|| 1` avoids dividing by zero on an empty or free receipt.
  const left = 1 - (spent * KOPECKS_OF_A_POINT) / (reducedSum || 1);
  const discounted = (position: Position) => Math.round(reduced(position) * left);
  const sum = sumOf(discounted);
  const earned = transactionType === 'EARN' ? Math.floor((sum * EARNED_SHARE) / KOPECKS_OF_A_POINT) : 0;
  return {
    positions: positions.map((position) => ({
      id: position.id,
      priceWithDiscount: discounted(position),
      discountPercent: (1 - left * (1 - discountOn(position.id) / 100)) * 100,
    })),
    sum,
    sumWithoutDiscount,
    bonusProgram: bonus && { id: bonus.programId, name: bonus.programName },
    needVerification: needVerification && transactionType === 'SPEND',
    bonusToEarn: bonus ? earned : 0,
    bonusToSpend: spent,
    paidWithBonus: reducedSum - sum,
    receiptText: bonus && `${bonus.programName}: ${spent ? `списано ${spent}` : `начислено ${earned}`}`,
  };
}
