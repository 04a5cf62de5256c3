/*
 * Recalculates an online receipt through the service, for earning or for spending bonus points.
 * When the buyer's account can be loaded, the wish is first cut to its balance; the receipt is
 * then put into the service's terms, and the answer is joined back to the receipt's rows by their
 * order. Failures on the way to the answer leave as one of two exceptions. The service call and
 * the account lookup come in as functions, and nothing is kept between calls.
 */
import { recalcAnswer } from '#api/answers.ts';
import { type RecalcAnswer, type RecalcRequest, ServicePath } from '#api/contract.ts';
import { DravikError } from '#api/errors.ts';
import { httpClient } from '#api/page/http-client.ts';
import { LoyaltyDiscountRecalcException, NetworkException } from '#receipt/exceptions.ts';
import { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import type { DemandManager } from '#receipt/host.ts';
import { OnlineRecalcPosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import type { OnlineReceipt } from '#receipt/receipts.ts';
import { OnlineRecalcReceipt } from '#receipt/receipts.ts';
import type { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { counterLimit } from '../session/status.ts';
import { whilePatient } from './service-wait.ts';

/**
 * Sums in the answer are in kopecks, so 12345 comes out as 123.45.
 */
const units = (sum: number) => fromKopecks(kopecks(sum));

type Wish = readonly [transactionType: RecalcRequest['transactionType'], bonusToSpend?: number];

function toRequest(
  { positions, counterparty }: OnlineReceipt,
  ...[transactionType, bonusToSpend]: Wish
): RecalcRequest {
  return {
    counterpartyId: parseId(counterparty?.id ?? '').uuid,
    transactionType,
    bonusToSpend,
    positions: positions.map(({ item, quantity, price }) => ({
      id: parseId(item.id).uuid,
      quantity: quantity.toNumber(),
      price: toKopecks(price),
    })),
  };
}

export const askService = (body: RecalcRequest) =>
  httpClient.fetch(
    { method: 'POST', path: ServicePath.recalculate, body },
    { limit: counterLimit(), read: recalcAnswer },
  );

/** Who has no points left earns some. */
function withinPoints({ counterparty }: OnlineCounterparty, [transactionType, points]: Wish): Wish {
  // An account without bonus data, or without a balance in it, counts as having 0 points and so
  // falls to earning.
  const { balance = 0 } = (counterparty.bonus ?? {}) as { balance?: number };
  if (transactionType === 'EARN' || balance === 0) return ['EARN'];
  // With a balance of 300, a wish for 500 spends 300 and a wish for 100 spends 100; no number at
  // all means the whole 300.
  return ['SPEND', Math.min(points ?? balance, balance)];
}

function toException(failure: unknown) {
  if (failure instanceof NetworkException) return failure;
  // Only these two kinds count as the service being out of reach. Any other failure, even one
  // unrelated to the service, is reported as a failed recalculation.
  const isAway = failure instanceof DravikError && ['network-error', 'service-error'].includes(failure.kind);
  return isAway ? new NetworkException() : new LoyaltyDiscountRecalcException();
}

type Edges = {
  ask: (body: RecalcRequest) => Promise<RecalcAnswer>;
  /** Answers a buyer whose account the service believes to be fuller than it is. */
  loadSpender: (buyer: OnlineCounterparty, receiptId?: string) => Promise<OnlineCounterparty | undefined>;
};

/** Turns a paid receipt into final ones, and has the service compute one with bonus points. */
export const createDemandManager = ({ ask, loadSpender }: Edges): DemandManager => ({
  recalcOfflineReceipt,

  async recalcOnlineReceipt(asked, ...wish) {
    async function recalculate() {
      const { counterparty } = asked;
      // Without a loaded account the receipt and the wish go to the service as they were passed
      // in, with no cap on the points.
      const spender = counterparty?.kind === 'online' ? await loadSpender(counterparty, asked.id) : undefined;
      const receipt = spender ? withFields(asked, { counterparty: spender }) : asked;
      const [type, points] = spender ? withinPoints(spender, wish) : wish;
      const answer = await ask(toRequest(receipt, type, points));
      // Another receipt may have taken them since: this one earns some.
      const spendsNone = type === 'SPEND' && answer.bonusToSpend === 0 && answer.sum > 0;
      // The second answer replaces the first completely, so sums, rows and bonus figures come from
      // the same request. A receipt whose sum is 0 keeps its first answer.
      return { receipt, answer: spendsNone ? await ask(toRequest(receipt, 'EARN')) : answer };
    }
    const { receipt, answer } = await whilePatient(recalculate()).catch((failure: unknown) =>
      Promise.reject(toException(failure)),
    );
    return new OnlineRecalcReceipt({
      originReceipt: receipt,
      valueToPay: units(answer.sum),
      chequeSumWithoutDiscount: units(answer.sumWithoutDiscount),
      recalcPositions: receipt.positions.map((row, place) => {
        // Rows are matched by place, not by id: the answer must hold one for each position, in the
        // order in which toRequest sent them.
        const { priceWithDiscount, discountPercent } = answer.positions[place]!;
        const { id, assortment, counter, price, pack, taxSystem, countryFieldsUz, item } = row;
        // The service gives a percentage and the position takes a ratio: 15 becomes 0.15.
        return new OnlineRecalcPosition({
          id,
          assortment,
          counter,
          price,
          pack,
          taxSystem,
          countryFieldsUz,
          vat: item.vat,
          priceWithDiscount: units(priceWithDiscount),
          discountRatio: new Decimal(discountPercent).div(100),
        });
      }),
      bonusProgram: answer.bonusProgram,
      needVerification: answer.needVerification,
      bonusValueToEarn: answer.bonusToEarn,
      bonusValueToSpend: answer.bonusToSpend,
      paidWithBonusPoint: answer.paidWithBonus,
      receiptBonusInfo: answer.receiptText,
    });
  },
});
