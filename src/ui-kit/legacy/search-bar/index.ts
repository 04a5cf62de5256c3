export { SearchBar } from './SearchBar.tsx';
export { useDebounceSearchQuery } from './useDebounceSearchQuery.ts';
