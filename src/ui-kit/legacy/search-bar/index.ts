export { SearchBar } from './SearchBar.tsx';
export { useDebounceSearchQuery } from './use-debounce-search-query.ts';
