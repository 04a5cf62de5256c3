import { tellMrc } from '#marking/marks-editor/judge-mark.ts';
import { countedPack } from '#receipt/base-quantity.ts';
import { limitOnRow } from '#receipt/discount-limit.ts';
import { sameDiscount } from '#receipt/merge.ts';
import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import { type Receipt, returnedSaleOf } from '#receipt/receipts.ts';
import { demandTxt } from '#screens/sale/texts/demand-txt.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatPercent } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { Refusal, tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { SaleContext } from './receipt-store.ts';

/** A row that the cashier may change. */
export type Editable = OfflinePosition | OnlinePosition;

/** A row's price and discount, as its window begins with them; `isFixed`: neither may be changed. */
export function pricingOf(receipt: Receipt, row: Editable) {
  const isSold = returnedSaleOf(receipt) !== undefined;
  const discount = row.kind === 'OfflinePosition' ? row.discount : undefined;
  return {
    price: isSold ? row.amount.div(row.quantity) : row.price,
    discount: isSold ? ZeroDiscount : discount,
    isFixed: isSold || row.item.imprint.isDiscountProhibited,
  };
}

export const discountOf = (row: Editable) => (row.kind === 'OfflinePosition' ? row.discount : ZeroDiscount);
export const isReduced = (receipt: Receipt) => receipt.kind === 'OfflineReceipt' && !receipt.discount.value.eq(0);

/** Of one piece: what it costs, and what its code says. A carton's price is reckoned from that of its packs, in whole kopecks. */
function priceByCode(row: Editable) {
  const { markType } = row.item.imprint;
  const [first] = row.counter.marks;
  const mrc = first && markType && marksService.getMrc(first.value, markType);
  if (!mrc?.gt(0)) return undefined;
  const price = row.price.div(countedPack(row)?.quantity ?? 1).round(2);
  return { price, printed: mrc.div(row.pack?.quantity ?? 1).round(2), mrc };
}

/**
 * What was agreed for one row counts for that alone: the next piece has the shop's price, and a row of its own. Tobacco may
 * have the price of its code.
 */
export function tellOtherPrice({ positions: before }: Receipt, { isDemand, positions }: Receipt, item: Item) {
  const added = (positions as readonly Editable[]).at(-1);
  if (!isDemand || !added || positions.length === before.length) return;
  const hasPriceOfCode = (row: Editable) => {
    const found = priceByCode(row);
    return found?.price.eq(found.printed) ?? false;
  };
  const agreed = (before as readonly Editable[]).findLast(
    (row) =>
      row.assortment.id === item.id &&
      countedPack(row)?.id === countedPack(added)?.id &&
      !(sameDiscount(discountOf(row), discountOf(added)) && (row.price.eq(added.price) || hasPriceOfCode(row))),
  );
  if (!agreed) return;
  const [price, other] = [added, agreed].map((row) => {
    const percent = row.kind === 'OfflinePosition' ? row.discountPercent(row.discount) : 0;
    return priceInText(toKopecks(row.price.times(new Decimal(100).minus(percent)).div(100)));
  });
  const content = salePageTxt('price.other-row', { name: item.name, price, other });
  tellOfReceipt({ type: 'info', duration: 10_000, content });
}

/** Tobacco costs no more than its code says, however the price was typed. */
export function refuseAboveMrc({ remoteSettings }: SaleContext, receipt: Receipt, row: Editable) {
  const control = remoteSettings.moneySettings?.tobaccoMrcControlType;
  if (control === 'UserPrice' || pricingOf(receipt, row).isFixed) return;
  const found = priceByCode(row);
  if (found?.price.gt(found.printed)) throw new Refusal(tellMrc(found.mrc));
}

/** What was taken off ten pieces may be too much for one: the shop's limit is that of the row as it is now. */
export function refuseAboveLimit({ remoteSettings }: SaleContext, receipt: Receipt, before: Editable, row: Editable) {
  if (row.kind !== 'OfflinePosition' || before.kind !== 'OfflinePosition') return;
  // What was paid for goods that come back tells their sale.
  if (!receipt.isDemand && before.isSoldPrice) return;
  const limit = limitOnRow(receipt, remoteSettings.moneySettings?.discountSettings?.maxPercent ?? 100);
  const [share, shareBefore] = [row, before].map((one) => one.discountPercent(one.discount)) as [Decimal, Decimal];
  // The shop itself may give more.
  if (row.amount.gte(0) && (share.lte(limit) || share.lte(shareBefore))) return;
  throw new Refusal(demandTxt('discount-select-modal.discount-error-message', { maxDiscount: formatPercent(limit) }));
}
