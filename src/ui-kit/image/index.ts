export { Image } from './Image.tsx';
export type { LoadImage } from './useImageAddress.ts';
