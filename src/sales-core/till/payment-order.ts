import { PAPERLESS_VENDORS } from '#fiscal/operations.ts';
import type { PaymentOrder } from '#payments/model/contract.ts';
import { $order } from '#payments/model/payment.ts';
import type { OpenQrCode } from '#payments/model/sale-payment.ts';
import { paymentTxt } from '#payments/texts.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { agreedBonus, isBonusBuyer } from '#receipt/points.ts';
import { dueOf, type Receipt } from '#receipt/receipts.ts';
import { keyOf } from '#receipt/same-receipt.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import type { Payable } from '../journal/notices.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { PaidCodes } from './in-doubt/paid-codes.ts';
import type { ShiftManager } from './shift/shift-manager.ts';
import { findUnsellable } from './wait-for-marks.ts';

/**
 * Whether another sum is due than the cashier has named, or to somebody else. An online receipt has none before the service
 * has reckoned it.
 */
export const isOrderOutdated = (order: Pick<PaymentOrder, 'sum' | 'isDemand'> | null, current: Receipt): boolean =>
  current.kind === 'OnlineReceipt' || dueOf(current) !== order?.sum || current.isDemand !== order.isDemand;

/** The points of a buyer who has any; without numbers where the service was away when the sum was fixed. */
function bonusOf(receipt: Receipt): PaymentOrder['bonus'] {
  if (!isBonusBuyer(receipt)) return undefined;
  if (receipt.kind !== 'OnlineRecalcReceipt') return {};
  return { bonusToEarn: receipt.bonusValueToEarn, bonusToSpend: receipt.bonusValueToSpend };
}

/** What the cashier is shown of a receipt that is to be paid. */
export const describeOrder = (
  receipt: Receipt,
  ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR'>,
) => ({
  isDemand: receipt.isDemand,
  sum: dueOf(receipt),
  discount: kopecks(toKopecks(receipt.subAmount) - toKopecks(receipt.amount())),
  prepaidSum: receipt.kind === 'OfflineReceipt' ? toKopecks(receipt.prepaidSum.total) : undefined,
  // What was paid at another till goes back by that till's own terminal.
  hasAdditionalPayment: ac.localSettings.enabledAdditionalPayment || !receipt.isDemand,
  isFiscal: ac.retailHasFR(),
  isPaperOptional: PAPERLESS_VENDORS.includes(ac.localSettings.fr?.settings.vendor ?? ''),
  isNonFiscalAllowed: ac.retailHasFR() && !ac.remoteSettings.deviceSettings.frRequired,
  counterParty: receipt.counterparty,
  bonus: bonusOf(receipt),
});

interface QrEdges {
  readonly askCashier: AskCashier;
  readonly receipt: Pick<ReceiptStore, 'getState' | 'subscribe' | 'inTurn'>;
  readonly codes: Pick<PaidCodes, 'keep' | 'obstacleFor' | 'seePaid' | 'seeUnpaid'>;
  readonly shiftManager: Pick<ShiftManager, 'ready' | 'store'>;
  printObstacle(operations: ReceiptOperations): Promise<string | undefined>;
  /** Lets a receipt that is paid already leave the cashier's hands. */
  letGo(draft: string): Promise<void>;
  /** Why nobody is to pay this sum now. */
  paidObstacle(sale: Payable, sum: Kopecks): Promise<string | undefined>;
  /** Why the gift cards, or what was paid for an order in advance, can't pay their part. */
  prepaidObstacle(giftCards: OpenQrCode['giftCards']): Promise<string | undefined>;
}

/** How the current receipt may be paid by QR code. */
export function qrTerms({
  receipt,
  askCashier,
  codes,
  shiftManager,
  letGo,
  ...obstacles
}: QrEdges): PaymentOrder['qr'] {
  const current = receipt.getState() as OpenReceipt;
  const { total, qr } = current.kind === 'OfflineReceipt' ? current.prepaidSum : new Cash(new Decimal(0));
  const key = keyOf(current);
  return {
    async checkGoods(giftCards) {
      // Another till may have spent the buyer's points while the payment stood open.
      if (agreedBonus(receipt.getState())) await receipt.inTurn((operations) => operations.prepareForPayment());
      if (isOrderOutdated($order.getState(), receipt.getState())) throw new Error(saleTxt('sale.changed'));
      const advice = await findUnsellable(receipt, () => {}, askCashier);
      if (advice) throw new Error(advice);
      const onCode = await codes.obstacleFor(current, () => {}, letGo);
      if (onCode !== undefined) throw new Error(onCode || paymentTxt('payment.maybe-paid'));
      await shiftManager.ready(true);
      // A code's payment can't be refused afterwards: whatever it pays for must be printed.
      const obstacle =
        (await receipt.inTurn(obstacles.printObstacle)) ??
        (await obstacles.paidObstacle({ direction: 'sale', draft: writeReceipt(current) }, dueOf(current))) ??
        (await obstacles.prepaidObstacle(giftCards));
      if (obstacle) throw new Error(obstacle);
    },
    hasQrPrepayment: qr.gt(0),
    hasNonQrPrepayment: total.gt(qr),
    hasSeveralTaxSystems: current.hasSeveralTaxSystems(),
    receipt: key,
    keepCode: (code) =>
      codes.keep({ ...code, ...key, draft: writeReceipt(current) }, shiftManager.store.state.shift?.id ?? ''),
    seePaid: (operationId) => codes.seePaid(operationId, letGo),
    seeUnpaid: codes.seeUnpaid,
  };
}
