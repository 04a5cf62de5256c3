export { $selectedStore } from './model.ts';
export { StoreSelection } from './StoreSelection.tsx';
