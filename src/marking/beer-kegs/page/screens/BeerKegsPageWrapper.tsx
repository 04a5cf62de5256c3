/*
 * Joins the kegs page to the shared stores: it follows the kegs in beerKegsStore, gets the product
 * search from a hook, and adds the actions that load, create and remove a keg to the props of its
 * own caller.
 */
import { analyticsClient } from '#api/page/clients.ts';
import type { MarkQueue } from '#receipt/host.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useSearchAssortment } from '#storage/page/assortment.ts';
import { beerKegsStore, removeKeg } from '../../kegs-store.ts';
import { createKeg } from '../create-keg.ts';
import { BeerKegsPage } from './BeerKegsPage.tsx';

/**
 * Kept outside the component so that it stays the same function. The page has an effect that
 * depends on it; a new function at each drawing would start another load each time.
 */
const load = () => runInBackground(beerKegsStore.loadKegs(), 'Не удалось загрузить кеги');

/** Tells how often a marked product could not be sold, and why. */
export const reportUnavailableSale = (reason: string) =>
  runInBackground(
    analyticsClient.send('unavailable_sale_marked', { error_message: reason }),
    'unavailable_sale_marked',
  );

type Props = {
  hasAlerts: boolean;
  showMainMenu: () => void;
  openSettings: () => void;
  onRunSync: (isFast: boolean) => void;
  /** For kegs alone. */
  validationQueue: MarkQueue;
};

export function BeerKegsPageWrapper(props: Props) {
  const kegs = useSelector(beerKegsStore, (state) => state.kegs);
  const searchAssortment = useSearchAssortment();
  return (
    <BeerKegsPage
      {...props}
      searchAssortment={searchAssortment}
      kegs={kegs}
      load={load}
      delete={removeKeg}
      onCreate={createKeg}
      onUnavailableSaleMarked={reportUnavailableSale}
    />
  );
}
