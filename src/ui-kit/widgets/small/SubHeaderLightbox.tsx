import type { ReactNode } from 'react';
import { parsePrice, priceInText } from '#shared/format/price.ts';
import { Text } from '../../legacy/primitives/index.ts';

type Props = {
  /** In currency units, as a person or the service writes them; what can't be read is 0. */
  amount: string;
  children: ReactNode;
};

export function SubHeaderLightbox({ amount, children }: Props) {
  return (
    <Text as="div" variant="lightboxText">
      {children} {priceInText(parsePrice(amount))}
    </Text>
  );
}
