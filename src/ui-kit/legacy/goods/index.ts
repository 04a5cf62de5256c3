export { GoodImage } from './GoodImage.tsx';
export { GoodsBlock } from './GoodsBlock.tsx';
export { ProductCountBar } from './ProductCountBar.tsx';
