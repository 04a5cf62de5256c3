export { Image } from './Image.tsx';
export type { LoadImage } from './use-image-address.ts';
