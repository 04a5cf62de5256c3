/*
 * Shows a product picture at 72 by 72, with the title as its alt text and Image's product picture
 * as fallback.
 */
import { Image } from '../../image/index.ts';
import type { LoadImage } from '../../image/use-image-address.ts';

type Props = { title: string; imageUrl?: string | null; loadImage?: LoadImage };

export const GoodImage = ({ title, imageUrl, loadImage }: Props) => (
  <Image
    src={imageUrl}
    loadImage={loadImage}
    alt={title}
    width={72}
    height={72}
    fallbackSrc={Image.FALLBACKS.product}
  />
);
