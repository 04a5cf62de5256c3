import type { CounterpartyRecord, DemandCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { sumBy } from '#shared/format/decimal.ts';
import { countedPack } from '../base-quantity.ts';
import {
  type DiscountExceedsSubAmount,
  InvalidIIN,
  InvalidINN,
  LoyaltyDiscountRecalcException,
  NetworkException,
} from '../exceptions.ts';
import type { ReceiptHost } from '../host.ts';
import { Cash } from '../paid-sum.ts';
import {
  type OfflinePosition,
  type OnlinePosition,
  offlineToOnlinePosition,
  onlineToOfflinePosition,
} from '../positions.ts';
import { withFields } from '../produce.ts';
import {
  commonFields,
  OfflineReceipt,
  type OnlineRecalcReceipt,
  OnlineReceipt,
  type Receipt,
  TransactionType,
} from '../receipts.ts';
import { legacyReceiptTxt } from '../texts.ts';
import { withNewestMarks } from './marks.ts';
import { type Fitted, withoutDiscount } from './rows.ts';
import { matchReceipt, storeReceipt } from './store.ts';

const ZERO = new Decimal(0);

/**
 * Whether somebody has typed what the customer paid for a row that comes back: that is what he gets, without a discount.
 * Another price than the shop's may have been typed before the receipt became a return.
 */
function isPaidPrice({ ac }: ReceiptHost, { isDemand }: Receipt, row: OfflinePosition | OnlinePosition): boolean {
  const unitPrice = row.item.itemPrice(ac);
  return !isDemand && (row.isPaidPrice || !row.price.eq(unitPrice.times(countedPack(row)?.quantity ?? 1)));
}

/**
 * The rows with the automatic discounts that a buyer gets; those of the one before go, the cashier's own stay where he gets
 * none. The cashier hears of it when the customer pays more than agreed.
 */
function updateOfflineDiscounts(
  host: ReceiptHost,
  receipt: Receipt,
  positions: readonly OfflinePosition[],
  counterparty?: CounterpartyRecord,
  before?: CounterpartyRecord,
): OfflinePosition[] {
  const { ac } = host;
  const items = positions.map(({ item }) => item);
  const percents = ac.discountManager.computeItems(items, counterparty);
  const percentsBefore = ac.discountManager.computeItems(items, before);
  let isAgreedLost = false;
  const updated = positions.map((row) => {
    const { type, value: own } = row.discount;
    const isFromBefore = type === 'PERCENT' && percentsBefore.get(row.item.id)?.eq(own);
    const percent = isPaidPrice(host, receipt, row) ? undefined : percents.get(row.item.id);
    // The same with him and without: he takes nothing of what was agreed.
    if (!own.eq(0) && !isFromBefore && percent && percentsBefore.get(row.item.id)?.eq(percent)) return row;
    const value = percent ?? (isFromBefore ? ZERO : undefined);
    if (!value) return row;
    const next = withFields(row, { discount: value.eq(0) ? ZeroDiscount : { type: 'PERCENT', value } });
    isAgreedLost ||= !isFromBefore && next.amount.gt(row.amount);
    return next;
  });
  if (isAgreedLost) host.showAlert(legacyReceiptTxt('receipt-reducer.discount-replaced'));
  return updated;
}

/** The receipt as the register computes it itself, for a buyer without bonus points or without the service. */
function onlineReceiptToOfflineWithDiscountRecalc(
  host: ReceiptHost,
  receipt: OnlineReceipt,
  counterparty?: DemandCounterparty,
): OfflineReceipt {
  return new OfflineReceipt({
    ...commonFields(receipt),
    counterparty,
    positions: updateOfflineDiscounts(
      host,
      receipt,
      receipt.positions.map(onlineToOfflinePosition),
      counterparty?.counterparty,
    ),
    discount: ZeroDiscount,
    reserved: new Map(),
    prepaidSum: new Cash(ZERO),
    bonusToSpend: counterparty === receipt.counterparty ? receipt.bonusToSpend : undefined,
  });
}

/** The service computes the discounts of an online receipt from its rows: those that it had are dropped. */
const offlineToOnlineReceipt = (receipt: OfflineReceipt, counterparty: DemandCounterparty) =>
  new OnlineReceipt({
    ...commonFields(receipt),
    counterparty,
    positions: receipt.positions.map(offlineToOnlinePosition),
  });

function updateCounterpartyInOfflineReceipt(
  host: ReceiptHost,
  receipt: OfflineReceipt,
  counterparty?: DemandCounterparty,
): Fitted {
  const buyers = [counterparty?.counterparty, receipt.counterparty?.counterparty] as const;
  const positions = updateOfflineDiscounts(host, receipt, receipt.positions, ...buyers);
  const next = withFields(receipt, { positions, counterparty, bonusToSpend: undefined });
  return next.discountAmount().gt(next.allowedDiscountAmount()) ? withoutDiscount(next) : [next];
}

type Points = readonly [transactionType: TransactionType, preferredBonusToSpend?: number];

/** What the service is to do with the buyer's points. */
export const agreedPoints = ({ bonusToSpend }: OnlineReceipt): Points =>
  bonusToSpend ? [TransactionType.spend, bonusToSpend] : [TransactionType.earn];

/** The service takes the buyer's discount off every row. */
function withPaidPrices(host: ReceiptHost, answer: OnlineRecalcReceipt): OnlineRecalcReceipt {
  const { originReceipt, recalcPositions, valueToPay } = answer;
  const rows = recalcPositions.map((row, place) =>
    isPaidPrice(host, originReceipt, originReceipt.positions[place]!)
      ? withFields(row, { priceWithDiscount: row.price, discountRatio: ZERO })
      : row,
  );
  const sumOf = (positions: typeof recalcPositions) => sumBy(positions, ({ subAmount }) => subAmount);
  const added = sumOf(rows).minus(sumOf(recalcPositions));
  return withFields(answer, { recalcPositions: rows, valueToPay: valueToPay.plus(added) });
}

/** Has the service compute the receipt; where it can't, the register does, and the cashier is told. */
async function callRecalcReceipt(
  host: ReceiptHost,
  receipt: OnlineReceipt,
  points: Points = agreedPoints(receipt),
): Promise<Receipt> {
  try {
    const answer = withPaidPrices(host, await host.ac.demandManager.recalcOnlineReceipt(receipt, ...points));
    const [transactionType, preferred = answer.bonusValueToSpend] = points;
    const bonusToSpend = transactionType === TransactionType.spend ? preferred : undefined;
    // What the buyer has agreed to spend outlives each change of the rows.
    return withFields(answer, { originReceipt: withFields(answer.originReceipt, { bonusToSpend }) });
  } catch (error) {
    if (!(error instanceof LoyaltyDiscountRecalcException)) throw error;
    host.showAlert(legacyReceiptTxt('receipt-reducer.unable-to-calculate-receipt'));
    return onlineReceiptToOfflineWithDiscountRecalc(host, receipt, receipt.counterparty);
  }
}

/** Stores what a wait has brought; the codes keep the states that they got meanwhile. */
const storeAnswer = (host: ReceiptHost, answer: Receipt) =>
  storeReceipt(host, withNewestMarks(answer, host.getState()));

/** Recalculates the online receipt; without a connection it stays as it is. */
export async function recalc(
  host: ReceiptHost,
  transactionType?: TransactionType,
  preferredBonusToSpend?: number,
): Promise<void> {
  const receipt = matchReceipt(host.getState())({
    online: (online) => online,
    recalc: ({ originReceipt }) => originReceipt,
  });
  try {
    const points = transactionType && ([transactionType, preferredBonusToSpend] as const);
    await storeAnswer(host, await callRecalcReceipt(host, receipt, points));
  } catch (error) {
    if (!(error instanceof NetworkException)) throw error;
    await storeAnswer(host, receipt);
  }
}

/** The service was away when the sum was fixed: it may reckon now, unless a discount of the cashier's would be lost. */
async function backToService(host: ReceiptHost): Promise<void> {
  const receipt = host.getState();
  if (receipt.kind !== 'OfflineReceipt' || !receipt.isDemand || receipt.customerOrderId) return;
  const { counterparty } = receipt;
  if (counterparty?.kind !== 'online' || !counterparty.hasBonus) return;
  const { bonusToSpend } = receipt;
  const online = withFields(offlineToOnlineReceipt(receipt, counterparty), { bonusToSpend });
  const own = onlineReceiptToOfflineWithDiscountRecalc(host, online, counterparty);
  if (own.amount().eq(receipt.amount())) await storeReceipt(host, online);
}

/** The service is back, and tells more of the buyer than the register's own copy did. */
export async function learnOfBuyer(host: ReceiptHost, known: OnlineCounterparty): Promise<void> {
  const receipt = host.getState();
  if (receipt.kind !== 'OfflineReceipt' || receipt.counterparty?.id !== known.id) return;
  await storeReceipt(host, withFields(receipt, { counterparty: known }));
  await backToService(host);
}

/**
 * Fixes the sum to pay before any money is taken: the service's for an online receipt or, when the service is away,
 * the register's own. The cashier must see it before he takes the money. A payment that he has called off meanwhile leaves
 * the sum to the service.
 */
export async function prepareForPayment(host: ReceiptHost, isWanted = () => true): Promise<void> {
  await backToService(host);
  const before = host.getState();
  // Another till may have spent the points since.
  const spendsPoints = before.kind === 'OnlineRecalcReceipt' && before.bonusValueToSpend;
  if (before.kind === 'OnlineReceipt' || spendsPoints) await recalc(host);
  // What the service has promised holds while it is away.
  if (spendsPoints && host.getState().kind === 'OnlineReceipt') await storeAnswer(host, before);
  const receipt = host.getState();
  if (receipt.kind !== 'OnlineReceipt' || !isWanted()) return;
  if (receipt.bonusToSpend) host.showAlert(legacyReceiptTxt('receipt-reducer.unable-to-calculate-receipt'));
  await storeReceipt(host, onlineReceiptToOfflineWithDiscountRecalc(host, receipt, receipt.counterparty));
}

/** Takes a recalculated receipt back to what was recalculated: its rows can be changed again. */
export async function backToEditing(host: ReceiptHost): Promise<void> {
  const receipt = host.getState();
  if (receipt.kind === 'OnlineRecalcReceipt') await storeReceipt(host, receipt.originReceipt);
}

/** Goes on with an earlier agreement about the buyer's points, as if nothing had been asked since. */
export async function agreeOnBonus(host: ReceiptHost, bonusToSpend?: number): Promise<void> {
  await backToEditing(host);
  const receipt = host.getState();
  if (receipt.kind === 'OnlineReceipt') await storeReceipt(host, withFields(receipt, { bonusToSpend }));
}

/** The buyer with what only the service knows of him, such as his bonus points. */
async function withDetails({ ac }: ReceiptHost, counterparty?: DemandCounterparty) {
  if (counterparty?.kind !== 'online' || !ac.remoteSettings.moneySettings?.isOnlineDiscount) return counterparty;
  try {
    return await ac.posApi.loadOnlineCounterpartyDetails(counterparty);
  } catch (error) {
    if (error instanceof NetworkException) return counterparty;
    throw error;
  }
}

/** Names the buyer, or nobody: one with bonus points has his receipt computed by the service. */
export async function selectCounterparty(
  host: ReceiptHost,
  selected?: DemandCounterparty,
  recalcBonusOnOfflineToOnline = false,
): Promise<DiscountExceedsSubAmount | undefined> {
  const { ac, settings } = host;
  const counterparty = await withDetails(host, selected);
  if (ac.localSettings.fr?.sendNameAndInn && counterparty && !counterparty.isValidINN(settings.shopCountry)) {
    throw settings.rules.taxNumber.name === 'iin' ? new InvalidIIN() : new InvalidINN();
  }
  const buyer = counterparty?.kind === 'online' && counterparty.hasBonus ? counterparty : undefined;

  const next = matchReceipt(host.getState());
  const [receipt, error] = await next<Promise<readonly [Receipt, DiscountExceedsSubAmount?]>>({
    offline: async (offline) => {
      // What comes back of a sale costs what was paid for it, whoever brings it.
      if (offline.returnedSaleId) return [withFields(offline, { counterparty })];
      // An order's prepayment and reserve live on an offline receipt only.
      if (!buyer || offline.customerOrderId) return updateCounterpartyInOfflineReceipt(host, offline, counterparty);
      const online = offlineToOnlineReceipt(offline, buyer);
      return [recalcBonusOnOfflineToOnline ? await callRecalcReceipt(host, online) : online];
    },
    online: async (online) => [
      buyer
        ? withFields(online, { counterparty: buyer, bonusToSpend: undefined })
        : onlineReceiptToOfflineWithDiscountRecalc(host, online, counterparty),
    ],
    recalc: async ({ originReceipt }) => [
      buyer
        ? await callRecalcReceipt(host, withFields(originReceipt, { counterparty: buyer, bonusToSpend: undefined }))
        : onlineReceiptToOfflineWithDiscountRecalc(host, originReceipt, counterparty),
    ],
  });
  await storeAnswer(host, receipt);
  return error;
}
