import { Image } from '../../image/index.ts';

export const GoodImage = ({ title, imageUrl }: { title: string; imageUrl?: string | null }) => (
  <Image src={imageUrl} alt={title} width={72} height={72} fallbackSrc={Image.FALLBACKS.product} />
);
