/*
 * A plain image whose address and load and error handlers come from `useImageAddress`; its empty
 * `alt` marks it as decoration.
 */
import { type LoadImage, useImageAddress } from '../../image/use-image-address.ts';

export function LoadableImage({ url, loadImage }: { url: string; loadImage: LoadImage }) {
  const picture = useImageAddress(url, loadImage);
  return <img alt="" src={picture.address} onLoad={picture.onLoad} onError={picture.onError} />;
}
