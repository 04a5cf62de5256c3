/*
 * Fixes size, lazy loading and fallback for product pictures; callers cannot override these.
 */
import type { ComponentProps } from 'react';
import { Image } from '#ui-kit/index.ts';

export const ProductImage = (props: Pick<ComponentProps<typeof Image>, 'src' | 'root' | 'loadImage'>) => (
  <Image {...props} lazy width={60} height={60} fallbackSrc={Image.FALLBACKS.product} />
);
