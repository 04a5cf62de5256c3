/*
 * Works out the price and remaining stock of a product as its weight changes. It reads $weight and
 * $stock, which AddWeightAssortment fills, so the remainder follows the scales and typing alike,
 * and Header does the drawing.
 */
import { useUnit } from 'effector-react';
import { formatDecimal, parseDecimal } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import type { LoadImage } from '#ui-kit/index.ts';
import { $stock, $weight } from './add-weight.ts';
import { Header } from './Header.tsx';
import { addAssortmentTxt } from './texts.ts';

type Props = {
  imgSrc?: string;
  loadImage: LoadImage;
  /** In kopecks. */
  price?: number;
  itemName?: string;
  label?: string;
  /**
   * A service has no remainder, whatever the stock says.
   */
  isService?: boolean;
};

/** A product that is being weighed. */
export function SmallCartElement({ imgSrc = '', loadImage, price, itemName = '', label, isService = false }: Props) {
  const [weight, stock] = useUnit([$weight, $stock]);
  // Figures that don't apply come out as false and are filtered away. With a stock of '5' and a
  // weight of '1.250' the remainder is 3.75.
  const figures = [
    price !== undefined && {
      label: addAssortmentTxt('add-weight-assortment.price-label'),
      value: priceInText(price),
      valueTestId: 'small-cart-price',
    },
    // Nobody knows how much there is of a product whose stock isn't told.
    !isService &&
      stock !== '' && {
        label: addAssortmentTxt('small-cart-element.stock-label'),
        value: formatDecimal(parseDecimal(stock) - parseDecimal(weight)),
        labelTestId: 'small-cart-rest-title',
        valueTestId: 'small-cart-rest-amount',
      },
  ].filter((figure) => figure !== false);
  return <Header imgSrc={imgSrc} loadImage={loadImage} itemName={itemName} label={label} figures={figures} />;
}
