export { EmptyProductList } from './EmptyProductList.tsx';
export { FolderList } from './FolderList.tsx';
export { ProductList } from './ProductList.tsx';
export type { ProductView } from './product-view.ts';
export { TileFolder } from './TileFolder.tsx';
export { TileProduct } from './TileProduct.tsx';
export { TileView } from './TileView.tsx';
