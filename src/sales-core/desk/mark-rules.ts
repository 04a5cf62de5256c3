/*
 * Gathers from the product, the receipt, the settings and the deferred receipts what the marks
 * editor needs to judge a code. codesBeside supplies the codes already used in the receipt,
 * leaving out the row being edited so that its own codes don't count as taken. Nothing is changed
 * here; each call reads the current state afresh.
 */
import type { MarksEditorProps } from '#marking/marks-editor/page/index.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { SaleContext } from './receipt-store.ts';

/** The codes of all rows but one; a keg's code may stand in many. */
export const codesBeside = ({ positions }: Receipt, rowId?: string): string[] =>
  positions.flatMap(({ id, assortment, counter }) =>
    id === rowId || isOnTapBeer(assortment.markType, assortment.packagingType)
      ? []
      : counter.marks.map(({ value }) => value),
  );

/** What decides which codes a position of this product takes. */
export function markRules(ac: SaleContext, receipt: Receipt, item: Item, rowId?: string) {
  const { localSettings, remoteSettings } = ac;
  const { markType, packagingType, uom, packs, partialDisposal } = item.imprint;
  // For a new position there is no rowId, so no row is found and partialDisposalEnabled follows
  // the register's setting alone. With the setting off, a return row counted as QuantityWithMark
  // still gives true, while the same row in a sale gives false.
  const row = receipt.positions.find(({ id }) => id === rowId);
  // Other kinds of receipt leave this undefined, and refundMarks with it.
  const soldCodes = receipt.kind === 'OfflineReceipt' ? receipt.soldCodes : undefined;
  return {
    markType: markType!,
    packagingType,
    uom,
    price: toKopecks(item.itemPrice(ac)),
    packs: packs.map(({ barcode, quantity }) => ({ barcode, quantity: quantity.toNumber() })),
    tobaccoMrcControlType: remoteSettings.moneySettings?.tobaccoMrcControlType,
    emcInfo: Settings.get.rules.hasLowestTobaccoPrice ? remoteSettings.emcInfo : undefined,
    marksInReceipt: codesBeside(receipt, rowId),
    marksInDeferred: ac.deferredReceiptManager.getMarks(),
    refund: !receipt.isDemand,
    refundMarks: soldCodes?.get(parseId(item.id).uuid),
    isOfflineMode: localSettings.isOfflineMode,
    isFfdV120: localSettings.isFFD_V1_20,
    partialDisposal,
    // What was sold in part comes back in part, whichever register is connected by now.
    partialDisposalEnabled:
      localSettings.partialDisposalEnabled || (!receipt.isDemand && row?.counter.kind === 'QuantityWithMark'),
  } satisfies MarksEditorProps;
}
