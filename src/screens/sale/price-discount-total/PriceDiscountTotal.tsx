import { PriceLine, type PriceLineProps } from '../receipt-editor/plugins/pricing/PriceLine.tsx';
import { demandTxt } from '../texts/demand-txt.ts';

type Props = PriceLineProps & { priceLabel?: string };

/** The line of a position that the receipt editor doesn't take: weighed and marked goods. */
export function PriceDiscountTotal({ priceLabel, ...line }: Props) {
  const texts = {
    price: priceLabel ?? demandTxt('price-discount-total.price-label'),
    total: demandTxt('price-discount-total.total-label'),
    placeholder: '0',
  };
  return <PriceLine {...line} texts={texts} />;
}
