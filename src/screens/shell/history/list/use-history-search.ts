import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { useHistoryList } from './use-history-list.ts';

/** How long the text rests before it is searched for. */
const SEARCH_PAUSE = 200;

type Options = {
  /** The text of the last search that was started. */
  query: string;
  onSearch: (text: string) => void;
  /** How many rows are shown. */
  rows: number;
  loading: boolean;
  onChoose: (index: number) => void;
};

/** The field over the list: searches once the cashier has stopped typing, and leads into the rows. */
export function useHistorySearch({ query: searched, onSearch, rows, loading, onChoose }: Options) {
  const [query, setQuery] = useState(searched);
  const searchRef = useRef<HTMLInputElement>(null);
  const list = useHistoryList(rows);
  const search = useLatest(onSearch);

  useEffect(() => {
    if (loading || query === searched) return;
    const timer = setTimeout(() => search.current(query), SEARCH_PAUSE);
    return () => clearTimeout(timer);
  }, [query, searched, loading, search]);

  function handleSearchKeyDown(event: KeyboardEvent) {
    const { key } = event;
    // A row of the older text may be another customer's.
    const isOnlyHit = key === 'Enter' && rows === 1 && !loading && query === searched;
    if (key !== 'ArrowDown' && key !== 'ArrowUp' && !isOnlyHit) return;
    event.preventDefault();
    if (isOnlyHit) onChoose(0);
    else list.focus(key === 'ArrowDown' ? 0 : rows - 1);
  }

  return { query, setQuery, searchRef, list, handleSearchKeyDown };
}
