import type { RecalcAnswer, RecalcRequest, ServiceCounterparty } from '#api/contract.ts';

const EARNED_SHARE = 0.05;
const MOST_PAID_BY_POINTS = 0.5;
const KOPECKS_OF_A_POINT = 100;

/** A receipt as the bonus programme sees it: a point is worth a rouble and pays at most half. */
export function recalculate(
  request: RecalcRequest,
  { bonus }: ServiceCounterparty,
  needVerification: boolean,
): RecalcAnswer {
  const { positions, transactionType, bonusToSpend = Number.POSITIVE_INFINITY } = request;
  const sumOf = (price: (position: (typeof positions)[number]) => number) =>
    positions.reduce((total, position) => total + Math.round(position.quantity * price(position)), 0);
  const sumWithoutDiscount = sumOf(({ price }) => price);
  const most = Math.floor((sumWithoutDiscount * MOST_PAID_BY_POINTS) / KOPECKS_OF_A_POINT);
  const spent = transactionType === 'SPEND' ? Math.min(bonus?.balance ?? 0, most, bonusToSpend) : 0;
  const left = 1 - (spent * KOPECKS_OF_A_POINT) / (sumWithoutDiscount || 1);
  const discounted = (price: number) => Math.round(price * left);
  const sum = sumOf(({ price }) => discounted(price));
  const earned = transactionType === 'EARN' ? Math.floor((sum * EARNED_SHARE) / KOPECKS_OF_A_POINT) : 0;
  return {
    positions: positions.map(({ id, price }) => ({
      id,
      priceWithDiscount: discounted(price),
      discountPercent: (1 - left) * 100,
    })),
    sum,
    sumWithoutDiscount,
    bonusProgram: bonus && { id: bonus.programId, name: bonus.programName },
    needVerification: needVerification && transactionType === 'SPEND',
    bonusToEarn: bonus ? earned : 0,
    bonusToSpend: spent,
    paidWithBonus: sumWithoutDiscount - sum,
    receiptText: bonus && `${bonus.programName}: ${spent ? `списано ${spent}` : `начислено ${earned}`}`,
  };
}
