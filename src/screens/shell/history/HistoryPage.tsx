/*
 * Draws the history of operations with its search field, table and notices. The rows, the search
 * that was started and the loading state come from the caller; useHistorySearch keeps the text
 * being typed and moves focus between field and table. Keys pressed anywhere on the page pass
 * through one document handler, while a row reports its own selection, opening and moves. The
 * table is memoized, so its callbacks reach current values through a ref-like holder.
 */
import { type ReactNode, useEffect, useMemo } from 'react';
import { isForWindow, searchAnew } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import { clampRow } from '#shared/page/row-steps.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Input, Notification, Text } from '#ui-kit/index.ts';
import { EmptyList, MenuPage, MenuPageHeader, MenuPageSearch, MenuPageSheet } from '#ui-kit/widgets/frames/index.ts';
import { mainMenuTxt } from '../menu/texts.ts';
import styles from './HistoryPage.module.css';
import { type OperationRow, OperationTableRow } from './list/OperationTableRow.tsx';
import { useHistorySearch } from './list/use-history-search.ts';
import { historyTxt } from './texts.ts';

type Props = {
  rows: readonly OperationRow[];
  /** The text of the last search that was started. */
  query: string;
  loading: boolean;
  /** Why the operations couldn't be read. */
  error?: string;
  /** There are older ones. */
  hasMore: boolean;
  hasAlerts: boolean;
  onSearch: (text: string) => void;
  /**
   * Takes a place in rows, not an operation's id.
   */
  onOpen: (index: number) => void;
  /**
   * Called by the button below the table and also when the last row is selected, so reaching the
   * end by keyboard loads older ones without a click.
   */
  onMore: () => void;
  showMainMenu: () => void;
  onRunSync: (isFast: boolean) => void;
  children?: ReactNode;
};

/** What this register has sold, taken back and paid: the shift's, or what a search finds. */
export function HistoryPage(props: Props) {
  // Two texts live here: searched is the last search started, query is what the field holds now.
  // Captions follow searched, so they don't change while the cashier is still typing.
  const { rows, query: searched, loading, error, hasMore, onSearch, onOpen, onMore } = props;
  const search = useHistorySearch({ query: searched, onSearch, rows: rows.length, loading, onChoose: onOpen });
  const { query, setQuery, searchRef, list, handleSearchKeyDown } = search;

  useEffect(() => searchRef.current?.focus(), [searchRef]);
  // When focus is lost the search field takes it back, so that typing goes on working.
  useLostFocus(() => searchRef.current?.focus());
  useDocumentKeyDown((event) => {
    const { key, ctrlKey, repeat, target } = event;
    // A held key acts once, and keys that something else has handled or that belong to an open
    // window are left alone.
    if (repeat || event.defaultPrevented || isForWindow(event)) return;
    // Escape works in two steps: from a row it returns to the field, and in the field it clears
    // the text. In an empty field it does nothing here.
    const isInSearch = target === searchRef.current;
    let action: (() => void) | undefined;
    if (ctrlKey && key === 'F5') action = () => props.onRunSync(true);
    else if (key === 'F2') action = () => searchAnew(searchRef.current);
    else if (key === 'Escape' && !isInSearch) action = () => searchRef.current?.focus();
    else if (key === 'Escape' && query) action = () => setQuery('');
    // Only handled keys lose their default action; for Ctrl+F5 that would be a reload of the page.
    if (!action) return;
    event.preventDefault();
    action();
  });

  // The memoized rows outlive many renders. Were list, hasMore or the handlers captured directly,
  // a row would go on calling those of the render that drew it.
  const latest = useLatest({ list, hasMore, onOpen, onMore });
  // Drawn anew only with other rows: a search changes the page twice.
  const table = useMemo(() => {
    // With 50 rows last is 49, and selecting row 49 while hasMore holds calls onMore. This and the
    // registering of elements count on row.index being the row's place in rows. With no rows last
    // is -1, and there is no row to match it.
    const last = rows.length - 1;
    const focus = (index: number) => latest.current.list.focus(index);
    return (
      <table className={styles.table} aria-label={mainMenuTxt('main-menu.history-page-title')}>
        <thead className={styles.headings}>
          <tr>
            <th>{historyTxt('operation-view.time')}</th>
            <th />
            <th>{historyTxt('history.operation')}</th>
            <th>{historyTxt('history.person')}</th>
            <th />
            <th>{historyTxt('history.sum')}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <OperationTableRow
              key={row.id}
              row={row}
              registerRow={(_, element) => latest.current.list.register(row.index, element)}
              onSelect={(index) => latest.current.hasMore && index === last && latest.current.onMore()}
              onOpen={(index) => latest.current.onOpen(index)}
              moveSelection={(step, index) => focus(clampRow(index + step, rows.length))}
              moveToEdge={(isEnd) => focus(isEnd ? last : 0)}
            />
          ))}
        </tbody>
      </table>
    );
  }, [rows, latest]);
  // The caption puts loading before the kind of list. The empty notice waits until loading is over
  // without an error, so a failed reading is not shown as an empty history; rows that are already
  // there stay under the warning.
  return (
    <MenuPage data-test="history-page">
      <MenuPageHeader
        title={mainMenuTxt('main-menu.history-page-title')}
        hasAlerts={props.hasAlerts}
        onMenuClick={props.showMainMenu}
      />
      <MenuPageSearch>
        <Input
          ref={searchRef}
          value={query}
          hasClear
          dataTestId="history-search"
          ariaLabel={historyTxt('history.search')}
          placeholder={historyTxt('history.search')}
          addOnLeft={<Icon data={Icons.Search} size={18} viewBox="0 0 16 16" aria-hidden="true" />}
          onChange={setQuery}
          onKeyDown={handleSearchKeyDown}
        />
      </MenuPageSearch>
      <MenuPageSheet aria-busy={loading}>
        <Text variant="body-s" className={styles.caption} role="status">
          {historyTxt(loading ? 'history.loading' : searched ? 'history.found' : 'history.this-shift')}
        </Text>
        {error && <Notification type="warning">{`${historyTxt('history.failed')}: ${error}`}</Notification>}
        {table}
        {rows.length === 0 && !loading && !error && (
          <EmptyList
            dataTestId="history-empty"
            title={historyTxt(searched ? 'history.nothing-found' : 'history.empty')}
            hint={historyTxt(searched ? 'history.nothing-found-hint' : 'history.empty-hint')}
          />
        )}
        {hasMore && (
          <Button view="secondary" size="medium" className={styles.more} testId="history-more" onClick={onMore}>
            {historyTxt('history.more')}
          </Button>
        )}
      </MenuPageSheet>
      {props.children}
    </MenuPage>
  );
}
