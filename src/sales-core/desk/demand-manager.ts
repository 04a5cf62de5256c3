import { recalcAnswer } from '#api/answers.ts';
import { type RecalcAnswer, type RecalcRequest, ServicePath } from '#api/contract.ts';
import { DravikError } from '#api/errors.ts';
import { httpClient } from '#api/page/http-client.ts';
import { LoyaltyDiscountRecalcException, NetworkException } from '#receipt/exceptions.ts';
import { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import type { DemandManager } from '#receipt/host.ts';
import { OnlineRecalcPosition } from '#receipt/positions.ts';
import type { OnlineReceipt } from '#receipt/receipts.ts';
import { OnlineRecalcReceipt } from '#receipt/receipts.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { counterLimit } from '../session/status.ts';

const units = (sum: number) => fromKopecks(kopecks(sum));

function toRequest(
  { positions, counterparty }: OnlineReceipt,
  transactionType: RecalcRequest['transactionType'],
  bonusToSpend?: number,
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

const askService = (body: RecalcRequest) =>
  httpClient.fetch(
    { method: 'POST', path: ServicePath.recalculate, body },
    { limit: counterLimit(), read: recalcAnswer },
  );

/** Turns a paid receipt into final ones, and has the service compute one with bonus points. */
export const createDemandManager = (ask: (body: RecalcRequest) => Promise<RecalcAnswer>): DemandManager => ({
  recalcOfflineReceipt,

  async recalcOnlineReceipt(receipt, transactionType, preferredBonusToSpend) {
    const body = toRequest(receipt, transactionType, preferredBonusToSpend);
    const answer = await ask(body).catch((failure: unknown) => {
      const isAway = failure instanceof DravikError && ['network-error', 'service-error'].includes(failure.kind);
      throw isAway ? new NetworkException() : new LoyaltyDiscountRecalcException();
    });
    return new OnlineRecalcReceipt({
      originReceipt: receipt,
      valueToPay: units(answer.sum),
      chequeSumWithoutDiscount: units(answer.sumWithoutDiscount),
      recalcPositions: receipt.positions.map((row, place) => {
        const { priceWithDiscount, discountPercent } = answer.positions[place]!;
        const { id, assortment, counter, price, pack, taxSystem, countryFieldsUz, item } = row;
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

export const demandManager = createDemandManager(askService);
