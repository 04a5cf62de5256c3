/*
 * Shows a product's picture, or the product fallback when there is no address. Only null and
 * undefined count as none.
 */
import { Image, type LoadImage } from '../../image/index.ts';
import { LoadableImage } from './LoadableImage.tsx';

export function AssortmentMiniature({ imgSrc, loadImage }: { imgSrc?: string | null; loadImage: LoadImage }) {
  if (imgSrc === null || imgSrc === undefined) return <img alt="" src={Image.FALLBACKS.product} />;
  return <LoadableImage url={imgSrc} loadImage={loadImage} />;
}
