/*
 * Runs the orders screen: the search field, the list and the window of an open order. Typed text
 * is debounced into query and goes out through onSearch; the answer comes back in state together
 * with the query it belongs to. The selection is a place in the list, shared by the arrows and the
 * focus of the rows. A key that the field's handler uses is marked by preventDefault, and the
 * document's handler then skips it.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { isForWindow, searchAnew } from '#shared/page/focus.ts';
import { useDebouncedValue } from '#shared/page/hooks/use-debounced-value.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import { useOrdersListArrows } from '#shared/page/hooks/use-orders-list-arrows.ts';
import type { LoadImage } from '#ui-kit/image/index.ts';
import { EmptyList, MenuPage, NoList } from '#ui-kit/widgets/frames/index.ts';
import { findMeant } from './meant-order.ts';
import { OrderDialog } from './OrderDialog.tsx';
import styles from './Orders.module.css';
import { OrdersHeader } from './OrdersHeader.tsx';
import { OrdersList } from './OrdersList.tsx';
import { OrdersOffline } from './OrdersOffline.tsx';
import { OrdersSearch } from './OrdersSearch.tsx';
import type { OrderDetails, OrdersState } from './state.ts';
import { orderTxt } from './texts.ts';

const SEARCH_AFTER = 300;

export type OrdersPageProps = {
  state: OrdersState;
  /** The order whose window is open. */
  order?: OrderDetails;
  hasAlerts: boolean;
  loadImage: LoadImage;
  showMainMenu: () => void;
  /**
   * Called here only with true, by Ctrl+F5.
   */
  onRunSync: (isFast: boolean) => void;
  /**
   * Gets the trimmed text: after a pause in typing, or at once from the reload button, even if the
   * text is the same.
   */
  onSearch: (query: string) => void;
  onOpenOrder: (index: number) => void;
  onCloseOrder: () => void;
  /** Sells the open order. */
  onDemand: () => void;
};

/** The orders of the store's customers: found by number or buyer, and sold. */
export function OrdersPage(props: OrdersPageProps) {
  const { state, order, hasAlerts, loadImage, showMainMenu, onRunSync, onSearch, onOpenOrder } = props;
  const [text, setText] = useState('');
  const [selectedIndex, setSelected] = useState<number>();
  const field = useRef<HTMLInputElement>(null);
  const orders = state.status === 'ready' ? state.orders : [];

  const query = useDebouncedValue(text.trim(), SEARCH_AFTER);
  const search = useLatest(onSearch);
  // Runs on mount too, and so asks for the first list with an empty query. The callback is read
  // through search.current, so a new function from the parent does not start another search.
  useEffect(() => search.current(query), [query, search]);

  const { rowRefs, moveSelection } = useOrdersListArrows({
    loading: state.status === 'loading',
    rowCount: orders.length,
    selectedIndex,
    onSelect: setSelected,
    onOpenOrder,
  });

  function handleFieldKey(event: KeyboardEvent) {
    // Enter takes only what belongs to the text in the field.
    const isFound = state.status === 'ready' && state.query === text.trim();
    // While the answer to the newest text is awaited, the two queries differ and Enter opens
    // nothing: with "123" typed over a list found by "", meant stays undefined.
    const meant = isFound ? findMeant(orders, state.query) : undefined;
    // With no row selected the step is 1; with one selected it is 0, so that coming down from the
    // field does not pass over it.
    if (event.key === 'ArrowDown') moveSelection(selectedIndex === undefined ? 1 : 0);
    else if (event.key === 'Enter' && meant !== undefined) onOpenOrder(meant);
    else return;
    // Reached only by a key that was used; the others go on to the document's handler.
    event.preventDefault();
  }

  useLostFocus(() => field.current?.focus());
  useDocumentKeyDown((event) => {
    if (event.defaultPrevented || isForWindow(event)) return;
    // Escape goes by steps: from elsewhere it returns to the field, in the field it clears the
    // text, and with the field already empty it is left to others.
    const isInField = event.target === field.current;
    if (event.ctrlKey && event.key === 'F5') onRunSync(true);
    else if (event.key === 'F2') searchAnew(field.current);
    else if (event.key === 'Escape' && !isInField) field.current?.focus();
    else if (event.key === 'Escape' && text) setText('');
    else return;
    event.preventDefault();
  });

  return (
    <MenuPage data-test="orders-page">
      <OrdersHeader hasAlerts={hasAlerts} onMenuClick={showMainMenu} onRefresh={() => onSearch(text.trim())} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the field inside */}
      <div onKeyDown={handleFieldKey}>
        <OrdersSearch
          inputRef={field}
          value={text}
          placeholder={orderTxt('orders-ui.search-placeholder')}
          onChange={(typed) => {
            setText(typed);
            // The old place would point to some other order in the next list.
            setSelected(undefined);
          }}
        />
      </div>
      {state.status === 'ready' && state.offline && <OrdersOffline />}
      {orders.length > 0 ? (
        <div className={styles.orders}>
          <OrdersList
            orders={orders}
            selectedIndex={selectedIndex}
            rowRefs={rowRefs}
            onSelect={setSelected}
            onOpenOrder={onOpenOrder}
          />
        </div>
      ) : (
        <NoList loaderTestId="orders-loading">
          {state.status !== 'loading' && (
            <EmptyList
              title={orderTxt(state.query ? 'orders-ui.nothing-found' : 'orders-ui.no-orders')}
              hint={state.query && orderTxt('orders-ui.nothing-found-hint')}
            />
          )}
        </NoList>
      )}
      {order && (
        <OrderDialog order={order} loadImage={loadImage} onDemand={props.onDemand} onClose={props.onCloseOrder} />
      )}
    </MenuPage>
  );
}
