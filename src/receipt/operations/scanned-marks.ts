/*
 * Decides whether a scanned marking code may enter the current receipt, and at what price its
 * product is added. The checks come first and only read the host: the current receipt, the
 * settings and the codes of deferred receipts. A code that passes becomes a counter of marks,
 * tobacco is compared with the price inside its code, and beer on tap may bring its own counter.
 * Whatever is added goes through one `AddPositionExecutor` per call, so a refusal thrown before
 * that leaves the receipt as it was.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import type { Discount } from '#shared/domain/discount.ts';
import { type Item, LocalItem } from '#shared/domain/goods/items.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { isValidMrc } from '#shared/domain/marks/tobacco.ts';
import { AddPositionExecutor } from '../add-position.ts';
import { type Counter, Mark, Marks } from '../counters.ts';
import {
  IncorrectMarkTypeFormat,
  MarkAlreadyInReceiptException,
  MarkExistsInDeferredReceiptException,
  MaxMarksQuantityException,
  MRCLessThanEMC,
  PriceDifferentFromMRC,
} from '../exceptions.ts';
import type { ReceiptHost } from '../host.ts';

export function addPosition(
  host: ReceiptHost,
  item: Item,
  counter: Counter,
  mrcPrice?: Decimal,
  packId?: string,
  priceOverride?: Decimal,
  manualDiscount?: Discount,
  preventMerge?: boolean,
): Promise<void> {
  const addition = { item, counter, mrcPrice, packId, priceOverride, manualDiscount, preventMerge };
  return new AddPositionExecutor(host, addition).addPosition();
}

/** Refuses a code that may not come into the receipt with this item. */
export function validatePositionWithMark(host: ReceiptHost, item: Item, mark: string): void {
  const { markType } = item.imprint;
  // The exemption covers the format alone: `NO_CODE` still goes through the duplicate check and
  // the limit below.
  const isKegWithoutCode = item.isOnTapBeer && mark === NO_CODE;
  if (markType && !isKegWithoutCode && !marksService.validateMarkByType(mark, markType)) {
    throw new IncorrectMarkTypeFormat();
  }
  const receipt = host.getState();
  if (receipt.allMarks().some(({ value }) => value === mark)) throw new MarkAlreadyInReceiptException();
  // The limit is on codes, counted with the new one, and holds in offline mode only.
  if (host.ac.localSettings.isOfflineMode && receipt.marksQuantity + 1 > CONSTANTS.maxPositionsCount) {
    throw new MaxMarksQuantityException();
  }
  if (!item.isOnTapBeer && host.ac.deferredReceiptManager.getMarks().includes(mark)) {
    throw new MarkExistsInDeferredReceiptException();
  }
}

/** Adds the product of a scanned marking code; beer on tap brings the counter that was poured. */
export async function addPositionWithMark(
  host: ReceiptHost,
  item: Item,
  mark: string,
  counter?: Counter,
  packId?: string,
): Promise<void> {
  validatePositionWithMark(host, item, mark);
  if (item instanceof LocalItem && item.isTobacco) return addTobaccoPositionWithMark(host, item, mark);
  // The poured counter is used as it is; `mark` has served for the checks and isn't put into it
  // here.
  if (item.isOnTapBeer && counter) return addPosition(host, item, counter, undefined, packId);
  return addPosition(host, item, new Marks([Mark.from(mark)]));
}

/** Tobacco sells at the maximum retail price (MRC) that its code carries, or as the store decides. */
export async function addTobaccoPositionWithMark(host: ReceiptHost, item: LocalItem, mark: string): Promise<void> {
  // Repeats none of the code checks, so a direct caller has to run `validatePositionWithMark`
  // first.
  if (!item.isTobacco) throw new Error('Метод addTobaccoPositionWithMark применим только к табачной продукции');
  const { ac, settings } = host;
  const { markType } = item.imprint;
  const { emcInfo, moneySettings } = ac.remoteSettings;
  const control = moneySettings?.tobaccoMrcControlType;
  const price = item.itemPrice(ac);
  const pack = findScannedPack(item.imprint, [mark]);
  const counter = new Marks([Mark.from(mark)]);
  const mrc = markType ? marksService.getMrc(mark, markType) : new Decimal(0);
  // A code without a price has nothing to compare: it sells at the item's own.
  if (mrc.eq(0)) return addPosition(host, item, counter);

  // Comes before the comparison, so a price below the minimum is refused even when the item's own
  // price equals it.
  if (settings.rules.hasLowestTobaccoPrice && control !== 'UserPrice' && emcInfo && !isValidMrc(mrc, emcInfo)) {
    throw new MRCLessThanEMC();
  }
  // The code of a pack carries the price of the whole pack, while `price` is for one unit: 10
  // units at 150.00 match a code of 1500.00.
  const matches = price.eq(mrc) || pack?.quantity.times(price).round(2).eq(mrc);
  if (matches) return addPosition(host, item, counter);
  if (control === 'MrcPrice') {
    // The executor takes a unit price, so a pack's price is divided: 1505.00 for 10 units gives
    // 150.50.
    return addPosition(host, item, counter, pack ? mrc.div(pack.quantity).round(2) : mrc);
  }
  // Here the row is added at the item's own price and the exception still follows, to tell of the
  // difference. With any other control nothing has been added when it is thrown.
  if (control === 'UserPrice') await addPosition(host, item, counter);
  throw new PriceDifferentFromMRC(mrc);
}
