/*
 * Feeds the goods search of the sale page and keeps its results in step with the shop. The source
 * built here joins the goods lookup, the desk and the stock count, corrected by what the receipt
 * holds. It is rebuilt when the deferred receipt changes, while the search itself is run again
 * after a sync, a sale or a change of favourites.
 */
import { useDeferredValue, useEffect, useMemo } from 'react';
import type { Receipt } from '#receipt/receipts.ts';
import { isNotService, shownCorrection } from '#receipt/stock-check.ts';
import type { GoodsSource } from '#screens/sale/assortment-search/AssortmentSearch.tsx';
import { Available, runSearch } from '#screens/sale/assortment-search/index.ts';
import { AssortmentSearch } from '#screens/sale/index.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { findGoods, loadPicture, toggleFavorite } from '../../desk/goods-source.ts';
import { statusStore } from '../../session/status.ts';
import type { PageProps } from '../page-props.ts';

type Props = Pick<PageProps, 'workstation' | 'hasAlerts' | 'showMainMenu'> & {
  receipt: Receipt;
  width: number;
  onEmptyEnter: () => void;
};

/** What the shop has, less what is on the receipt. */
export function GoodsZone({ workstation, hasAlerts, showMainMenu, receipt: current, width, onEmptyEnter }: Props) {
  const { context, journal } = workstation;
  const desk = workstation.getDesk();
  // The new row is drawn first, the stock that it leaves after it.
  const receipt = useDeferredValue(current);

  const isSyncing = useSelector(statusStore, (status) => status.isSyncing);
  // What is chosen from the list is sold as it stands there: at the new price, once that has come.
  useEffect(() => {
    // Runs when a sync ends, and also on opening if none is under way.
    if (!isSyncing) runSearch();
  }, [isSyncing]);
  // The sale's end is drawn first.
  useEffect(() => journal.onSold(() => requestIdleCallback(() => runSearch())), [journal]);

  const source = useMemo((): GoodsSource => {
    const correction = shownCorrection(receipt);
    // Stock is controlled only when the shop's settings ask for it and the receipt is a sale;
    // otherwise checkOutOfStock refuses nothing.
    const isControlled = context.remoteSettings.stockSettings?.controlShippingStock && receipt.isDemand;
    // Exactly 0 counts as sold out. An item whose stock isn't known doesn't.
    const isSoldOut = (item: Item) => item.available(context, correction)?.lte(0) ?? false;
    return {
      find: (query) => findGoods(query, context),
      addByCode: desk.addTyped,
      // The mark for sold-out goods appears even where stock isn't controlled; only
      // checkOutOfStock below depends on the setting.
      getAvailable: (item) => (
        <Available
          outOfStock={isSoldOut(item)}
          avail={item.available(context, correction) && formatQuantity(item.available(context, correction)!.toNumber())}
        />
      ),
      // Services are never out of stock here, whatever their count says.
      checkOutOfStock: (item) => Boolean(isControlled) && isNotService(item) && isSoldOut(item),
      // The search runs again only after the change has been saved, so the list is read with the
      // new state. A failure is only logged.
      updateFavorite: (product) => runInBackground(toggleFavorite(product).then(runSearch), 'Избранное не сохранено'),
      loadImage: loadPicture,
    };
  }, [receipt, context, desk]);

  return (
    <AssortmentSearch
      source={source}
      width={width}
      minWidth={320}
      alerts={hasAlerts}
      showMainMenu={showMainMenu}
      onChoose={desk.choose}
      onEmptyEnter={onEmptyEnter}
    />
  );
}
