import { Decimal } from '#shared/domain/decimal.ts';
import { UnhandledPaidSumType } from '#shared/errors/application-exceptions.ts';
import { maxBig, minBig, sumBy } from '#shared/format/decimal.ts';
import { createChildBasedOnArgs, type GiftCardPayment, type PaidSum } from './paid-sum.ts';
import type { FinalPosition } from './positions.ts';
import type { ByTaxSystem } from './tax-groups.ts';

const ZERO = new Decimal(0);

const mapValues = <A, B>(byTax: ByTaxSystem<A>, change: (value: A) => B): ByTaxSystem<B> =>
  new Map([...byTax].map(([taxSystem, value]) => [taxSystem, change(value)]));

const total = (byTax: ByTaxSystem<Decimal>) => sumBy([...byTax.values()], (sum) => sum);

/**
 * Splits a sum in proportion to the amounts, in whole kopecks. The rounding rest goes to the first tax systems that can
 * take it, so that no share is negative or above its own amount.
 */
export function distributeSum(requiredSum: Decimal, amountByTax: ByTaxSystem<Decimal>): ByTaxSystem<Decimal> {
  const whole = total(amountByTax);
  const rawShares = mapValues(amountByTax, (amount) => {
    const product = requiredSum.times(amount);
    return product.eq(0) ? ZERO : product.div(whole).round(2);
  });
  let rest = requiredSum.minus(total(rawShares));
  if (rest.eq(0)) return rawShares;
  return new Map(
    [...amountByTax].map(([taxSystem, amount]) => {
      const raw = rawShares.get(taxSystem) ?? ZERO;
      const share = maxBig(ZERO, minBig(amount, raw.plus(rest)));
      rest = rest.minus(share.minus(raw));
      return [taxSystem, share];
    }),
  );
}

/** Takes cards off the front of the list until the sum is reached; the last one may pay a part only. */
function takeCards(cards: GiftCardPayment[], sum: Decimal): GiftCardPayment[] {
  const taken: GiftCardPayment[] = [];
  let due = sum;
  for (let card = cards[0]; card && due.gt(0); card = cards[0]) {
    const paymentSum = minBig(card.paymentSum, due);
    taken.push({ ...card, paymentSum });
    due = due.minus(paymentSum);
    const left = card.paymentSum.minus(paymentSum);
    if (left.gt(0)) cards[0] = { ...card, paymentSum: left };
    else cards.shift();
  }
  return taken;
}

/**
 * Pays the shares one after another: with gift cards first, then the advance, the card or QR money, and cash. The last
 * one gets all that is left, so that the change is on its receipt.
 */
export function distributePaidSum(paidSum: PaidSum, requiredSumByTax: ByTaxSystem<Decimal>): ByTaxSystem<PaidSum> {
  if (paidSum.paymentType.kind === 'debt') throw new UnhandledPaidSumType();
  const cards = [...(paidSum.giftCardsData ?? [])];
  let { advance, nonCash, qr, cash } = paidSum;
  let receiptsLeft = requiredSumByTax.size;

  return mapValues(requiredSumByTax, (share) => {
    receiptsLeft -= 1;
    if (receiptsLeft === 0) return createChildBasedOnArgs(cash, nonCash, qr, cards, advance);

    const cardsPart = takeCards(cards, share);
    let due = share.minus(sumBy(cardsPart, (card) => card.paymentSum));
    const take = (available: Decimal) => {
      const part = minBig(available, due);
      due = due.minus(part);
      return part;
    };
    const [advancePart, nonCashPart, qrPart] = [take(advance), take(nonCash), take(qr)];
    advance = advance.minus(advancePart);
    nonCash = nonCash.minus(nonCashPart);
    qr = qr.minus(qrPart);
    cash = cash.minus(due);
    return createChildBasedOnArgs(due, nonCashPart, qrPart, cardsPart, advancePart);
  });
}

export interface PaidData {
  readonly requiredSum: Decimal;
  readonly paidSum: PaidSum;
  readonly prepaidSum: PaidSum;
}

/** Splits what was to be paid, was paid now and was paid in advance over the tax systems of the rows. */
export function paidDataByTaxSystems({
  positionsByTax,
  ...sale
}: PaidData & {
  readonly positionsByTax: ByTaxSystem<readonly FinalPosition[]>;
}): ByTaxSystem<PaidData> {
  if (positionsByTax.size <= 1) return mapValues(positionsByTax, () => sale);

  const amounts = mapValues(positionsByTax, (positions) => sumBy(positions, ({ amount }) => amount));
  const prepaidShares = distributeSum(sale.prepaidSum.total, amounts);
  const notPrepaid = new Map([...amounts].map(([tax, sum]) => [tax, sum.minus(prepaidShares.get(tax) ?? ZERO)]));
  const requiredSums = distributeSum(sale.requiredSum, notPrepaid);
  const prepaidSums = distributePaidSum(sale.prepaidSum, prepaidShares);
  const paidSums = distributePaidSum(sale.paidSum, requiredSums);
  return new Map(
    [...requiredSums].map(([taxSystem, requiredSum]) => [
      taxSystem,
      { requiredSum, paidSum: paidSums.get(taxSystem)!, prepaidSum: prepaidSums.get(taxSystem)! },
    ]),
  );
}
