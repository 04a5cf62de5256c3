/*
 * Lays out a product in a row: picture, title over subtitle, then count and price, as in `2 ×
 * 150`. Both arrive as ready strings, so formatting and units are up to the caller.
 */
import type { ReactNode } from 'react';
import type { LoadImage } from '../../image/use-image-address.ts';
import { Flex, Text } from '../primitives/index.ts';
import { Box, tokens } from '../styles/index.ts';
import { GoodImage } from './GoodImage.tsx';

type Props = {
  count: string;
  price: string;
  title: string;
  imageUrl?: string | null;
  loadImage?: LoadImage;
  subtitle?: ReactNode;
};

/** The product that a window is about, with its count and price. */
export function GoodsBlock({ count, price, title, imageUrl, loadImage, subtitle }: Props) {
  // The middle column takes the free width, and `minW: 0` lets it shrink so that a long title
  // wraps, while the count and price stay on one line.
  return (
    <Flex align="center" backgroundColor="transparent" css={{ g: 16, textAlign: 'left' }}>
      <GoodImage title={title} imageUrl={imageUrl} loadImage={loadImage} />
      <Box css={{ flex: 1, minW: 0, overflowWrap: 'anywhere' }}>
        <Text as="div" variant="goodsTitle" css={{ fontWeight: 'var(--weight-bold)' }}>
          {title}
        </Text>
        <Text as="div" variant="goodsSubtitle" css={{ color: tokens.color.textSecondary }}>
          {subtitle}
        </Text>
      </Box>
      <Text variant="price" css={{ whiteSpace: 'nowrap' }}>
        {count} × {price}
      </Text>
    </Flex>
  );
}
