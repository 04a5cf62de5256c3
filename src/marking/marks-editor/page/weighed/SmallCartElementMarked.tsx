/*
 * Works out the price and the remaining stock while codes are being scanned. The codes, the MRC
 * and the partial quantity come from the stores that the editor's dialog fills, so each scan
 * updates the figures, which Header then draws.
 */
import { useUnit } from 'effector-react';
import { useState } from 'react';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import type { LoadImage } from '#ui-kit/index.ts';
import type { EditorPack } from '../../judge-mark.ts';
import { $marks, $mrc, $partialQuantity } from './add-marked.ts';
import { Header } from './Header.tsx';
import { addAssortmentTxt } from './texts.ts';

type Props = {
  image?: string;
  loadImage: LoadImage;
  /** In kopecks. */
  price: number;
  /**
   * Only the value of the first render counts; undefined then leaves out the remainder for as long
   * as the dialog is open.
   */
  stock?: number;
  orderPack?: EditorPack;
  partialDisposal?: boolean;
  packs?: readonly EditorPack[];
  label?: string;
  itemName: string;
};

/** A product whose codes are being scanned. */
export function SmallCartElementMarked(props: Props) {
  const { image = '', loadImage, price, stock, orderPack, label, itemName } = props;
  const [mrc, partialQuantity, marks] = useUnit([$mrc, $partialQuantity, $marks]);
  // What is on the receipt by then lowers the stock that is told, and the codes here would count twice.
  const [firstStock] = useState(stock);
  // The pack of the order wins over the one found by the scanned codes.
  const pack = orderPack ?? findScannedPack(props, marks);
  // A partial quantity replaces the count by packs. From a stock of 50, two codes of a pack of 10
  // leave 30, while a partial quantity of 3 leaves 47.
  const quantity = partialQuantity ?? marks.length * (pack?.quantity ?? 1);
  // A known MRC is shown in place of the product's price.
  const figures = [
    { label: addAssortmentTxt('add-weight-assortment.price-label'), value: priceInText(mrc ?? price) },
    ...(firstStock === undefined
      ? []
      : [
          {
            label: addAssortmentTxt('add-marked-assortment.remaining-label'),
            value: formatQuantity(firstStock - quantity),
          },
        ]),
  ];
  return <Header imgSrc={image} loadImage={loadImage} itemName={itemName} label={label} figures={figures} />;
}
