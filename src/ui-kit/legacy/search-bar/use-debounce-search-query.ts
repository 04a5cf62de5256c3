import { useEffect, useRef } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';

/** By the length of the text: the more is typed, the fewer goods are found and the surer the cashier is. */
const DELAYS = [100, 600, 400, 300, 200];

type Options = { searchQuery: string; handleSearch: () => void };

/** Searches once the text has rested; a text that ends with Enter, as a scanner types it, at once. */
export function useDebounceSearchQuery({ searchQuery, handleSearch }: Options) {
  const latest = useLatest(handleSearch);
  // Whoever shows the bar loads the first page itself.
  const known = useRef(searchQuery);
  useEffect(() => {
    if (known.current === searchQuery) return;
    known.current = searchQuery;
    // Not by a timer: the next scan may change the text before it fires.
    if (searchQuery.endsWith('\n')) {
      latest.current();
      return;
    }
    const timer = setTimeout(() => latest.current(), DELAYS[searchQuery.length] ?? DELAYS.at(-1));
    return () => clearTimeout(timer);
  }, [searchQuery, latest]);
}
